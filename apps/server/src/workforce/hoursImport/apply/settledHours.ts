/** Which hours from the phone a new payment settles. Written down with the payment, because its figures don't tell. */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { Payroll, SettledAdvice, SettledHours } from "@quorvex/contracts/payroll";
import { addDays } from "@quorvex/rules/calendar/days";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { typedPeriodStart } from "@quorvex/rules/hours/typedPeriod";
import { groupBy } from "../../../platform/groupBy.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import { findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import { enteredCenti, entryTime, WAITING_FROM_PHONE } from "../phoneEntries.ts";
import { unpaidEntries } from "../reads/unpaidEntries.ts";

export interface PaymentToStore {
  payroll: Pick<Payroll, "payment" | "salaryType" | "workingHours"> & { employee: AnyId };
  /** The import that its hours come from. */
  timesheetImportId?: unknown;
  /** What the clerk has settled. Older desktops don't say, and then the figures have to tell. */
  advice?: readonly SettledAdvice[] | null | undefined;
}

interface WaitingEntry {
  importId: AnyId;
  centi: number;
  enteredAt: Date;
  period: DayRange;
  /** Entered after the run had read the import's hours. */
  isLate: boolean;
  /** A correction of hours that were paid. */
  isLeftOut: boolean;
  /** For the next payday, as the employer pays in arrears. */
  isForNext?: boolean;
}

async function waitingEntries(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
): Promise<Map<string, WaitingEntry[]>> {
  const waiting = await pick(TimesheetImports, ["period", "entriesReadAt"]).find({
    companyId,
    ...WAITING_FROM_PHONE,
  });
  if (waiting.length === 0) return new Map();
  const importOf = new Map(waiting.map((imp) => [String(imp._id), imp]));
  const stored = await pick(TimesheetImportEmployees, [
    "importId",
    "employeeId",
    "entries",
    "enteredAt",
  ]).find({
    importId: { $in: waiting.map(({ _id }) => _id) },
    employeeId: { $in: employeeIds },
  });
  const periodOf = ({ importId }: { importId: AnyId }) => {
    const { start, end } = importOf.get(String(importId))?.period ?? {};
    return start && end ? { start, end } : undefined;
  };
  const open = await unpaidEntries(companyId, stored, { periodOf });
  const entries = open.flatMap((entry) => {
    const period = periodOf(entry);
    if (!period) return [];
    const { importId, employeeId, isLeftOut } = entry;
    const { entriesReadAt } = importOf.get(String(importId)) ?? {};
    const enteredAt = entryTime(entry);
    const isLate = Boolean(entriesReadAt && enteredAt > entriesReadAt);
    const centi = enteredCenti(entry);
    return [{ importId, employeeId, centi, enteredAt, period, isLate, isLeftOut }];
  });
  return groupBy(entries, ({ employeeId }) => String(employeeId));
}

/** Long enough for a payday that was left out. */
const RECENT_DAYS = 100;

/** Whose recent hours from the phone or a file were all for a period before that of the payday. */
async function paidInArrears(
  companyId: AnyId,
  payments: readonly PaymentToStore[],
): Promise<Set<string>> {
  const payday = payments[0]?.payroll.payment.paymentDate;
  if (!payday) return new Set();
  const recent = await findPayrollsWithBatch({
    companyId,
    employeeIds: payments.map(({ payroll }) => payroll.employee),
    select: [
      "payment.typedPay",
      "payment.supplementary",
      "payment.hoursPeriod",
      "payment.settledHours",
    ],
    filter: { "payment.paymentDate": { $gte: addDays(payday, -RECENT_DAYS), $lt: payday } },
  });
  const shown = recent.flatMap(({ payroll: { employee, payment } }) => {
    const { supplementary, hoursPeriod, period } = payment;
    const start = hoursPeriod?.start ?? typedPeriodStart(payment);
    if (!start || !period || supplementary) return [];
    // A file can have the calendar month.
    const isInArrears = start < period.start && !areSameWeeks(hoursPeriod, period);
    return { id: String(employee), isInArrears };
  });
  const others = new Set(shown.flatMap(({ id, isInArrears }) => (isInArrears ? [] : id)));
  return new Set(shown.flatMap(({ id }) => (others.has(id) ? [] : id)));
}

const sumOf = (entries: readonly WaitingEntry[]) =>
  entries.reduce((sum, { centi }) => sum + centi, 0);

/** The entries that an hourly payment without imported hours settles. `entries` are sorted by period. */
function settledByTyping(
  { payroll: { payment, workingHours = 0 }, advice }: PaymentToStore,
  entries: readonly WaitingEntry[],
): readonly WaitingEntry[] {
  const late = (advice ?? []).reduce((sum, one) => sum + (one.workingHours ?? 0), 0);
  const centi = Math.round(((payment.hoursBeforeReduce ?? workingHours) - late) * 100);
  const due = entries.filter(({ isForNext }) => !isForNext);
  // The next payday's hours can be 0, which changes no sum, and they wait all the same.
  if (centi === sumOf(due)) return due;
  if (centi === sumOf(entries)) return entries;
  const same = entries.find((entry) => entry.centi === centi);
  if (same) return [same];
  // The clerk saw the hours and typed others. While an earlier period's wait, the current period's are for the next payday.
  const isTyped = payment.typedPay?.workingHours !== undefined && late === 0;
  // The review has named those of earlier periods, also beside the usual hours. Once is enough.
  return entries.filter(
    ({ period, isForNext }, index) =>
      (isTyped && index === 0 && !isForNext) || payment.paymentDate > period.end,
  );
}

/** The hours that a payment is filled from, and those that its clerk saw and replaced with others. */
function paidBy(
  toStore: PaymentToStore,
  entries: readonly WaitingEntry[],
): readonly WaitingEntry[] {
  const { payroll, timesheetImportId, advice } = toStore;
  const { paymentDate, hourLines, hoursPeriod, coveredRange, period } = payroll.payment;
  // The salary covers the hours.
  if (payroll.salaryType !== "hourly") return entries.filter((one) => paymentDate > one.period.end);
  if (!hourLines?.length) return settledByTyping(toStore, entries);
  const days = hoursPeriod ?? coveredRange ?? period;
  const late = entries.filter((one) => days && one.period.end < days.start);
  // Beside imported hours, the clerk can have typed the late ones as overtime.
  const { overtimeHours = Number.NaN } = payroll.payment;
  const isLatePaid = !advice && Math.round(overtimeHours * 100) === sumOf(late);
  const own = entries.find((entry) => String(entry.importId) === String(timesheetImportId));
  if (own) {
    // The clerk has added the hours of earlier periods, as the review advises.
    const upToOwn = entries.filter(({ period: { start } }) => start <= own.period.start);
    const isAll = !advice && Math.round((payroll.workingHours ?? 0) * 100) === sumOf(upToOwn);
    return (isAll || isLatePaid ? upToOwn : [own]).filter(({ isLate }) => !isLate);
  }
  return entries.filter(
    (entry) => areSameWeeks(days, entry.period) || (isLatePaid && late.includes(entry)),
  );
}

function settledBy(
  payment: PaymentToStore,
  waiting: readonly WaitingEntry[],
): readonly WaitingEntry[] {
  const { workingHours } = payment.payroll;
  const { paymentDate, supplementary, palType, hourLines, hoursPeriod } = payment.payroll.payment;
  if (supplementary) return [];
  const { advice } = payment;
  // A correction is named until somebody has answered. Beside hours that are typed, once is enough.
  const isNamedAgain = advice && Boolean(hourLines?.length);
  function isAnswered({ period, centi, isLeftOut }: WaitingEntry): boolean {
    if (isLeftOut && !isNamedAgain) return true;
    const about = aboutLateHours(period.start, centi / 100);
    const answer = advice?.find((one) => one.about === about);
    // "No change needed" leaves hours that are newer than the payment's own to the next payday.
    const isNewer = hourLines?.length && hoursPeriod && period.start > hoursPeriod.end;
    return answer !== undefined && !(isNewer && !answer.workingHours);
  }
  const entries = waiting
    .filter((entry) => paymentDate >= entry.period.start)
    .toSorted((a, b) => (a.period.start < b.period.start ? -1 : 1));
  const unpaid = entries.filter((entry) => !entry.isLeftOut && !isAnswered(entry));
  // A leaver's bonus or leave pay comes on top, and leaves late hours to a later payment.
  const paysHours = !palType || Boolean(hourLines?.length) || Boolean(workingHours);
  return [...entries.filter(isAnswered), ...(paysHours ? paidBy(payment, unpaid) : [])];
}

/** For each payment of a run, in the same order. */
export async function settledHoursOf(
  companyId: AnyId,
  payments: readonly PaymentToStore[],
): Promise<SettledHours[][]> {
  const entriesOf = await waitingEntries(
    companyId,
    payments.map(({ payroll }) => payroll.employee),
  );
  // Imported hours tell by themselves which period they are for.
  const typed = payments.filter(
    ({ payroll: { employee, payment } }) =>
      entriesOf.has(String(employee)) && !payment.hourLines?.length,
  );
  const inArrears = await paidInArrears(companyId, typed);
  return payments.map((payment) => {
    const { employee, payment: paid } = payment.payroll;
    const id = String(employee);
    const entries = (entriesOf.get(id) ?? []).map((entry) => {
      return { ...entry, isForNext: inArrears.has(id) && paid.paymentDate <= entry.period.end };
    });
    return settledBy(payment, entries).map(({ period, enteredAt, centi }) => ({
      periodStart: period.start,
      enteredAt,
      hours: centi / 100,
    }));
  });
}
