import type { PayrollIdChange } from "@quorvex/contracts/api/payrollIds";
import type { PayrollIdState } from "@quorvex/contracts/payrollIds";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import type { Failure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import type { T } from "../texts.ts";
import { idCheckText, idTakenText } from "./idCheckText.ts";

export const MIN_REASON = 3;

export interface IdChangeForm {
  /** Null until the user types: the field then shows the current ID. */
  newId: string | null;
  mode: NonNullable<PayrollIdChange["mode"]>;
  reason: string;
  confirmFirstMonth: boolean;
}

export function changeRequest(form: IdChangeForm, state: PayrollIdState) {
  const typed = (form.newId ?? state.payrollId).trim();
  return {
    newId: form.mode === "unknownPrevious" ? typed || state.payrollId : typed,
    mode: form.mode,
    reason: form.reason.trim(),
    expectedId: state.payrollId,
    confirmFirstMonth: form.confirmFirstMonth,
  } satisfies PayrollIdChange;
}

export function changeErrors(form: IdChangeForm, state: PayrollIdState, t: T) {
  const { newId, mode, reason, confirmFirstMonth } = changeRequest(form, state);
  const isUnchanged = mode === "change" && newId === state.payrollId;
  const needsConfirmation = mode === "unknownPrevious" && state.firstMonth && !confirmFirstMonth;
  return {
    newId: idCheckText(validatePayrollId(newId), t) ?? (isUnchanged && t("payrollId.unchanged")),
    reason: reason.length < MIN_REASON && t("payrollId.refusals.PAYROLL_ID_REASON_REQUIRED"),
    confirmFirstMonth: needsConfirmation && t("payrollId.refusals.PAYROLL_ID_FIRST_MONTH_CONFIRM"),
  };
}

const SITUATION_CODES: ReadonlySet<string | undefined> = new Set([
  "PAYROLL_ID_CHANGED_MEANWHILE",
  "PAYROLL_ID_IN_FLIGHT",
  "PAYROLL_ID_MAYBE_SENT",
  "PAYROLL_ID_LEAVER_REPORTED",
]);

/** The refusal means that the state on screen is out of date. */
export function isOutdatedBy({ code }: Failure): boolean {
  return SITUATION_CODES.has(code);
}

export function changeRefusalText(refusal: Failure<{ owner: { name?: string } | null }>, t: T) {
  if (refusal.code === "PAYROLL_ID_TAKEN") return idTakenText(refusal.owner?.name, t);
  return (
    t.find(`payrollId.refusals.${refusal.code ?? ""}`) ??
    serverErrorText(refusal, t, t("payrollId.saveFailed"))
  );
}
