/** Writes FPS values as XML elements. A missing value gives empty text. */
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { formatMonetaryValue } from "../govtalk/money.ts";
import { type Attributes, textElement } from "../govtalk/xml.ts";

/** Amounts are numbers, or numeric text as a stored FPS holds them. */
function isAmount(value: unknown): boolean {
  if (typeof value === "string") return value.trim() !== "" && Number.isFinite(Number(value));
  return typeof value === "number" && Number.isFinite(value);
}

/** For a mandatory amount: 0.00 if it is missing. */
export function requiredAmount(name: string, value: unknown, attributes?: Attributes): string {
  return textElement(name, formatMonetaryValue(value), attributes);
}

/** A missing amount is not the same as 0.00. */
export function amount(name: string, value: unknown): string {
  return isAmount(value) ? requiredAmount(name, value) : "";
}

/** HMRC's yes type has no "no". */
export function indicator(name: string, flag: unknown): string {
  return isYes(flag) ? textElement(name, "yes") : "";
}
