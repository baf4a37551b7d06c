/** Whether a payment is a director's, and the earnings period for its NICs (CA44). */
import type { DirectorRecord, LeavingDetails } from "@quorvex/contracts/employee";
import type { DirectorNicMethod } from "@quorvex/contracts/niFigures";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { NicConfig } from "@quorvex/contracts/taxYearConfig";
import { addDays, toYmd } from "../calendar/days.ts";
import { leavingDayOf } from "../calendar/leavingDay.ts";
import { taxWeek, taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { addYearsMonths } from "../calendar/monthSteps.ts";
import {
  annualThresholds,
  nicPeriodThreshold,
  type NiThresholds,
  thresholdFor,
} from "./niThresholds.ts";

const WHOLE_YEAR_WEEKS = 52;

/** The fields that the director rules read from an employee record or a linked employment. */
export interface DirectorFacts {
  jobTitle?: string | null;
  director?: (DirectorRecord & { status?: boolean | null }) | null;
  leavingDetails?: LeavingDetails | null;
}

export interface DirectorContext {
  method: DirectorNicMethod;
  weeks: number;
  taxYearStart: number;
}

export const directorMethodRefusal: Refusal = {
  code: "DIRECTOR_NIC_METHOD_REQUIRED",
  tr: "Direktörün NI hesaplama yöntemi (yıllık veya alternatif) seçilmemiş",
  en: "The director has no NI method: choose the annual or the alternative one",
};

function methodOf(employee: DirectorFacts): DirectorNicMethod | null {
  return employee.director?.code || null;
}

/** A stored director NIC method also marks a director, even if the job title has since changed. */
export function isDirector(employee: DirectorFacts): boolean {
  return (
    employee.jobTitle === "Director" ||
    employee.director?.status === true ||
    methodOf(employee) !== null
  );
}

/**
 * The weeks of a director's earnings period: the tax year, or what is left of it from the week of the
 * appointment, that week included, on a year of 52 weeks (SSCR 2001 reg. 8(2), NIM12022).
 */
export function directorWeeks(appointedOn: unknown, taxYearStart: number): number | null {
  const appointed = toYmd(appointedOn);
  const year = taxYearFromStart(taxYearStart);
  if (appointed === null || appointed < year.start) return WHOLE_YEAR_WEEKS;
  if (appointed > year.end) return null;
  return Math.max(1, WHOLE_YEAR_WEEKS + 1 - taxWeek(appointed));
}

/** Only an appointment inside the tax year is reported. */
export function appointmentWeekForFps(appointedOn: unknown, taxYearStart: number): number | null {
  const appointed = toYmd(appointedOn);
  if (appointed === null) return null;
  return taxYearOf(appointed).startYear === taxYearStart ? taxWeek(appointed) : null;
}

/** The earlier of the date the directorship ceased and the employee's leaving date. */
function endOfDirectorship(employee: DirectorFacts): Day | null {
  const ceased = toYmd(employee.director?.ceasedOn);
  const left = leavingDayOf(employee);
  if (ceased === null || left === null) return ceased ?? left;
  return ceased < left ? ceased : left;
}

export interface DirectorMethodMissing {
  error: "DIRECTOR_NIC_METHOD_REQUIRED";
}

export type DirectorPeriod = { weeks: number; taxYearStart: number; start: Day } & (
  | { method: DirectorNicMethod; error?: undefined }
  | (DirectorMethodMissing & { method?: undefined })
);

/**
 * The director period that contains a payday. Null (an ordinary employee) if the payday is before the
 * appointment (CA44 §33), or if the directorship ended in an earlier tax year (§35). A director who ceased
 * earlier in this tax year keeps the period until its end (§22, §26). Dates are checked before the method,
 * because an ordinary payment needs no method.
 */
export function directorPeriodOf(employee: DirectorFacts, payDay: unknown): DirectorPeriod | null {
  if (!isDirector(employee)) return null;
  const day = toYmd(payDay);
  if (day === null) return null;
  const year = taxYearOf(day);
  const appointed = toYmd(employee.director?.appointedOn);
  const ended = endOfDirectorship(employee);
  const isAppointedLater = appointed !== null && appointed > day;
  if (isAppointedLater || (ended !== null && ended < year.start)) return null;
  const weeks = directorWeeks(appointed, year.startYear);
  if (weeks === null) return null;
  const start = appointed === null || weeks === WHOLE_YEAR_WEEKS ? year.start : appointed;
  const period = { weeks, taxYearStart: year.startYear, start };
  const method = methodOf(employee);
  return method === null
    ? { ...period, error: "DIRECTOR_NIC_METHOD_REQUIRED" }
    : { ...period, method };
}

/** Null for an ordinary payment. */
export function directorForPayment(
  employee: DirectorFacts,
  payDay: unknown,
): DirectorContext | DirectorMethodMissing | null {
  const period = directorPeriodOf(employee, payDay);
  if (period === null) return null;
  if (period.error) return { error: period.error };
  const { method, weeks, taxYearStart } = period;
  return { method, weeks, taxYearStart };
}

/** The thresholds of a director period. Part-year thresholds round up, like those for several pay periods. */
export function directorThresholds(nic: NicConfig, weeks: number | null | undefined): NiThresholds {
  const n = Math.min(WHOLE_YEAR_WEEKS, Math.max(1, Math.trunc(weeks || WHOLE_YEAR_WEEKS)));
  const annual = annualThresholds(nic);
  const share = n === WHOLE_YEAR_WEEKS ? { n: 1, d: 1 } : { n, d: WHOLE_YEAR_WEEKS };
  return {
    ST: thresholdFor(annual.ST, share),
    // The weekly LEL times the number of weeks, not a fraction of the annual LEL.
    LEL: nicPeriodThreshold(annual.LEL, "W1") * n,
    PT: thresholdFor(annual.PT, share),
    FUST: thresholdFor(annual.FUST, share),
    UEL: thresholdFor(annual.UEL, share),
  };
}

const STEP_DAYS: Readonly<Partial<Record<PayFrequency, number>>> = { W1: 7, W2: 14, W4: 28 };
const STEP_MONTHS: Readonly<Partial<Record<PayFrequency, number>>> = { M3: 3, M6: 6 };

function nextRegularPayDay(day: Day, freq: PayFrequency): Day {
  const days = STEP_DAYS[freq];
  return days === undefined ? addYearsMonths(day, 0, STEP_MONTHS[freq] ?? 1) : addDays(day, days);
}

export interface FinalPaymentFacts {
  payDay: unknown;
  freq: PayFrequency;
  ceasedOn?: unknown;
  leavingDate?: unknown;
  markedFinal?: boolean;
}

/** Annual pay has only one payment, and irregular pay has no predictable next payday (CA44 §9). */
export function isWorkedOnYear(freq: PayFrequency): boolean {
  return freq === "MA" || freq === "IR" || freq === "IO";
}

/** True for a director's last payment: no regular payday is left in the tax year or in the directorship. */
export function isFinalDirectorPayment(facts: FinalPaymentFacts): boolean {
  if (facts.markedFinal === true) return true;
  const day = toYmd(facts.payDay);
  if (day === null) return false;
  if (isWorkedOnYear(facts.freq)) return true;
  const next = nextRegularPayDay(day, facts.freq);
  if (next > taxYearOf(day).end) return true;
  return [facts.ceasedOn, facts.leavingDate].some((end) => {
    const endDay = toYmd(end);
    return endDay !== null && endDay < next;
  });
}

export interface SettlementFacts {
  employee: DirectorFacts;
  payDay: unknown;
  freq: PayFrequency;
  isYearKnown?: boolean | undefined;
}

/** Whether a payment on the alternative method is worked out on the whole director period. */
export function settlesYear({
  employee,
  payDay,
  freq,
  isYearKnown = true,
}: SettlementFacts): boolean {
  const leavingDate = leavingDayOf(employee);
  const ceasedOn = employee.director?.ceasedOn;
  const isFinal = isFinalDirectorPayment({ payDay, freq, ceasedOn, leavingDate });
  return isFinal && (isYearKnown || isWorkedOnYear(freq));
}
