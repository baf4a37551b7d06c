/**
 * Applies a planned change of pay frequency: its checks, its history entry and its limits on later paydays.
 */
import type { Employee, PayFrequencyChange } from "@quorvex/contracts/employee";
import type { PayFrequencyPlan, PayFrequencyWarning } from "@quorvex/contracts/payFrequencyPlan";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { naming } from "../rti/fieldText.ts";
import { rescaledHours } from "./payFrequencyPlan.ts";

const MAX_REASON = 500;

/** The unvalidated request body. */
export interface FrequencyRequest {
  expectedRev?: unknown;
  acknowledged?: unknown;
  reason?: unknown;
}

/** The revision of the plan that the user saw; null when the request names none. */
export function expectedRevOf({ expectedRev }: FrequencyRequest): number | null {
  const isGiven = typeof expectedRev === "number" || typeof expectedRev === "string";
  const isWhole = isGiven && /^\d+$/u.test(String(expectedRev));
  return isWhole ? Number(expectedRev) : null;
}

function acknowledgedOf({ acknowledged }: FrequencyRequest): ReadonlySet<string> {
  return new Set(Array.isArray(acknowledged) ? acknowledged.map(String) : []);
}

export type FrequencyObjection =
  | { code: "PAY_FREQUENCY_BLOCKED" | "STALE_PLAN" }
  | { code: "ACK_REQUIRED"; missing: PayFrequencyWarning["code"][] };

/** The reason to refuse the change, given a freshly computed plan. Null if it may go ahead. */
export function frequencyObjection(
  plan: PayFrequencyPlan,
  request: FrequencyRequest,
): FrequencyObjection | null {
  if (!plan.allowed) return { code: "PAY_FREQUENCY_BLOCKED" };
  const acknowledged = acknowledgedOf(request);
  const missing = plan.warnings.flatMap(({ code, mustAck }) =>
    mustAck && !acknowledged.has(code) ? [code] : [],
  );
  if (missing.length > 0) return { code: "ACK_REQUIRED", missing };
  return expectedRevOf(request) === plan.rev ? null : { code: "STALE_PLAN" };
}

/** The history entry of the change. `effectiveFrom` is null for an employee who was never paid. */
export function frequencyEntry(
  plan: PayFrequencyPlan,
  request: FrequencyRequest,
  { changedAt, changedBy }: Pick<PayFrequencyChange, "changedAt" | "changedBy">,
): PayFrequencyChange {
  const { taxYearStart, number, start, end } = plan.firstPeriod;
  const acknowledged = acknowledgedOf(request);
  const reason = typeof request.reason === "string" ? request.reason : "";
  return {
    from: plan.from,
    to: plan.to,
    effectiveFrom: plan.lastPaid === null ? null : start,
    firstPeriod: { taxYearStart, number, start, end },
    gapDays: plan.gap?.days ?? 0,
    changedAt,
    ...(changedBy && { changedBy }),
    reason: reason.slice(0, MAX_REASON),
    acknowledged: plan.warnings.map(({ code }) => code).filter((code) => acknowledged.has(code)),
  };
}

/** The first day that can be paid at the employee's frequency, for a payday whose period starts before it. */
export function firstPeriodBlock(
  employee: Pick<Employee, "payrollType" | "payrollTypeHistory">,
  payDay: unknown,
): Day | null {
  const last = employee.payrollTypeHistory?.at(-1);
  const freq = normaliseFreq(employee.payrollType);
  const day = toYmd(payDay);
  if (!last?.effectiveFrom || freq === null || last.to !== freq || day === null) return null;
  const start = IRREGULAR.includes(freq) ? day : periodRange(day, freq).start;
  return start < last.effectiveFrom ? last.effectiveFrom : null;
}

/**
 * The record for a payment that is made again on a payday before the new frequency starts: it was due at the earlier one. The
 * record itself on later paydays, and if the payday's period at the earlier frequency would reach into the first new one.
 */
export function atEarlierFrequency<
  Person extends Pick<Employee, "payrollType" | "payrollTypeHistory" | "hoursTotal">,
>(employee: Person, payDay: Day): Person {
  const firstDay = firstPeriodBlock(employee, payDay);
  if (firstDay === null) return employee;
  const history = employee.payrollTypeHistory ?? [];
  // A later change can start before an earlier one, which then never does.
  const next =
    history.findLastIndex(({ effectiveFrom }) => !effectiveFrom || effectiveFrom <= payDay) + 1;
  const payrollType = normaliseFreq(history[next]?.from);
  if (payrollType === null || periodRange(payDay, payrollType).end >= firstDay) return employee;
  const hours = rescaledHours(
    { hoursTotal: employee.hoursTotal, salaryType: "hourly" },
    normaliseFreq(employee.payrollType),
    payrollType,
  );
  return {
    ...employee,
    payrollType,
    payrollTypeHistory: history.slice(0, next),
    ...(hours && { hoursTotal: hours.after }),
  };
}

export function firstPeriodRefusal(employeeName: string, effectiveFrom: Day): Refusal {
  return naming(employeeName, {
    code: "FIRST_PERIOD_NOT_REACHED",
    tr: `ödeme frekansı değiştirildi; yeni frekansla ilk bordro ${effectiveFrom} tarihinde başlayan dönemden itibaren kesilebilir.`,
    en: `after the pay-frequency change the first payroll is the period starting ${effectiveFrom}.`,
  });
}
