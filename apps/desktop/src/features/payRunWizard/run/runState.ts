/**
 * One pay run in the wizard, and everything that can happen to it. Each transition takes the state and returns the
 * next one, without React and without a clock. The screens, the tests and the simulated bureau all use them.
 */
import type { HoursWait } from "@quorvex/contracts/company";
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { SettledAdvice } from "@quorvex/contracts/payroll";
import type { Day, DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { isLeftOut } from "@quorvex/rules/hoursImport/totals/buildApply";
import { usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import { type PayChange, withAdvice } from "../payment/advice.ts";
import { followCoverage } from "../payment/coverage.ts";
import { followLeaving, followRecord, withRecordType } from "../payment/followRecord.ts";
import {
  adviceBeside,
  changedRow,
  type Facts,
  newRow,
  type RowChange,
  type RunRow,
  withImported,
} from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { factsOfKept, type KeptRun, rowOfKept, rowsOfKept, selectionOfKept } from "./madeAgain.ts";
import {
  admitImport,
  type Candidate,
  candidateOf,
  hasOldRate,
  type ImportSource,
  isTicked,
  rowSelectable,
  type RunImport,
  type Ticks,
  toggleSelectAll,
  withImport,
} from "./selection.ts";
import { importedRowsOf, isAnotherList, standingImports, withExtrasOf } from "./severalImports.ts";

export const STEPS = ["employees", "details", "review"] as const;
export type Step = (typeof STEPS)[number];

interface EnteredRun {
  paymentDate: Day;
  step: Step;
  ticks: Ticks;
  imports: readonly RunImport[];
  rows: readonly RunRow[];
  /** True while going back to step 1 would lose what was typed. */
  hasEdits: boolean;
  /** Null until the user chooses. */
  finalChoice: FinalChoice | null;
  /** What the clerk has said of the hours that the payday pays. */
  hoursWait?: HoursWait | undefined;
}

/** A typed pay run whose session ended by itself. */
export interface InterruptedRun extends EnteredRun {
  /** The records that the rows were worked out on. They may have changed since. */
  factsById: ReadonlyMap<string, Facts>;
}

export interface RunState extends EnteredRun {
  /** The company's employees, and whether they can be paid on the payday. */
  candidates: readonly Candidate[];
  /** The payment that is open on step 2. */
  activeId: string | null;
  /** True while the wizard asks whether to go back to step 1 and lose what was typed. */
  asksToGoBack: boolean;
  /** The discarded run that this one replaces. */
  again?: KeptRun | undefined;
}

function candidatesOn(employees: readonly Facts[], paymentDate: Day, again?: KeptRun) {
  const kept = new Set(again?.payments.map(({ employeeId }) => employeeId));
  return employees.map((facts) => {
    const isKept = kept.has(facts._id);
    return candidateOf(isKept ? factsOfKept(facts, paymentDate) : facts, paymentDate, isKept);
  });
}

const onlyIdOf = (rows: readonly RunRow[]) => (rows.length === 1 ? (rows[0]?.id ?? null) : null);

export function factsOf({ candidates }: Pick<RunState, "candidates">): ReadonlyMap<string, Facts> {
  return new Map(candidates.map(({ id, facts }) => [id, facts]));
}

export function chosenOf({
  candidates,
  ticks,
}: Pick<RunState, "candidates" | "ticks">): Candidate[] {
  return candidates.filter((candidate) => isTicked(candidate, ticks));
}

/** A new run. One employee can be ticked from the start. */
export function opened(
  employees: readonly Facts[],
  paymentDate: Day,
  employeeId?: string,
): RunState {
  return {
    paymentDate,
    step: "employees",
    candidates: candidatesOn(employees, paymentDate),
    ticks: new Map(employeeId ? [[employeeId, "normal"]] : []),
    imports: [],
    rows: [],
    hasEdits: false,
    finalChoice: null,
    activeId: null,
    asksToGoBack: false,
  };
}

/** A discarded run, with what was entered in it, on today's records. */
export function madeAgain(again: KeptRun, employees: readonly Facts[]): RunState {
  const candidates = candidatesOn(employees, again.payDate, again);
  const rows = rowsOfKept(again, [...factsOf({ candidates }).values()]);
  return {
    ...opened(employees, again.payDate),
    candidates,
    ...selectionOfKept(again),
    step: rows.length > 0 ? "details" : "employees",
    rows,
    finalChoice: again.finalSubmissionChoice ?? null,
    activeId: onlyIdOf(rows),
    again,
  };
}

export function interruptedRunOf(state: RunState): InterruptedRun {
  const { paymentDate, step, ticks, imports, rows, hasEdits, finalChoice, hoursWait } = state;
  const entered = { paymentDate, step, ticks, imports, rows, hasEdits, finalChoice, hoursWait };
  return { ...entered, factsById: factsOf(state) };
}

export function reopened(
  { factsById, ...entered }: InterruptedRun,
  employees: readonly Facts[],
  again?: KeptRun,
): RunState {
  const before = opened([...factsById.values()], entered.paymentDate);
  const activeId = onlyIdOf(entered.rows);
  return recordsChanged({ ...before, ...entered, activeId, again }, employees);
}

function followed(state: RunState, candidates: readonly Candidate[], paymentDate: Day): RunState {
  const [before, now] = [factsOf(state), factsOf({ candidates })];
  const rows = state.rows.map((row) => {
    const facts = now.get(row.id);
    const recordBefore = { facts: before.get(row.id), paymentDate: state.paymentDate };
    const recordNow = { facts, paymentDate };
    const withPay = followRecord(row, recordBefore, recordNow);
    return followCoverage(followLeaving(withPay, recordBefore, recordNow), facts, paymentDate);
  });
  return { ...state, candidates, paymentDate, rows };
}

/** The employees' records were read again. */
export function recordsChanged(state: RunState, employees: readonly Facts[]): RunState {
  const { paymentDate, again } = state;
  return followed(state, candidatesOn(employees, paymentDate, again), paymentDate);
}

export function paydayMoved(state: RunState, paymentDate: Day): RunState {
  const employees = state.candidates.map(({ facts }) => facts);
  return followed(state, candidatesOn(employees, paymentDate, state.again), paymentDate);
}

export function ticked(state: RunState, id: string, tick: "normal" | "extra" | null): RunState {
  const ticks = new Map(state.ticks);
  if (tick) ticks.set(id, tick);
  else ticks.delete(id);
  return { ...state, ticks };
}

/** "Select all" for the listed employees, or "Deselect all" if they were all ticked. */
export function allToggled(state: RunState, listed: readonly Candidate[]): RunState {
  return { ...state, ticks: toggleSelectAll(state.candidates, listed, state.ticks).ticks };
}

/**
 * True if leaving the run would lose choices that were made since its `start`: ticked people, hours, or whether the
 * submission is the final one. A moved payday alone is no loss: it may only have served to look at another month.
 */
export function hasChoices(state: RunState, start: RunState): boolean {
  const choicesOf = (run: RunState) => [
    chosenOf(run).map(({ id }) => [id, run.ticks.get(id)]),
    run.imports.map(({ importId }) => importId),
    run.finalChoice,
  ];
  return (
    JSON.stringify(choicesOf(state)) !==
    JSON.stringify(choicesOf({ ...start, candidates: state.candidates }))
  );
}

/** By employee id, in pounds a year: what a file has in place of the record's salary, if the clerk wants that paid. */
export function newSalariesOf({ imports }: Pick<RunState, "imports">): ReadonlyMap<string, number> {
  const found = standingImports(imports).flatMap(({ newSalaries = [] }) => newSalaries);
  return new Map(found.map(({ employeeId, salary }) => [employeeId, salary]));
}

/** Makes the payments of people who join the run, with what a discarded run or an import has for them. */
function rowMaker(state: RunState) {
  const { again, paymentDate } = state;
  const kept = new Map(again?.payments.map((payment) => [payment.employeeId, payment]));
  const imported = importedRowsOf(state);
  const newSalaries = newSalariesOf(state);
  return ({ id, facts }: Candidate, isExtra: boolean): RunRow => {
    const earlier = kept.get(id);
    const row =
      earlier && Boolean(earlier.payment.supplementary) === isExtra
        ? rowOfKept(earlier, facts, paymentDate)
        : newRow(facts, paymentDate, isExtra);
    const fixedSalary = newSalaries.get(id);
    if (fixedSalary !== undefined && !isExtra) {
      row.salary = usualPayOn({ ...facts, fixedSalary }, paymentDate, row.periodsCovered).salary;
      row.advice = adviceBeside(row, ["salary"]);
    }
    const pay = imported.get(id);
    const withPay = withImported(row, pay);
    const isOld = pay && withPay !== row && hasOldRate(pay, facts);
    return row.recordChanged || isOld ? { ...withPay, recordChanged: true } : withPay;
  };
}

/**
 * Goes on from step 1 with a payment for everybody who is ticked. Amounts that were typed on step 2 before are dropped.
 * Ticks that the payday doesn't allow are forgotten: from here on, a tick means a row.
 */
export function rowsPrepared(state: RunState): RunState {
  const earlier = new Map(state.rows.map((row) => [row.id, row]));
  const chosen = chosenOf(state);
  const rowOf = rowMaker(state);
  const rows = chosen.map((candidate) => {
    const row = rowOf(candidate, state.ticks.get(candidate.id) === "extra");
    const { visibleFields = [], irregularDates, lateReason } = earlier.get(row.id) ?? {};
    const shown = [...new Set([...visibleFields, ...row.visibleFields])];
    return { ...row, irregularDates, lateReason, visibleFields: shown };
  });
  return {
    ...state,
    step: rows.length > 0 ? "details" : "employees",
    ticks: new Map(chosen.map(({ id }) => [id, state.ticks.get(id) ?? "normal"])),
    rows,
    hasEdits: false,
    activeId: onlyIdOf(rows),
  };
}

/** Changes of how a payment is shown or reported, not of what it pays. */
const NO_ENTRY: readonly string[] = [
  "visibleFields",
  "hoursWarnDismissed",
  "lateReason",
] satisfies (keyof RunRow)[];

function entersPay(row: RunRow, changes: Partial<RunRow>): boolean {
  const keys = Object.keys(changes) as (keyof RunRow)[];
  return keys.some((key) => !NO_ENTRY.includes(key) && (changes[key] ?? 0) !== (row[key] ?? 0));
}

export function typed(state: RunState, id: string, change: RowChange): RunState {
  const rows = state.rows.map((row) => {
    if (row.id !== id) return row;
    const changes = typeof change === "function" ? change(row) : change;
    const isTyped = row.isTyped || entersPay(row, changes);
    return { ...changedRow(row, changes), ...(isTyped && { isTyped }) };
  });
  return { ...state, rows, hasEdits: true };
}

/** A button beside a warning. */
export function adviceSettled(
  state: RunState,
  id: string,
  settled: SettledAdvice & PayChange,
): RunState {
  const facts = factsOf(state).get(id);
  return facts ? typed(state, id, (row) => withAdvice(row, facts, settled)) : state;
}

/** Takes back the answer that nothing has to be changed. */
export function adviceReopened(state: RunState, id: string, about: string): RunState {
  return typed(state, id, ({ advice }) => ({
    advice: advice?.filter((one) => one.about !== about),
  }));
}

/** Whoever was already paid in this period gets an extra payment. */
export function added(state: RunState, candidate: Candidate): RunState {
  const tick = rowSelectable(candidate) ? "normal" : "extra";
  const rows = [...state.rows, rowMaker(state)(candidate, tick === "extra")];
  return { ...ticked(state, candidate.id, tick), rows, activeId: candidate.id };
}

export function addedWithoutPay(state: RunState, candidate: Candidate): RunState {
  return typed(added(state, candidate), candidate.id, { salary: 0, workingHours: 0 });
}

export function removed(state: RunState, id: string): RunState {
  const rows = state.rows.filter((row) => row.id !== id);
  const next = { ...ticked(state, id, null), rows };
  return rows.length > 0 ? next : { ...next, step: "employees", hasEdits: false };
}

/** Opens a payment on step 2, or closes the one that is open. */
export function paymentOpened(state: RunState, activeId: string | null): RunState {
  return { ...state, activeId };
}

/** On step 1, the hours that were taken from the phone before can be for other days: it offers the right ones. */
export function hoursDaysChosen(state: RunState, freq: PayFrequency, days: DayRange): RunState {
  const { step, imports: taken } = state;
  const facts = factsOf(state);
  const isOfThese = ({ isFromPhone, rows }: RunImport) =>
    isFromPhone &&
    [...rows.keys()].some((id) => normaliseFreq(facts.get(id)?.payrollType) === freq);
  const imports = step === "employees" ? taken.filter((one) => !isOfThese(one)) : taken;
  const wait = daysBetween(days.start, state.paymentDate);
  return { ...state, imports, hoursWait: { ...state.hoursWait, [freq]: wait } };
}

export function finalChosen(state: RunState, finalChoice: FinalChoice): RunState {
  return { ...state, finalChoice };
}

export function lateReasonChosen(state: RunState, lateReason: string): RunState {
  return { ...state, rows: state.rows.map((row) => ({ ...row, lateReason })) };
}

/** Who can take the imported hours. After step 1, only people who are in the run. */
export function admitted(
  state: RunState,
  imported: readonly ImportedPayRow[],
  { period }: Pick<ImportSource, "period">,
) {
  const { step, rows } = state;
  const wanted =
    step === "employees"
      ? imported
      : imported.filter(({ employeeId }) => rows.some(({ id }) => id === employeeId));
  return admitImport(state, wanted, period);
}

/** Hours from a file or from the phone. On step 1 they also tick their employees. */
export function hoursTaken(
  state: RunState,
  imported: readonly ImportedPayRow[],
  source: ImportSource,
): RunState {
  const { rows: taken, tickable, notSelectable } = admitted(state, imported, source);
  const skipped = [...source.skipped, ...notSelectable];
  // Somebody ticked for an extra payment can have a salary in the file.
  const salaried = state.candidates.filter(
    (one) => source.salaries?.includes(one.id) && !isTicked(one, state.ticks),
  );
  const joining = [...tickable, ...salaried.map(({ id }) => id)];
  const ticks = new Map([...state.ticks, ...joining.map((id) => [id, "normal"] as const)]);
  const latest = { ...source, rows: taken, skipped };
  const isAdded = isAnotherList(withImport(state.imports, latest));
  const imports = withImport(state.imports, { ...latest, isAdded });
  const next = { ...state, imports, ticks };
  if (state.step === "employees") return next;
  const factsById = factsOf(state);
  const rows = state.rows.map((row) => {
    const [pay, facts] = [taken.get(row.id), factsById.get(row.id)];
    if (!pay || !facts) return row;
    return withImported(withRecordType(row, facts, state.paymentDate), withExtrasOf(row, pay));
  });
  return { ...next, rows, hasEdits: true };
}

/** Whom a file gives nothing, although they could be paid: what it says of them doesn't tell that they get no pay. */
export function leftToTick(
  { candidates, ticks }: RunState,
  { skipped, salaries = [] }: Pick<ImportSource, "skipped" | "salaries">,
): ImportSource["skipped"] {
  const left = new Set(skipped.map(({ employeeId }) => employeeId));
  for (const issue of skipped) if (!isLeftOut(issue)) left.delete(issue.employeeId);
  for (const id of salaries) left.delete(id);
  return candidates
    .filter((one) => left.has(one.id) && rowSelectable(one) && !isTicked(one, ticks))
    .map(({ id, name }) => ({ employeeId: id, name, code: "NOT_TICKED", params: {} }));
}

export function hoursDropped(state: RunState, importId: string): RunState {
  return { ...state, imports: state.imports.filter((one) => one.importId !== importId) };
}

/** Whether a file is paid on top of the earlier ones, or replaces what they have for the same people. */
export function hoursAdded(state: RunState, importId: string, isAdded: boolean): RunState {
  const imports = state.imports.map((one) =>
    one.importId === importId ? { ...one, isAdded } : one,
  );
  return { ...state, imports };
}

/** Going on from step 1 prepares the rows anew, so going back there asks first if something was typed. */
export function steppedTo(state: RunState, step: Step): RunState {
  return step === "employees" && state.hasEdits
    ? { ...state, asksToGoBack: true }
    : { ...state, step };
}

export function wentBack(state: RunState, isWanted: boolean): RunState {
  const stayed = { ...state, asksToGoBack: false };
  return isWanted ? { ...stayed, hasEdits: false, step: "employees" } : stayed;
}

/** On to the review, or to the payment whose hours by week don't add up. */
export function detailsLeft(state: RunState, worked: readonly WorkedRow[]): RunState {
  const unbalanced = worked.find(({ split }) => split?.mismatch);
  return unbalanced ? { ...state, activeId: unbalanced.row.id } : { ...state, step: "review" };
}
