/** The service names a wrong field with a code. These are the lines that say how to put it right. */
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
