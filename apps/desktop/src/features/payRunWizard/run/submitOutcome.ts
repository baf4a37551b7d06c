/** What the failures of creating and of sending a run mean for the user. */
import type { Json } from "@quorvex/contracts/api/route";
import type { TakenPeriod } from "@quorvex/rules/pay/guards/takenPeriod";
import { toFailure } from "../../../shared/api/failure.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { WITH_HMRC } from "../payment/rejectedPayments.ts";
import type { T } from "../texts.ts";

/** After these a run exists or may exist, so the way on is the Payroll page and not another attempt. */
const RUN_EXISTS_CODES: readonly unknown[] = [
  "PAY_PERIOD_TAKEN",
  "PAYMENT_REPEATED",
  "RUN_IN_PROGRESS",
];

export interface CreateRefusal {
  error: string;
  /** The request had no answer, or the server broke off: the run may have been made. */
  isUncertain: boolean;
  leadsToPayroll: boolean;
  /** Employees whose pay period another run has taken. */
  conflicts: { id: string; name: string; isPaid: boolean }[];
}

export function createRefusalOf(thrown: unknown, t: T): CreateRefusal {
  const failure = toFailure<{
    details: { employee?: string };
    data: { employees?: Json<TakenPeriod>[] };
  }>(thrown);
  const isUncertain = failure.unconfirmed !== undefined;
  const text = isUncertain
    ? t("createPayrollModal.submit.error.uncertain")
    : serverErrorText(failure, t);
  const name = failure.details?.employee;
  const taken = failure.code === "PAY_PERIOD_TAKEN" ? (failure.data?.employees ?? []) : [];
  return {
    error: name && !text.includes(name) ? `${name}: ${text}` : text,
    isUncertain,
    leadsToPayroll: isUncertain || RUN_EXISTS_CODES.includes(failure.code),
    conflicts: taken.map((one) => ({
      id: one.employeeId,
      name: one.employeeName,
      isPaid: one.submissionStatus === "accepted",
    })),
  };
}

/** The server has worked out other figures. */
export function isMismatch(thrown: unknown): boolean {
  return toFailure(thrown).code === "CALC_MISMATCH";
}

export function sendOutcomeOf(thrown: unknown): "sent" | "retry" | "refused" {
  const { statusCode, code, data } = toFailure<{ data: { submissionStatus?: string } }>(thrown);
  if (statusCode === 409 && !code && (!data || WITH_HMRC.includes(data.submissionStatus)))
    return "sent";
  return statusCode === 0 || statusCode >= 500 || code === "SUBMIT_QUEUE_UNAVAILABLE"
    ? "retry"
    : "refused";
}
