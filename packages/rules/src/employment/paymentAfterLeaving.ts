/**
 * Payments after the FPS that reported a leaving: holiday pay, a bonus, arrears. They are taxed on 0T, without
 * regard to the year so far, and no new P45 follows (CWG2, payments after an employee leaves).
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { toYmd } from "../calendar/days.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { effectiveLetter } from "../ni/niLetters.ts";
import { normaliseTaxCode } from "../paye/taxCode.ts";
import type { LeaverErrorCode } from "./leaverErrors.ts";

/** "regular": a rest of salary or an expected bonus. "irregular": holiday pay, an unexpected bonus, arrears. */
export const PAL_TYPES = ["regular", "irregular"] as const;
export type PalType = (typeof PAL_TYPES)[number];

export function palTaxCode(taxCode: unknown): "0T" | "S0T" | "C0T" {
  const code = normaliseTaxCode(taxCode);
  return code.ok && code.regime !== null ? `${code.regime}0T` : "0T";
}

/** The frequency whose earnings period the NICs are worked on. */
export function palNicFreq(type: PalType, usual: PayFrequency): PayFrequency {
  return type === "irregular" ? "W1" : usual;
}

export interface PalPayment {
  employee: Pick<Employee, "taxCode" | "nicCategory" | "dateOfBirth">;
  payDay: Day;
  /** The employee's usual frequency. */
  freq: PayFrequency;
  type?: unknown;
}

export interface PalSetup {
  type: PalType;
  taxCode: ReturnType<typeof palTaxCode>;
  basisNonCumulative: true;
  nicFreq: PayFrequency;
  category: string;
}

export function palSetup({ employee, payDay, freq, type: asked }: PalPayment): PalSetup {
  const type = asked === "irregular" ? "irregular" : "regular";
  const { taxCode, nicCategory: letter, dateOfBirth } = employee;
  return {
    type,
    taxCode: palTaxCode(taxCode),
    basisNonCumulative: true,
    nicFreq: palNicFreq(type, freq),
    category: effectiveLetter({ letter, dateOfBirth, payDate: payDay }),
  };
}

export interface PalRequest {
  employee: Pick<Employee, "leavingDetails">;
  payDay: unknown;
  /** What the pay-run row asks for; nothing for an ordinary payment. */
  requested?: unknown;
  /** The payroll that reported the leaving. */
  finalPayroll?: { paymentDate?: unknown; submissionStatus?: SubmissionStatus | null } | null;
  /** An earlier payment of the tax year falls into the same pay period. */
  samePeriodEarlier?: boolean;
}

export type PalCode = Extract<LeaverErrorCode, `PAL_${string}`>;

function requestProblem(
  { finalPayroll, samePeriodEarlier }: PalRequest,
  isLeaver: boolean,
  isInTime: boolean,
): PalCode | "" {
  if (!isLeaver) return "PAL_NOT_LEAVER";
  if (!finalPayroll) return "PAL_NO_FINAL";
  if (finalPayroll.submissionStatus !== "accepted") return "PAL_FINAL_NOT_ACCEPTED";
  if (!isInTime) return "PAL_BEFORE_FINAL";
  // NICs would have to be worked out again on the period's total.
  return samePeriodEarlier === true ? "PAL_SAME_PERIOD" : "";
}

/** Whether a payment is a payment after leaving, and the error code if it can't be made as requested. */
export function palCheck(request: PalRequest): { pal: boolean; error: PalCode | "" } {
  const { employee, requested, finalPayroll } = request;
  const day = toYmd(request.payDay);
  const finalDay = toYmd(finalPayroll?.paymentDate);
  const isLeaver = leavingDayOf(employee) !== null;
  const isInTime = day !== null && (finalDay === null || day >= finalDay);
  if (requested) return { pal: true, error: requestProblem(request, isLeaver, isInTime) };
  const isReported = isLeaver && Boolean(finalPayroll) && isInTime;
  return { pal: false, error: isReported ? "PAL_REQUIRED" : "" };
}
