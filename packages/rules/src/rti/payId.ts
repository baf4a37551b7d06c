/** The payroll ID as HMRC takes it, and what an FPS says of a changed one (RTI data items 38 to 40). */
import type { Employee, PayrollIdAtHmrc } from "@quorvex/contracts/employee";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { PayIdReason, FpsPayId } from "@quorvex/contracts/payrollIds";
import { CHARSET_G } from "./characterSets.ts";
import { refText, textOf } from "./fieldText.ts";

export const PAY_ID_MAX = 35;

/** `bad` lists each invalid character once. */
export type PayIdCheck =
  | { ok: true; id: string }
  | { ok: false; reason: PayIdReason; bad?: string };

export function validatePayrollId(raw: unknown): PayIdCheck {
  const id = textOf(raw).trim();
  if (id === "") return { ok: false, reason: "empty" };
  if (id.length > PAY_ID_MAX) return { ok: false, reason: "tooLong" };
  const bad = id.match(CHARSET_G);
  return bad ? { ok: false, reason: "charset", bad: [...new Set(bad)].join("") } : { ok: true, id };
}

type PayIdFields = Pick<Employee, "payrollId" | "payrollIdHmrc">;

/**
 * The payroll ID that HMRC holds for the employee in the company's PAYE scheme. One from earlier software counts whatever
 * the reference is: no FPS has gone to a scheme yet, so another reference only means that it was corrected.
 */
export function hmrcKnownId(employee: PayIdFields, payeRef: string): string | null {
  const held = employee.payrollIdHmrc;
  const isThisScheme =
    held?.source === "previous-software" || !held?.payeRef || held.payeRef === payeRef;
  return held?.id && isThisScheme ? held.id : null;
}

/** True if HMRC holds a payroll ID from previous software and we don't know its value. */
export function holdsUnknownId(held: PayrollIdAtHmrc | null | undefined): boolean {
  return held?.unknownOld === true && held.source === "previous-software" && !held.id;
}

export function fpsPayIdFields(
  employee: PayIdFields,
  payroll: { payment?: Pick<PayrollPayment, "ytdCorrection" | "payIdForYear"> | null },
  payeRef: string,
): FpsPayId {
  const current = refText(employee.payrollId);
  if (payroll.payment?.ytdCorrection?.reason) {
    const ofTheYear = textOf(payroll.payment.payIdForYear).trim();
    const payId = ofTheYear === "" ? current : refText(ofTheYear);
    return { payId, oldPayId: null, indicator: false, correction: true };
  }
  const known = hmrcKnownId(employee, payeRef);
  const oldPayId = current !== "" && known !== current ? known : null;
  const unknownOld = current !== "" && holdsUnknownId(employee.payrollIdHmrc);
  const indicator = oldPayId !== null || unknownOld;
  return { payId: current, oldPayId, indicator, correction: false };
}

export interface FpsPayIdProblem {
  field: "PayId" | "OldPayrollId";
  value: string;
  reason: PayIdReason;
  bad: string;
}

function payIdProblem(field: FpsPayIdProblem["field"], raw: unknown): FpsPayIdProblem | null {
  const value = textOf(raw);
  if (value === "") return null;
  const check = validatePayrollId(value);
  if (!check.ok) return { field, value, reason: check.reason, bad: check.bad ?? "" };
  return check.id === value ? null : { field, value, reason: "charset", bad: " " };
}

/** The first of the two IDs that breaks HMRC's schema; a missing one breaks nothing. */
export function fpsPayIdProblem(payId: unknown, oldPayId: unknown): FpsPayIdProblem | null {
  return payIdProblem("PayId", payId) ?? payIdProblem("OldPayrollId", oldPayId);
}
