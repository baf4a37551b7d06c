/**
 * A change of pay frequency in the middle of a tax year. The first payment at the new frequency belongs to the first
 * whole period after the last one paid, so that no two periods of an employee overlap.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type {
  PaidPeriod,
  PayFrequencyNotice,
  PayFrequencyPlan,
  PayFrequencyWarning,
  PeriodGap,
  PlannedPeriod,
} from "@quorvex/contracts/payFrequencyPlan";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { addDays, nextDay } from "../calendar/days.ts";
import {
  IRREGULAR,
  normaliseFreq,
  PERIODS_PER_YEAR,
  periodRange,
  periodShareOfAnnual,
  USUAL_INTERVAL_DAYS,
} from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import {
  betterSwitchPoints,
  daysLeftOut,
  firstNewPeriodAfter,
  periodHolding,
} from "./switchPoints.ts";

type Payment = Pick<PayrollPayment, "paymentDate" | "payFreq" | "period">;

export interface FrequencyFacts {
  employee: Pick<
    Employee,
    "payrollType" | "payrollRev" | "salaryType" | "fixedSalary" | "hoursTotal" | "workplacePension"
  >;
  to: PayFrequency;
  /** Of every payroll whose run occupies its period, or was rejected and can be sent again. */
  payments: readonly Payment[];
  statutoryActive: boolean;
  /** For each annual payrolled benefit, the start year of its tax year. */
  annualBenefitYears: readonly number[];
  today: Day;
}

/** Older payrolls have no period of their own. */
function paidPeriodOf({ period, paymentDate, payFreq }: Payment): PaidPeriod {
  const { start, end } = period ?? periodRange(paymentDate, payFreq);
  return { start, end, freq: payFreq };
}

function lastPaidPeriod(payments: readonly Payment[]): PaidPeriod | null {
  return payments
    .map(paidPeriodOf)
    .reduce<PaidPeriod | null>((last, next) => (last && last.end >= next.end ? last : next), null);
}

function gapBetween(lastPaid: PaidPeriod, firstPeriod: PlannedPeriod): PeriodGap | null {
  const days = daysLeftOut(lastPaid.end, firstPeriod);
  if (days === 0) return null;
  return { start: nextDay(lastPaid.end), end: addDays(firstPeriod.start, -1), days };
}

/** Rescales the usual hours per pay period so that annual hours stay the same. Rounded to two decimals. */
export function rescaledHours(
  { salaryType, hoursTotal = 0 }: Pick<Employee, "salaryType" | "hoursTotal">,
  from: PayFrequency | null,
  to: PayFrequency,
): { before: number; after: number } | null {
  const periodsBefore = from === null ? undefined : PERIODS_PER_YEAR[from];
  const periodsAfter = PERIODS_PER_YEAR[to];
  if (salaryType !== "hourly" || !(hoursTotal > 0)) return null;
  if (!periodsBefore || !periodsAfter || periodsBefore === periodsAfter) return null;
  const yearlyHundredths = Math.round(hoursTotal * 100) * periodsBefore;
  return { before: hoursTotal, after: Math.round(yearlyHundredths / periodsAfter) / 100 };
}

function paysLessOften(from: PayFrequency | null, to: PayFrequency): boolean {
  const before = from === null ? undefined : USUAL_INTERVAL_DAYS[from];
  const after = USUAL_INTERVAL_DAYS[to];
  return before !== undefined && after !== undefined && after > before;
}

function noticeIf(applies: boolean, code: PayFrequencyNotice): PayFrequencyWarning[] {
  return applies ? [{ code, mustAck: false }] : [];
}

function salaryWarning({ employee, to }: FrequencyFacts): PayFrequencyWarning[] {
  const { salaryType, fixedSalary: annual = 0 } = employee;
  if (salaryType !== "fixed" || !(annual > 0) || IRREGULAR.includes(to)) return [];
  const perPeriod = periodShareOfAnnual(annual, to);
  return [{ code: "ANNUAL_SALARY", mustAck: false, annual, perPeriod }];
}

/** What is left of this year's benefits is spread again; an earlier year's goes on the P11D. */
function benefitWarnings(
  years: readonly number[],
  firstPeriod: PlannedPeriod,
): PayFrequencyWarning[] {
  const respread = years.filter((year) => year === firstPeriod.taxYearStart).length;
  const otherYear = years.filter((year) => year < firstPeriod.taxYearStart).length;
  const counts = [
    { code: "ANNUAL_BENEFITS_RESPREAD", mustAck: false, count: respread },
    { code: "ANNUAL_BENEFITS_OTHER_YEAR", mustAck: false, count: otherYear },
  ] as const;
  return counts.filter(({ count }) => count > 0);
}

interface Timing {
  from: PayFrequency | null;
  isPaid: boolean;
  firstPeriod: PlannedPeriod;
  gap: PeriodGap | null;
}

function warningsFor(facts: FrequencyFacts, timing: Timing): PayFrequencyWarning[] {
  const { employee, to, statutoryActive, annualBenefitYears } = facts;
  const { from, isPaid, firstPeriod, gap } = timing;
  const isMidYear = firstPeriod.start > taxYearOf(firstPeriod.start).start;
  const hours = rescaledHours(employee, from, to);
  return [
    ...(gap ? [{ code: "GAP", mustAck: true, ...gap } as const] : []),
    ...noticeIf(isPaid && paysLessOften(from, to), "LESS_OFTEN"),
    ...noticeIf(to === "IR", "TO_IRREGULAR"),
    ...noticeIf(statutoryActive, "STATUTORY_ACTIVE"),
    ...noticeIf(isPaid, "SAME_RECORD"),
    ...salaryWarning(facts),
    ...noticeIf(isPaid && isMidYear && (to === "W2" || to === "W4"), "W2W4_MIDYEAR"),
    ...benefitWarnings(annualBenefitYears, firstPeriod),
    ...(hours ? [{ code: "HOURS_RESCALED", mustAck: false, ...hours } as const] : []),
    ...noticeIf(employee.workplacePension === "opt-in", "PENSION_PRP"),
  ];
}

function blockerOf(
  { to, payments, today }: FrequencyFacts,
  from: PayFrequency | null,
): PayFrequencyPlan["blockedBy"] {
  if (from === to) return "SAME_FREQUENCY";
  const { startYear } = taxYearOf(today);
  const isPaidThisYear = payments.some(
    ({ paymentDate }) => taxYearOf(paymentDate).startYear === startYear,
  );
  return to === "IO" && isPaidThisYear ? "ONE_OFF_AFTER_PAYMENT" : null;
}

/** Irregular pay has no periods, so whoever had it last can have it again at once, also in the week of the last payment. */
function firstPeriodOf(lastPaid: PaidPeriod | null, { to, today }: FrequencyFacts): PlannedPeriod {
  const { start: yearStart } = taxYearOf(today);
  if (!lastPaid) return periodHolding(today, to);
  const isIrregular = IRREGULAR.includes(lastPaid.freq) && IRREGULAR.includes(to);
  const goesOn = isIrregular && lastPaid.start >= yearStart;
  return goesOn
    ? periodHolding(lastPaid.start, to)
    : firstNewPeriodAfter(lastPaid.end, to, yearStart);
}

/** Previews the change as of today. The plan isn't stored; it is recomputed when the change is made. */
export function planPayFrequency(facts: FrequencyFacts): PayFrequencyPlan {
  const { employee, to, payments, today } = facts;
  const from = normaliseFreq(employee.payrollType);
  const yearStart = taxYearOf(today).start;
  const lastPaid = lastPaidPeriod(payments);
  const firstPeriod = firstPeriodOf(lastPaid, facts);
  const gap = lastPaid && gapBetween(lastPaid, firstPeriod);
  const gapDays = gap?.days ?? 0;
  const blockedBy = blockerOf(facts, from);
  return {
    allowed: blockedBy === null,
    blockedBy,
    from,
    to,
    rev: employee.payrollRev ?? 0,
    lastPaid,
    firstPeriod,
    gap,
    warnings: warningsFor(facts, { from, isPaid: lastPaid !== null, firstPeriod, gap }),
    betterSwitchPoints: betterSwitchPoints({ from, to, lastPaid, firstPeriod, gapDays, yearStart }),
  };
}
