/** Whose salary is paid because a file names them with it, as it names the people whose hours it has. */
import type { ImportedSalaries, ImportFrequency } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { habitsOf, paydaysOf } from "../payment/openPayday.ts";
import { type Facts, newRow } from "../payment/runRow.ts";
import type { RunState } from "../run/runState.ts";
import { type Candidate, isBulkSelectable, isTicked } from "../run/selection.ts";
import { isDueAtEarlierFrequency } from "./notPayable.ts";
import { dueWith } from "./notTicked.ts";

/** So many paydays show on which days salaries are paid. */
const RECENT = 3;

/** A starter has no paydays yet. Those of the others with a salary show whether theirs is paid on these. */
function isStarterPaidOn(
  paydays: ReadonlySet<Day>,
  candidates: readonly Candidate[],
  paymentDate: Day,
): (facts: Facts) => boolean {
  const salaried = candidates.flatMap(({ facts }) => (facts.salaryType === "hourly" ? [] : facts));
  const habits = habitsOf(salaried, paymentDate);
  return (facts) => {
    const usual = habits.get(normaliseFreq(facts.payrollType))?.slice(-RECENT);
    return !usual || paydaysOf(facts).length > 0 || usual.some((day) => paydays.has(day));
  };
}

type PreparedRun = Pick<RunState, "candidates" | "ticks" | "paymentDate"> & {
  calculator: Parameters<typeof dueWith>[2];
};

/**
 * Some offices pay salaries on another day than wages, and list everybody's hours. So `paid` has only people who are in the run
 * already, or due on its payday. `notTicked` are others with the file's pay frequency who could be ticked, or who had it until now.
 */
export function importedSalaries(
  { candidates, ticks, paymentDate, calculator }: PreparedRun,
  { people, colleagues, others: withoutPay = [] }: ImportedSalaries,
  freq: ImportFrequency,
): {
  paid: string[];
  notTicked: Candidate[];
  salaryOf: (id: string, newSalary?: number) => number;
} {
  const paidTogether = new Set(colleagues.length > 0 ? colleagues : people);
  const others = candidates.flatMap(({ id, facts }) => (paidTogether.has(id) ? facts : []));
  const run = { paymentDate, frequencies: [freq] };
  const isDue = dueWith(others, run, calculator);
  const isPaidThen =
    colleagues.length > 0
      ? isStarterPaidOn(new Set(others.flatMap(paydaysOf)), candidates, paymentDate)
      : () => true;
  const named = new Set(people);
  const listed = new Set([...people, ...withoutPay]);
  const paid: string[] = [];
  const notTicked: Candidate[] = [];
  for (const one of candidates) {
    if (!listed.has(one.id)) continue;
    const canTick = isBulkSelectable(one);
    const joins = named.has(one.id) && canTick && isDue(one) && isPaidThen(one.facts);
    if (joins || isTicked(one, ticks)) paid.push(one.id);
    else if (canTick && normaliseFreq(one.facts.payrollType) === freq) notTicked.push(one);
    else if (named.has(one.id) && isDueAtEarlierFrequency(one, run)) notTicked.push(one);
  }
  /** What the payment will open with. */
  function salaryOf(id: string, newSalary?: number): number {
    const facts = candidates.find((candidate) => candidate.id === id)?.facts;
    const fixedSalary = newSalary ?? facts?.fixedSalary;
    return (
      (facts && newRow({ ...facts, fixedSalary }, paymentDate, ticks.get(id) === "extra").salary) ??
      0
    );
  }
  return { paid, notTicked, salaryOf };
}
