/** The company's record that its PAYE scheme has ceased. */
import type {
  CeaseReason,
  FinalSubmissionIssue,
  SchemeCeased,
} from "@quorvex/contracts/finalSubmission";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { taxMonth, taxMonthEnd, taxYearOf } from "../calendar/taxCalendar.ts";

export const CEASE_REASONS = [
  "closure",
  "merger",
  "acquisition",
  "insolvency",
  "other",
] as const satisfies readonly CeaseReason[];

/** The first day of the earliest tax year that can be reported. */
export const FIRST_SUPPORTED_DAY: Day = "2025-04-06";
/** HMRC refuses a scheme that ceases after the day of the submission. */
export const CEASED_IN_FUTURE_RULE = "7876";

export interface SchemeCeasedInput {
  status?: unknown;
  date?: unknown;
  reason?: unknown;
}

type SchemeCeasedResult =
  | { ok: true; errors: []; value: SchemeCeased }
  | { ok: false; errors: FinalSubmissionIssue[]; value?: undefined };

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null && value !== "";
}

function ceasedDay(value: unknown): Day | null {
  if (value instanceof Date) return toYmd(value);
  const text = typeof value === "string" ? value.trim() : "";
  return /^\d{4}-\d{2}-\d{2}$/u.test(text) ? toYmd(text) : null;
}

function dateIssue(value: unknown, day: Day | null, today: Day): FinalSubmissionIssue | null {
  const field = "date";
  if (!isGiven(value)) return { code: "SCHEME_CEASED_DATE_REQUIRED", field };
  if (day === null) return { code: "SCHEME_CEASED_DATE_INVALID", field };
  if (day > today) {
    return { code: "SCHEME_CEASED_DATE_FUTURE", field, rule: CEASED_IN_FUTURE_RULE };
  }
  return day < FIRST_SUPPORTED_DAY ? { code: "SCHEME_CEASED_DATE_YEAR", field } : null;
}

/** The record to store, or everything that is wrong with the input, the date first. */
export function validateSchemeCeasedInput(
  input: SchemeCeasedInput,
  today: Day,
): SchemeCeasedResult {
  const day = ceasedDay(input.date);
  const reason = CEASE_REASONS.find((known) => known === input.reason) ?? null;
  const errors: FinalSubmissionIssue[] = [];
  const issue = dateIssue(input.date, day, today);
  if (issue !== null) errors.push(issue);
  if (isGiven(input.reason) && reason === null) {
    errors.push({ code: "SCHEME_CEASED_REASON_INVALID", field: "reason" });
  }
  return errors.length > 0 || day === null
    ? { ok: false, errors }
    : { ok: true, errors: [], value: { status: true, date: day, reason } };
}

/** The day on which the scheme ceased, when the company is marked so. */
export function ceasedDayOf(
  record: { status?: unknown; date?: unknown } | null | undefined,
): Day | null {
  return record?.status === true ? toYmd(record.date) : null;
}

/**
 * Whether people were paid again by `day`: in a later tax month than the one in which the end of the scheme, or a period of
 * inactivity, began. From then on it excuses no payday and no EPS. `paidOn` lists the paydays with more than bonuses.
 */
export function isPaidAgain(since: Day, day: Day, paidOn: readonly Day[]): boolean {
  const sameMonthUntil = taxMonthEnd(taxYearOf(since).startYear, taxMonth(since));
  return paidOn.some((payday) => payday > sameMonthUntil && payday <= day);
}
