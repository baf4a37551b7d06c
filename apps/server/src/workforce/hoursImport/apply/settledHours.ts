/** Which hours from the phone a new payment settles. Written down with the payment, because its figures don't tell. */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { Payroll, SettledHours } from "@quorvex/contracts/payroll";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { groupBy } from "../../../platform/groupBy.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import { enteredCenti, entryTime, WAITING_FROM_PHONE } from "../phoneEntries.ts";

export interface PaymentToStore {
  payroll: Pick<Payroll, "payment" | "salaryType" | "workingHours"> & { employee: AnyId };
  /** The import that its hours come from. */
  timesheetImportId?: unknown;
}

interface WaitingEntry {
  importId: AnyId;
  centi: number;
  enteredAt: Date;
  period: DayRange;
  /** Entered after the run had read the import's hours. */
  isLate: boolean;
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
  const entries = stored.flatMap((entry) => {
    const { period, entriesReadAt } = importOf.get(String(entry.importId)) ?? {};
    const { start, end } = period ?? {};
    if (!start || !end) return [];
    const { importId, employeeId } = entry;
    const enteredAt = entryTime(entry);
    const isLate = Boolean(entriesReadAt && enteredAt > entriesReadAt);
    const centi = enteredCenti(entry);
    return [{ importId, employeeId, centi, enteredAt, period: { start, end }, isLate }];
  });
  return groupBy(entries, ({ employeeId }) => String(employeeId));
}

/** The entries that an hourly payment without imported hours settles. `entries` are sorted by period. */
function settledByTyping(
  { payment, workingHours = 0 }: PaymentToStore["payroll"],
  entries: readonly WaitingEntry[],
): readonly WaitingEntry[] {
  const centi = Math.round((payment.hoursBeforeReduce ?? workingHours) * 100);
  if (centi === entries.reduce((sum, entry) => sum + entry.centi, 0)) return entries;
  const same = entries.find((entry) => entry.centi === centi);
  if (same) return [same];
  // The clerk saw the hours and typed others. While an earlier period's wait, the current period's are for the next payday.
  const isTyped = payment.typedPay?.workingHours !== undefined;
  // The review has named those of earlier periods, also beside the usual hours. Once is enough.
  return entries.filter(
    ({ period }, index) => (isTyped && index === 0) || payment.paymentDate > period.end,
  );
}

/** A payment settles the hours that it is filled from, and those that its clerk saw and replaced with others. */
function settledBy(
  { payroll, timesheetImportId }: PaymentToStore,
  waiting: readonly WaitingEntry[],
): readonly WaitingEntry[] {
  const { paymentDate, supplementary, palType, hourLines, hoursPeriod, coveredRange, period } =
    payroll.payment;
  // A leaver is paid late hours from an import, and anything else on top.
  if (supplementary || (palType && !hourLines?.length)) return [];
  const entries = waiting
    .filter((entry) => paymentDate >= entry.period.start)
    .toSorted((a, b) => (a.period.start < b.period.start ? -1 : 1));
  // The salary covers the hours.
  if (payroll.salaryType !== "hourly") return entries.filter((one) => paymentDate > one.period.end);
  if (!hourLines?.length) return settledByTyping(payroll, entries);
  const importId = String(timesheetImportId);
  if (entries.some((entry) => String(entry.importId) === importId)) {
    return entries.filter((entry) => String(entry.importId) === importId && !entry.isLate);
  }
  const days = hoursPeriod ?? coveredRange ?? period;
  return entries.filter((entry) => areSameWeeks(days, entry.period));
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
  return payments.map((payment) => {
    const entries = entriesOf.get(String(payment.payroll.employee)) ?? [];
    return settledBy(payment, entries).map(({ period, enteredAt }) => ({
      periodStart: period.start,
      enteredAt,
    }));
  });
}
