/** The earnings period of an irregular (IR) or one-off (IO) payment, derived from its dates. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { addDays, nextDay, toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, type PeriodOptions } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { type EmployeeWithOpening, lastPaidWithOpening } from "../employment/openingYtd.ts";
import {
  earningsPeriodFor,
  irregularPeriodProblem,
  MAX_IRREGULAR_DAYS,
  type IrregularPeriodProblem,
} from "../ni/earningsPeriod.ts";
import {
  lastPaymentBefore,
  type PaidPayment,
  paidPeriodOf,
  paymentDayOf,
} from "./periodCoverage.ts";

export interface PreviousPayment {
  lastPayDay: Day | null;
  /** The end of the previous payment's period, if that payment was irregular too. Can be after its payday. */
  lastPeriodEnd: Day | null;
}

export interface IrregularPayment extends Partial<PreviousPayment> {
  freq: unknown;
  payDay: Day;
  employee?: { dateStarted?: unknown } | null;
  /** As typed on the payroll: the days that an IR payment covers, or those of the one-off job. */
  entered?: { from?: unknown; to?: unknown } | null;
}

export interface IrregularPeriod {
  earningsPeriod: EarningsPeriod;
  /** The dates needed to derive the payment's period identity and period number. */
  periodOpts: PeriodOptions;
  from: Day | null;
  to: Day | null;
  problem: IrregularPeriodProblem | "IO_ENDS_AFTER_PAYDAY";
}

interface Dates {
  from: Day | null;
  to: Day | null;
}

const NO_DATES: Dates = { from: null, to: null };

/** Clamps a default start date so that the earnings period is at most one year. */
function withinAYear(from: Day, to: Day): Day {
  const earliest = addDays(to, 1 - MAX_IRREGULAR_DAYS);
  return from > earliest ? from : earliest;
}

/**
 * The later of the previous payday and the end of its period. A period of a few days is extended to a week,
 * so it can end after its payday.
 */
function paidUpTo({ payDay, lastPayDay, lastPeriodEnd }: IrregularPayment): Day | null {
  const earlierPayday = lastPayDay && lastPayDay < payDay ? lastPayDay : "";
  const periodEnd = lastPeriodEnd ?? "";
  return (earlierPayday > periodEnd ? earlierPayday : periodEnd) || null;
}

/** From the last payment, or else from the start of the employment, to this one (CWG2 §3.1.3). */
function sinceLastPayment(payment: IrregularPayment): Dates {
  const { payDay, employee } = payment;
  const lastDay = paidUpTo(payment);
  const from = lastDay === null ? toYmd(employee?.dateStarted) : nextDay(lastDay);
  const isKnown = from !== null && from <= payDay;
  return isKnown ? { from: withinAYear(from, payDay), to: payDay } : NO_DATES;
}

function irregularDates(payment: IrregularPayment, entered: Dates): Dates {
  if (entered.from) return { from: entered.from, to: entered.to ?? payment.payDay };
  return entered.to ? NO_DATES : sinceLastPayment(payment);
}

/**
 * The dates of a one-off job (CWG2 §1.7). Its FPS reports no leaving date, so the job ends on the entered
 * date or on the payday, never on the employee's leaving date.
 */
function oneOffDates(payment: IrregularPayment, entered: Dates): Dates {
  const to = entered.to ?? payment.payDay;
  const startedOn = toYmd(payment.employee?.dateStarted);
  return { from: entered.from ?? (startedOn && withinAYear(startedOn, to)), to };
}

function isUnreadable(typed: unknown, day: Day | null): boolean {
  return day === null && typed !== undefined && typed !== null && typed !== "";
}

function periodOptionsOf(freq: PayFrequency, { from, to }: Dates): PeriodOptions {
  if (freq === "IR") return from ? { coveredFrom: from, coveredTo: to ?? from } : {};
  return {
    ...(from && { employmentStartDate: from }),
    ...(to && { employmentEndDate: to }),
  };
}

/** The earnings period of a payment outside any schedule; null for a scheduled one. */
export function irregularPeriod(payment: IrregularPayment): IrregularPeriod | null {
  const { payDay } = payment;
  const freq = normaliseFreq(payment.freq);
  if (freq !== "IR" && freq !== "IO") return null;
  const typed = payment.entered ?? {};
  const entered = { from: toYmd(typed.from), to: toYmd(typed.to) };
  const dates = freq === "IR" ? irregularDates(payment, entered) : oneOffDates(payment, entered);
  const earningsPeriod = earningsPeriodFor({
    freq,
    payDay,
    coveredFrom: dates.from,
    coveredTo: dates.to,
    employmentStart: dates.from,
    employmentEnd: dates.to,
  });
  if (!earningsPeriod) return null;

  const isBadDate = isUnreadable(typed.from, entered.from) || isUnreadable(typed.to, entered.to);
  const fault = dates.from && dates.to ? irregularPeriodProblem(dates.from, dates.to) : "";
  const endsLate = freq === "IO" && entered.to !== null && entered.to > payDay;
  return {
    earningsPeriod,
    periodOpts: periodOptionsOf(freq, dates),
    ...dates,
    problem: (isBadDate && "BAD_DATE") || fault || (endsLate ? "IO_ENDS_AFTER_PAYDAY" : ""),
  };
}

/** The options needed to rebuild a stored payroll's period identity. */
export function periodOptsOfPayroll(payment: {
  payFreq?: unknown;
  earningsPeriod?: Partial<EarningsPeriod> | null;
}): PeriodOptions {
  const freq = normaliseFreq(payment.payFreq);
  if (freq === null || !IRREGULAR.includes(freq) || !payment.earningsPeriod) return {};
  const { from = null, to = null } = payment.earningsPeriod;
  return periodOptionsOf(freq, { from, to });
}

/** The last payment before a payday. Payments on the same day don't count. */
export function previousPaymentFor(
  payments: readonly PaidPayment[],
  employee: EmployeeWithOpening | null | undefined,
  payDay: Day,
): PreviousPayment {
  const earlier = payments.filter((payment) => {
    const paidOn = paymentDayOf(payment);
    return paidOn !== null && paidOn < payDay;
  });
  const last = lastPaidWithOpening(lastPaymentBefore(earlier, payDay), employee, payDay);
  if (!last) return { lastPayDay: null, lastPeriodEnd: null };
  const period = paidPeriodOf(last);
  return {
    lastPayDay: paymentDayOf(last),
    lastPeriodEnd: period?.freq === "IR" ? toYmd(period.end) : null,
  };
}

/** The day whose tax week gives the PAYE table: a one-off job is taxed in the week in which it ended. */
export function taxDayForTables(
  freq: unknown,
  payDay: Day,
  period: Pick<IrregularPeriod, "to"> | null | undefined,
): Day {
  const jobEnd = normaliseFreq(freq) === "IO" ? toYmd(period?.to) : null;
  if (jobEnd === null || toYmd(payDay) === null) return payDay;
  const yearStart = taxYearOf(payDay).start;
  return jobEnd < yearStart ? yearStart : jobEnd;
}
