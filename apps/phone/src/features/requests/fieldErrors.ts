/** The service names a wrong field with a code. These are the lines that say how to put it right. */
import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { FieldErrors } from "@quorvex/contracts/requestPayloads";
import { validate } from "@quorvex/rules/phone/mobileRequestSchemas";
import type { TextKey } from "../../i18n/translate";

const CHOICES = [
  "category",
  "docType",
  "publicationId",
  "batchId",
  "employeeId",
  "gender",
  "payFrequency",
  "starterDeclaration",
  "studentLoan.plan",
  "reason",
];
const DATES = ["dateOfBirth", "startDate", "firstPayDate", "lastWorkingDay", "effectiveDate"];

const LINE_BY_FIELD = new Map<string, TextKey>([
  ...CHOICES.map((field) => [field, "requests.errChoose"] as const),
  ...DATES.map((field) => [field, "requests.errDate"] as const),
  ["email", "requests.errEmail"],
  ["phone", "requests.errPhone"],
  ["nino", "requests.errNino"],
  ["address.line2", "requests.errAddressLine"],
  ["address.postcode", "requests.errPostcode"],
  ["pay.annual", "requests.errAmount"],
  ["pay.hourly", "requests.errAmount"],
  ["pay.hoursPerWeek", "requests.errHours"],
  ["jobTitle", "requests.errJobTitle"],
  ["name", "requests.errName"],
  ["fields", "requests.errNothingChanged"],
]);

export function fieldErrorKey(field: string, code: string): TextKey {
  if (code === "too_long") return "requests.errTooLong";
  return (
    LINE_BY_FIELD.get(field) ??
    (code === "required" ? "requests.errRequired" : "requests.errInvalid")
  );
}

/**
 * HMRC needs at least two address lines, so the office can't save an address of one. The service still accepts it from
 * older apps. This app's forms refuse it, together with everything else that the service would refuse.
 */
export function addressErrors({
  kind,
  payload,
}: Pick<NewRequest, "kind" | "payload">): FieldErrors | null {
  const holder = "fields" in payload ? payload.fields : payload;
  const address = holder && "address" in holder ? holder.address : undefined;
  if (!address || address.line2) return null;
  const checked = validate(kind, payload);
  return { ...(checked.ok ? {} : checked.fields), "address.line2": "required" };
}
