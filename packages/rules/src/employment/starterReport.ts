/** Which payrolls of a pay run tell HMRC that somebody has started: the first payment does, and never another. */
import type { Employee, RecordId, StoredDate } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollStarter } from "@quorvex/contracts/payroll";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { toYmd } from "../calendar/days.ts";
import { toPenny } from "../money/pounds.ts";
import { idText } from "../rti/fieldText.ts";
import { starterFpsValues } from "./newStarter.ts";

export interface StarterPayroll {
  _id: RecordId;
  employee: RecordId;
  createdAt?: StoredDate | null;
  payment: { paymentDate: StoredDate };
  /** The starter values as they were when the payroll was made. */
  starter?: PayrollStarter | null;
}

export type StarterEmployee = Parameters<typeof starterFpsValues>[0] &
  Pick<Employee, "firstName" | "lastName"> & { _id: RecordId };

/** A payroll with the state of its run; a run without one is a draft. */
export interface StarterHistoryRow {
  payroll: StarterPayroll;
  batch: { submissionStatus?: SubmissionStatus | null };
}

export interface StarterDecisions {
  /** The ids of the payrolls whose FPS carries the Starter group. */
  emit: Set<string>;
  /** People, as "Ada Low (2026-10-28)", whose starter values have changed since the payroll was made. */
  changed: string[];
  /** People with an earlier payroll, of the day named, that has to reach HMRC first. */
  earlierUnsent: string[];
  /** People with another payroll, of the day named, that awaits HMRC's answer. */
  inFlight: string[];
}

function isReported({ starterType }: StarterEmployee): boolean {
  return starterType?.isSended === true;
}

/** The payrolls that may have a start to report. With none, no history has to be read. */
export function startingPayrolls<T extends StarterPayroll>(
  payrolls: readonly T[],
  employees: readonly StarterEmployee[],
): T[] {
  const starting = employees.filter(
    (employee) => !isReported(employee) && starterFpsValues(employee) !== null,
  );
  const startingIds = new Set(starting.map(({ _id }) => idText(_id)));
  return payrolls.filter(
    (payroll) => payroll.starter?.startDate || startingIds.has(idText(payroll.employee)),
  );
}

/** Serialises the starter values that the FPS would report, for comparison. */
function reportedValues(starter: PayrollStarter | null | undefined): string | null {
  if (!starter?.startDate) return null;
  const { startDec, studentLoan, postgradLoan, occPension, seconded } = starter;
  const pension = toPenny(occPension?.amount);
  return JSON.stringify([
    toYmd(starter.startDate),
    startDec ?? null,
    studentLoan === "yes",
    postgradLoan === "yes",
    Math.max(0, pension),
    occPension?.bereaved === true,
    seconded?.stay ?? null,
    seconded?.eea === true,
  ]);
}

function payDayOf({ payment }: StarterPayroll): Day {
  return toYmd(payment.paymentDate) ?? "";
}

function madeAt({ createdAt }: StarterPayroll): number {
  return new Date(createdAt ?? 0).getTime();
}

function isEarlier(a: StarterPayroll, b: StarterPayroll): boolean {
  if (payDayOf(a) !== payDayOf(b)) return payDayOf(a) < payDayOf(b);
  return madeAt(a) === madeAt(b) ? idText(a._id) < idText(b._id) : madeAt(a) < madeAt(b);
}

function byEmployee<T>(
  items: readonly T[],
  payrollOf: (item: T) => StarterPayroll,
): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const item of items) {
    const id = idText(payrollOf(item).employee);
    const group = groups.get(id);
    if (group) group.push(item);
    else groups.set(id, [item]);
  }
  return groups;
}

type Verdict =
  | { list: "earlierUnsent" | "inFlight" | "changed"; day: Day }
  /** Reported already, or by another payroll of this run. */
  | "silent"
  | "emit";

function verdictOn(
  payroll: StarterPayroll,
  employee: StarterEmployee,
  sameRun: readonly StarterPayroll[],
  elsewhere: readonly StarterHistoryRow[],
): Verdict {
  if (elsewhere.some(({ batch }) => batch.submissionStatus === "accepted")) return "silent";
  const sent = elsewhere.find(
    ({ batch }) => batch.submissionStatus === "submitting" || batch.submissionStatus === "pending",
  );
  // HMRC may still reject that submission, in which case the start hasn't been reported.
  if (sent) return { list: "inFlight", day: payDayOf(sent.payroll) };
  const earlier = elsewhere.find((other) => isEarlier(other.payroll, payroll));
  if (earlier) return { list: "earlierUnsent", day: payDayOf(earlier.payroll) };
  if (sameRun.some((other) => isEarlier(other, payroll))) return "silent";
  // The payroll's tax code came from the starter values at the time, so a change means it must be recreated.
  const now = reportedValues(starterFpsValues(employee));
  const isSame = now !== null && now === reportedValues(payroll.starter);
  return isSame ? "emit" : { list: "changed", day: payDayOf(payroll) };
}

/**
 * `history` holds every payroll of these people whose run occupies its period or was rejected, in any tax year;
 * the payrolls asked about may be among them.
 */
export function decideStarters(
  payrolls: readonly StarterPayroll[],
  employees: readonly StarterEmployee[],
  history: readonly StarterHistoryRow[],
): StarterDecisions {
  const decisions: StarterDecisions = {
    emit: new Set(),
    changed: [],
    earlierUnsent: [],
    inFlight: [],
  };
  const employeeOf = new Map(employees.map((employee) => [idText(employee._id), employee]));
  const ownIds = new Set(payrolls.map(({ _id }) => idText(_id)));
  const sameRun = byEmployee(payrolls, (payroll) => payroll);
  const elsewhere = byEmployee(
    history.filter(({ payroll }) => !ownIds.has(idText(payroll._id))),
    ({ payroll }) => payroll,
  );
  for (const payroll of startingPayrolls(payrolls, employees)) {
    const id = idText(payroll.employee);
    const employee = employeeOf.get(id);
    if (!employee || isReported(employee)) continue;
    const verdict = verdictOn(payroll, employee, sameRun.get(id) ?? [], elsewhere.get(id) ?? []);
    if (verdict === "emit") decisions.emit.add(idText(payroll._id));
    if (typeof verdict === "string") continue;
    const name = `${employee.firstName} ${employee.lastName}`.trim();
    decisions[verdict.list].push(`${name} (${verdict.day})`);
  }
  return decisions;
}
