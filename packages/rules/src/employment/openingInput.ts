/** Validates opening year-to-date figures from previous payroll software. */
import type { OpeningNicBlock, OpeningYtd } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { penceTyped } from "../money/typedAmounts.ts";
import { isoDateInput } from "../rti/dateInput.ts";
import {
  inPounds,
  isProblem,
  OPENING_FIELDS,
  OPENING_NIC_FIELDS,
  type OpeningProblem,
  type OpeningReason,
  problem,
  readFigures,
} from "./openingFields.ts";
import { letterOf, readEarlier, readNicBlock } from "./openingNicInput.ts";
import { answersIn } from "./typedAnswers.ts";

export type OpeningCheck = { ok: true; value: OpeningYtd } | OpeningProblem;

export interface OpeningContext {
  /** The employee's current NI letter. */
  nicCategory?: string | null;
  /**
   * May be in any form that toYmd reads. If it yields no day, the comparison with the start date
   * is skipped.
   */
  dateStarted?: unknown;
  today?: Day;
  gender?: string | null;
}

/**
 * Days are YYYY-MM-DD strings, so comparing them as text also orders them by date. Both limits are
 * inclusive: being paid today or on the start date is allowed.
 */
function lastPayDateProblem(
  lastPayDate: Day | null,
  { today, dateStarted }: OpeningContext,
): OpeningReason | null {
  if (lastPayDate === null) return "lastPayDate";
  if (today !== undefined && lastPayDate > today) return "lastPayDateFuture";
  const startDay = toYmd(dateStarted);
  return startDay !== null && lastPayDate < startDay ? "lastPayDateBeforeStart" : null;
}

/** The figures as the record keeps them, or the first thing that is wrong with them. */
export function validateOpeningYtd(input: unknown, context: OpeningContext): OpeningCheck {
  if (typeof input !== "object" || input === null) return problem("missing");
  const answers = answersIn(input);
  const lastPayDate = isoDateInput(answers["lastPayDate"]);
  const dateProblem = lastPayDateProblem(lastPayDate, context);
  // The null check is repeated so that the type of lastPayDate is narrowed for the code below,
  // which derives the tax year from it.
  if (lastPayDate === null || dateProblem !== null) {
    return problem(dateProblem ?? "lastPayDate", "lastPayDate");
  }

  const figures = readFigures(answers, OPENING_FIELDS, "");
  if (isProblem(figures)) return figures;
  // Runs once all amounts are readable, so a malformed amount is reported before a loan with
  // pence. 123.45 is held as 12345, which leaves 45.
  const partPounds = OPENING_FIELDS.find(({ key, whole }) => whole && figures[key] % 100 !== 0);
  if (partPounds) return problem("loanWhole", partPounds.key);

  const nicAnswers = answersIn(answers["nic"]);
  // Uses || so that an empty or blank letter also falls through. The employee's letter wins over
  // the typed one, and A is the last resort: record A with typed B gives A.
  const letter = context.nicCategory?.trim().toUpperCase() || letterOf(nicAnswers) || "A";
  // Covers "M" and "male" in any case. Without a gender it is false, and the letter rule that
  // depends on it does not apply.
  const isMale = context.gender?.trim().toLowerCase().startsWith("m") === true;
  const nic = readNicBlock(nicAnswers, letter, isMale, "nic.");
  if (isProblem(nic)) return nic;
  // Needs the letter settled above, because an earlier block must not repeat the current one.
  const nicEarlier = readEarlier(answers["nicEarlier"], letter, isMale);
  if (isProblem(nicEarlier)) return nicEarlier;
  // Earnings in any block are enough, so an employee may have them all under an earlier letter.
  // Blocks are in pounds by now and the figures still in pence, which is harmless because both are
  // only compared with zero.
  const hasEarnings = [nic, ...nicEarlier].some((block) => block.grossEarnings > 0);
  if (figures.taxablePay > 0 && !hasEarnings) {
    return problem("nicEarningsMissing", "nic.grossEarnings");
  }
  // The tax year follows from the last payday and is not asked for: 2026-02-27 gives 2025.
  const value: OpeningYtd = {
    taxYearStart: taxYearOf(lastPayDate).startYear,
    lastPayDate,
    ...inPounds(figures),
    nic,
    ...(nicEarlier.length > 0 && { nicEarlier }),
  };
  return { ok: true, value };
}

/**
 * A string for comparing two sets of figures. Omits the current NI letter, which follows the employee record.
 */
function comparable(opening: OpeningYtd): string {
  // Reading stored pounds back into pence gives amounts one form before they are compared.
  const nicFigures = (block: OpeningNicBlock) =>
    OPENING_NIC_FIELDS.map(({ key }) => penceTyped(block[key]));
  // Arrays in field-list order make the string independent of the order of keys in the objects.
  // The order of the earlier blocks does count: the same blocks in another order compare as
  // different.
  return JSON.stringify([
    toYmd(opening.lastPayDate),
    OPENING_FIELDS.map(({ key }) => penceTyped(opening[key])),
    nicFigures(opening.nic),
    (opening.nicEarlier ?? []).map((block) => [block.letter.toUpperCase(), nicFigures(block)]),
  ]);
}

/** Whether two sets of figures are the same, so that an edit which sends them again changes nothing. */
export function sameOpening(
  a: OpeningYtd | null | undefined,
  b: OpeningYtd | null | undefined,
): boolean {
  // Null and undefined both mean no figures and are equal to each other, but not to any entered
  // set.
  if (!a || !b) return !a && !b;
  return comparable(a) === comparable(b);
}
