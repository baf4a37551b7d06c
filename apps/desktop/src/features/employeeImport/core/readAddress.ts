/** Addresses as files hold them, in the form that HMRC takes: at least two lines, and the postcode apart. */
import { employeeAddressLines } from "@quorvex/rules/rti/address";
import { normaliseUkPostcode } from "@quorvex/rules/rti/postcode";
import { isCrownDependencyPostcode, isUkCountryName } from "@quorvex/rules/rti/ukPlaces";
import type { CellValue } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";

type Address = Partial<
  Record<
    Extract<FieldKey, "fullAddress" | "city" | "postcode" | "foreignCountry" | "addressAbroad">,
    CellValue
  >
>;

const POSTCODE_AT_END = /[\s,;]*\b([A-Z]{1,2}\d[A-Z\d]?\s*\d[A-Z]{2})[\s,.;]*$/iu;

/** The text without the UK postcode at its end, and that postcode. "United Kingdom" may follow it. */
function splitPostcode(text: string): [rest: string, postcode: string | null] {
  const [last = ""] = /[^,\n]*$/u.exec(text) ?? [];
  const inUk = isUkCountryName(last) ? text.slice(0, -last.length) : text;
  const typed = POSTCODE_AT_END.exec(inUk)?.[1] ?? "";
  const postcode = isCrownDependencyPostcode(typed) ? null : normaliseUkPostcode(typed);
  return postcode ? [inUk.replace(POSTCODE_AT_END, ""), postcode] : [text, null];
}

/** "2 Canal Road, Leeds" would be one line of an FPS, since it fits in one. A line break keeps the two apart. */
function withLineBreak(text: string): string {
  const parts = text
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);
  const last = parts.pop() ?? "";
  return parts.length > 0 ? `${parts.join(", ")}\n${last}` : text;
}

export function withAddressLines<Row extends Address>(row: Row): Row {
  const typed = String(row.fullAddress ?? "");
  if (!typed) return row;
  const isAbroad = row.addressAbroad === true || Boolean(row.foreignCountry);
  const [rest, postcode] = isAbroad ? [typed, null] : splitPostcode(typed);
  const own = normaliseUkPostcode(row.postcode);
  const moved =
    postcode && !row.postcode ? { fullAddress: rest, postcode } : { fullAddress: typed };
  const isShort = employeeAddressLines(moved.fullAddress, row.city).lines.length < 2;
  if (!isShort) return { ...row, ...moved };
  // A second line that only repeats the postcode would say nothing.
  const street = postcode && own === postcode ? rest : moved.fullAddress;
  return { ...row, ...moved, fullAddress: withLineBreak(street) };
}
