/** Payments of the pay-run wizard, worked out without a screen. */
import type { AbsenceEarnings } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { sicknessOn } from "@quorvex/rules/statutory/endedSickness";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { withAdvice } from "../src/features/payRunWizard/payment/advice.ts";
import {
  changedRow,
  type Facts,
  newRow,
  type RunRow,
} from "../src/features/payRunWizard/payment/runRow.ts";
import { type WorkedRow, workRow } from "../src/features/payRunWizard/payment/workRow.ts";
import { type T, texts } from "../src/features/payRunWizard/texts.ts";
import { warningsOf } from "../src/features/payRunWizard/warnings/warnings.ts";

const AWE = { num: 69_231, den: 1, eligible: true } as unknown as AbsenceEarnings;

/** Off sick on these days; without a last day, the person isn't back yet. */
export function sickOn(start: Day, end: Day | null) {
  const absences = [{ start, end, awe: AWE }];
  return { statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences } };
}

/** A statutory leave from this day. */
export function leaveFrom(startDate: Day, totalWeeks: number) {
  return { status: true, startDate, totalWeeks, relevantDate: startDate, awe: AWE };
}

/** As the API sends it. */
export function asSent(facts: PayrollCreateRow | Facts): Facts {
  return JSON.parse(JSON.stringify(facts)) as Facts;
}

/** The payment that the wizard makes on this payday, with what was typed. */
export function workedPayment(
  facts: PayrollCreateRow | Facts,
  paymentDate: Day,
  typed: Partial<RunRow> = {},
): WorkedRow {
  const statutorySickPay = sicknessOn(paymentDate, facts, facts.recentPayrolls);
  const sent = asSent({ ...facts, statutorySickPay });
  const factsById = new Map([[sent._id, sent]]);
  const basis = { factsById, paymentDate, rates: config, today: paymentDate, t: texts.en };
  return workRow({ ...newRow(sent, paymentDate), ...typed }, basis);
}

/** The payment after the first button beside each of its warnings. `isRight` presses "No change needed" instead. */
export function settled(worked: WorkedRow, isRight = false): WorkedRow {
  const { facts, basis } = worked;
  let { row } = worked;
  for (const { advice } of warningsOf(worked, "review", basis.t)) {
    if (!advice || !facts) continue;
    const change = isRight ? undefined : advice.changes[0];
    row = changedRow(row, withAdvice(row, facts, { about: advice.about, ...change }));
  }
  return workRow(row, basis);
}

/** Adds the payment that the wizard makes on this payday. */
export function afterPayday(
  facts: PayrollCreateRow,
  payday: Day,
  typed: Partial<RunRow> = {},
): PayrollCreateRow {
  const { payment } = workedPayment(facts, payday, typed);
  const paid = payment ? [recentPayrollOf(payment)] : [];
  return { ...facts, recentPayrolls: [...facts.recentPayrolls, ...paid] };
}

/** What the review warns of in a payment. */
export function warningTexts(payment: WorkedRow, t: T = texts.en): string[] {
  return warningsOf(payment, "review", t).map(({ text }) => text);
}
