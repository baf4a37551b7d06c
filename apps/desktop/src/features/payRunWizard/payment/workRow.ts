/** The figures of a row, or why it has none. Every rule is the shared calculation's. */
import type { NewPayRun } from "@quorvex/contracts/api/payroll";
import type { HoursWait } from "@quorvex/contracts/company";
import type { FileNotes, ImportApplied } from "@quorvex/contracts/hoursImport";
import type { PlannedHoliday } from "@quorvex/contracts/holiday";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { planWithoutSickDays } from "@quorvex/rules/holiday/holidayPlans";
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { type UsualPay, usualPay } from "@quorvex/rules/pay/usualPay";
import { validationFailure } from "@quorvex/rules/pay/check/validationFailure";
import { rowRefusal } from "@quorvex/rules/pay/guards/rowGuards";
import { extraPaymentInfo, openRunFlags } from "@quorvex/rules/pay/guards/runEligibility";
import { pickServerMessage, type ServerMessage } from "../../../shared/i18n/serverMessage.ts";
import { calculatePayrollSummary, type RowSummary } from "./rowSummary.ts";
import type { T } from "../texts.ts";
import { isSettled, usualOf } from "./advice.ts";
import { entryOf } from "./entry.ts";
import { hoursByWeekOf, type WeekSplit } from "./hoursByWeek.ts";
import { blockingNote, keptNote, rejectedNote, type RunNote } from "./blockingNote.ts";
import { keptPayday } from "./keptPayday.ts";
import { areDaysSaid, type OnPayday } from "./daysPaid.ts";
import { type OwedHours, owedAdvice, owedHours, paidHoursOf, typedAnswers } from "./owedHours.ts";
import { uncountedPayment } from "./rejectedPayments.ts";
import { withRolledUpHoliday } from "./rolledUpHoliday.ts";
import type { Facts, RunRow } from "./runRow.ts";

/** What the rest of the run says about a payment. */
export interface RunContext {
  frequencies: readonly PayFrequency[];
  /** When the last period began for which anybody of the company had basic pay, before the period of this payday. */
  lastPaidPeriods: Partial<Record<PayFrequency, Day>>;
  /** Named beside the payment date. */
  missedPayday?: Day | undefined;
  /** The run's files of hours, and how often the people in each are paid. */
  hoursFiles: readonly { name: string; frequencies: readonly PayFrequency[] }[];
  /** Whose hours or amounts of one file have given way to those of another. */
  replacedPay: readonly {
    part: "hours" | "amounts";
    before: string;
    now: string;
    employeeIds: readonly string[];
  }[];
  /** Whom the imported hours leave out, and why. */
  leftOut: ImportApplied["skipped"];
  /** What the files say of people, and that needs no answer. */
  notes: readonly FileNotes[];
  /** The earlier payday of a run that is made again: what was entered in it is kept, also if its people can't be paid yet. */
  madeAgain?: Day;
  hoursWait?: HoursWait | undefined;
  /** The records of people whom the run pays by an earlier record too. */
  paidTwice: readonly string[];
}

export interface RunBasis extends OnPayday {
  rates: TaxYearRates;
  today: Day;
  t: T;
  /** Holidays that an earlier run planned for this period, by employee. */
  plans?: Readonly<Record<string, PlannedHoliday>> | undefined;
  context?: RunContext;
}

export interface Refused {
  code: string;
  text: string;
}

export interface WorkedRow {
  /** As it is shown and paid: with the holiday pay that is rolled up, and the advice that was followed by typing. */
  row: RunRow;
  /** Missing if the employee was removed after the row was made. */
  facts: Facts | undefined;
  basis: RunBasis;
  /** What the row would pay if nobody had typed anything. */
  usual: UsualPay;
  split: WeekSplit | null;
  /** Hours from the phone that the payment leaves out, or has too many of. */
  owedHours: OwedHours[];
  plannedHoliday: PlannedHoliday | undefined;
  /** Either the next three are set, or `refusal` is. */
  payment: CalculatedPayment | null;
  summary: RowSummary | null;
  request: NewPayRun["employees"][number] | null;
  refusal: Refused | null;
}

/**
 * True if typed hours aren't those of the phone, and nobody has said yet which days are paid: they can be for the earlier period. Whoever
 * has pressed a button that adds the phone's hours has said it.
 */
export function asksForDays({ row, facts, basis, owedHours: owed }: WorkedRow): boolean {
  if (owed.length === 0 || !facts || areDaysSaid(facts, basis)) return false;
  const isTyped = row.workingHours !== null && !row.hourLines;
  return isTyped && !owed.some((one) => isSettled(row, owedAdvice(one).about));
}

function notEligible({ label, why }: RunNote): Refused {
  return { code: "NOT_ELIGIBLE", text: `${label}. ${why}` };
}

/** The payday can change after step 1, so every row is checked again. */
function ineligibility(row: RunRow, facts: Facts, basis: RunBasis): Refused | null {
  const { paymentDate, t, context } = basis;
  const isMadeAgain = context?.madeAgain !== undefined;
  const kept = keptPayday(facts, paymentDate, context?.madeAgain);
  if (kept) return notEligible(keptNote(kept, t));
  const uncounted = isMadeAgain ? uncountedPayment(facts, paymentDate) : null;
  if (uncounted) return notEligible(rejectedNote(uncounted, t));
  if (row.supplementary) {
    const info = extraPaymentInfo(facts, paymentDate);
    if (info.ok) return null;
    const text = t(`createPayrollModal.extra.why.${info.reason}`);
    const isOvertaken = isMadeAgain && info.reason === "laterPayroll";
    const advice = isOvertaken ? [t("blocked.laterThanKeptWhy")] : [];
    return { code: "NOT_ELIGIBLE", text: [text, ...advice].join(" ") };
  }
  const note = blockingNote({ ...openRunFlags(facts, paymentDate), isMadeAgain }, t);
  return note && notEligible(note);
}

function calculate(
  row: RunRow,
  facts: Facts,
  split: WeekSplit | null,
  basis: RunBasis,
): Partial<WorkedRow> {
  const { rates, today, t } = basis;
  const refusedBy = (body: ServerMessage & { code: string }) => ({
    refusal: { code: body.code, text: pickServerMessage(body, t.language) },
  });
  const ineligible = ineligibility(row, facts, basis);
  if (ineligible) return { refusal: ineligible };

  const entry = entryOf(row, facts, split, basis);
  // The row shows the name already.
  const nameless = { ...facts, firstName: "", lastName: "" };
  const guarded = rowRefusal(nameless, entry, today);
  if (guarded) return refusedBy(guarded.body);
  const payment = calculatePayment(facts, entry, rates);
  if (!payment.ok)
    return refusedBy(validationFailure({ ...payment, isValid: false }, nameless).body);
  return {
    payment,
    summary: calculatePayrollSummary(payment.payroll),
    request: {
      ...entry,
      ...payment.figures,
      employeeName: row.name,
      paidHours: paidHoursOf({ row, facts, basis }),
    },
  };
}

/** The row as if the buttons had added the late hours that were typed. */
function withTypedHours(row: RunRow, facts: Facts, basis: RunBasis): RunRow {
  const usual = usualOf(row, facts, basis.paymentDate);
  const typed = typedAnswers({ row, facts, basis, usual });
  return typed.length > 0 ? { ...row, advice: [...typed, ...(row.advice ?? [])] } : row;
}

export function workRow(entered: RunRow, basis: RunBasis): WorkedRow {
  const { factsById, paymentDate, t, plans } = basis;
  const facts = factsById.get(entered.id);
  const paid = withRolledUpHoliday(entered, facts);
  const row = facts ? withTypedHours(paid, facts, basis) : paid;
  const usual = facts ? usualOf(row, facts, paymentDate) : usualPay({}, row.periodsCovered);
  const plan = plans?.[row.id];
  const blank = {
    row,
    facts,
    basis,
    usual,
    split: null,
    owedHours: facts ? owedHours({ row, facts, basis }) : [],
    plannedHoliday: plan && facts ? planWithoutSickDays(plan, facts) : plan,
    payment: null,
    summary: null,
    request: null,
    refusal: null,
  };
  if (!facts)
    return { ...blank, refusal: { code: "EMPLOYEE_NOT_FOUND", text: t("refusals.employeeGone") } };
  try {
    const split = hoursByWeekOf(row, facts, paymentDate);
    return { ...blank, split, ...calculate(row, facts, split, basis) };
  } catch (error) {
    console.error(`[pay-run] the payment of employee ${row.id} can't be calculated:`, error);
    return {
      ...blank,
      refusal: { code: "CALCULATION_FAILED", text: t("refusals.calculationFailed") },
    };
  }
}

/** `workRow` with a cache, so that a keystroke recalculates one row only. */
export function rowCalculator(basis: RunBasis): (row: RunRow) => WorkedRow {
  const cache = new WeakMap<RunRow, WorkedRow>();
  return (row) => {
    const worked = cache.get(row) ?? workRow(row, basis);
    cache.set(row, worked);
    return worked;
  };
}
