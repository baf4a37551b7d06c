/** Why a payment is reported to HMRC after its payday (RTI data item 154). */
import type { Day } from "@quorvex/contracts/payPeriod";
import { isoDateInput } from "./dateInput.ts";
import { textOf } from "./fieldText.ts";

/** The schema also allows E, but HMRC's guide doesn't list it. */
export const LATE_REASON_CODES = ["A", "B", "C", "D", "F", "G", "H"] as const;
export type LateReasonCode = (typeof LATE_REASON_CODES)[number];

/** From this tax year on the guide words D differently. */
const NEW_WORDING_FROM = 2027;

/** The same codes have been valid in every tax year since 2025-26. */
export function lateReasonCodesFor(_taxYearStart: number): readonly LateReasonCode[] {
  return LATE_REASON_CODES;
}

export function isLateReasonCode(code: unknown, taxYearStart: number): code is LateReasonCode {
  return lateReasonCodesFor(taxYearStart).some((valid) => valid === code);
}

export function lateReasonLabelKey(
  code: LateReasonCode,
  taxYearStart: number,
): LateReasonCode | "D_2027" {
  return code === "D" && taxYearStart >= NEW_WORDING_FROM ? "D_2027" : code;
}

function writtenDay(value: unknown): Day | null {
  return isoDateInput(textOf(value).slice(0, 10));
}

/** True when the payday lies before the day of the report; a payment reported on its payday is in time. */
export function isLateReported(paymentDate: unknown, reportDay: Day): boolean {
  const [paidOn, reportedOn] = [writtenDay(paymentDate), writtenDay(reportDay)];
  return paidOn !== null && reportedOn !== null && paidOn < reportedOn;
}
