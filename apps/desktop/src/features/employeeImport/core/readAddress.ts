/** Addresses as files hold them, in the form that HMRC takes: at least two lines, and the postcode apart. */
import { employeeAddressLines } from "@quorvex/rules/rti/address";
import { MAX_LINES } from "@quorvex/rules/rti/addressLines";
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

/** "Church Lane", "Mill House" and "The Green" may also stand last. */
const STREET =
  /\d|^the |\b(?:avenue|ave|buildings?|close|cottages?|court|crescent|drive|estate|farm|flats?|gardens?|grove|hall|house|lane|lodge|mews|parade|place|road|rd|row|square|street|st|terrace|view|villas?|walk|way|yard)$/iu;
/** "West Yorkshire", "W. Yorks" and "Herts", but not "Durham", which is also a town. */
const COUNTY =
  /(?:shire|sussex|midlands|glamorgan)$|^(?:county|co|greater|isle of|tyne|vale of)\b|^(?:[ensw]\.? ?|(?:east|mid|north|south|west) )?(?:beds|berks|bucks|cambs|ceredigion|cleveland|clwyd|cornwall|cumbria|devon|dorset|dyfed|essex|fife|glam|glos|gwent|gwynedd|hants|herts|iow|ireland|kent|lancs|leics|lincs|merseyside|middlesex|middx|mids|norfolk|northants|northumberland|notts|oxon|powys|rutland|salop|somerset|staffs|suffolk|surrey|warks|wilts|worcs|yorks)$/iu;

const trimmed = (text: string) => text.replaceAll(/^[\s,.]+|[\s,.]+$/gu, "");

const lastPartAt = (address: string) =>
  Math.max(0, address.lastIndexOf(","), address.lastIndexOf("\n"));

/**
 * Moves the town at the end of an address into its own field, as in the employee form: "Shrewsbury, Shropshire" together. HMRC gets
 * the same address.
 */
export function withTownApart<Row extends Address>(row: Row): Row {
  const address = trimmed(String(row.fullAddress ?? ""));
  const last = lastPartAt(address);
  const hasCounty = COUNTY.test(trimmed(address.slice(last)));
  const end = hasCounty ? lastPartAt(address.slice(0, last)) : last;
  const fullAddress = trimmed(address.slice(0, end));
  const [town = "", ...county] = trimmed(address.slice(end)).split(/\s*[,\n]\s*/u);
  const city = [town, ...county].join(", ");
  const isWhole = !row.city && !row.foreignCountry && row.addressAbroad !== true;
  const isTown = town !== "" && ![STREET, COUNTY].some((other) => other.test(town));
  if (!isWhole || !fullAddress || !isTown || isUkCountryName(town)) return row;
  const { lines, tooLong } = employeeAddressLines(fullAddress, city);
  return lines.length > MAX_LINES || tooLong.length > 0 ? row : { ...row, fullAddress, city };
}
