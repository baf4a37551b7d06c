/** Tells hours from the phone that still have to be paid from those that a pay run has dealt with. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledHours } from "@quorvex/contracts/payroll";
import { toYmd } from "@quorvex/rules/calendar/days";
import { linesTotals } from "@quorvex/rules/hours/hourLines";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { settledTogether } from "@quorvex/rules/hours/settledTogether";
import type { Types } from "mongoose";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { EDITABLE } from "../../../records/payRuns/payrollBatches.ts";
import type { TimesheetImportEmployee } from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  findPayrollsWithBatch,
  type PayrollWithBatch,
  type StoredPayroll,
} from "../../payrollHistory/payrollOccupancy.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import { enteredCenti, entryTime } from "../phoneEntries.ts";

type Entry = Pick<TimesheetImportEmployee, "employeeId" | "entries" | "enteredAt"> & {
  _id: Types.ObjectId;
};

const PAYMENT_FIELDS = [
  "workingHours",
  "payment.supplementary",
  "payment.ytdCorrection",
  "payment.hoursPeriod",
  "payment.coveredRange",
  "payment.hourLines.kind",
  "payment.hourLines.hours",
  "payment.hoursBeforeReduce",
  "payment.settledHours",
  "payment.withoutHours",
] as const;

type Payment = PayrollWithBatch<StoredPayroll<(typeof PAYMENT_FIELDS)[number]>>;

/**
 * For payrolls of earlier releases, which don't say which hours they settled. True for a payment made after the entry
 * that pays the same hours, or other imported hours of the same days, or whose payday came after the period: its clerk
 * saw the hours and decided otherwise. A payment within the period may be for the hours of the period before.
 */
function olderSettles({ payroll }: Payment, entry: Entry, period: DayRange): boolean {
  const { supplementary, ytdCorrection, paymentDate, hoursPeriod, hourLines } = payroll.payment;
  const payday = toYmd(paymentDate);
  if (supplementary || ytdCorrection || payday === null) return false;
  if (payroll.createdAt <= entryTime(entry) || payday < period.start) return false;
  if (hoursPeriod && hoursPeriod.end < period.start) return false;
  if (payday > period.end || payroll.workingHours === enteredCenti(entry) / 100) return true;
  const days = hoursPeriod ?? rangeOfPayroll(payroll);
  return Boolean(hourLines?.length) && areSameWeeks(days, period);
}

function isAmong(hours: readonly SettledHours[] = [], entry: Entry, period: DayRange): boolean {
  const enteredAt = entryTime(entry).getTime();
  return hours.some(
    (one) => one.periodStart === period.start && Number(one.enteredAt) === enteredAt,
  );
}

function settles(paid: Payment, entry: Entry, period: DayRange): boolean {
  const { settledHours, withoutHours } = paid.payroll.payment;
  // The payment had the same hours already.
  const hasSame = paid.payroll.workingHours === enteredCenti(entry) / 100;
  if (hasSame && isAmong(withoutHours, entry, period)) return true;
  if (!settledHours) return olderSettles(paid, entry, period);
  return isAmong(settledHours, entry, period);
}

/**
 * What the payment has paid for the days of the period, in hundredths of an hour. Empty if it isn't known to be for them, and
 * undefined if it had hours of other periods too.
 */
function hoursPaidFor(
  { payroll: { payment, workingHours = 0 } }: Payment,
  period: DayRange,
): (number | undefined)[] {
  const { supplementary, ytdCorrection, settledHours = [], hourLines } = payment;
  if (supplementary || ytdCorrection || workingHours === 0) return [];
  const days = payment.hoursPeriod ?? rangeOfPayroll({ payment });
  const isForThem =
    settledHours.some(({ periodStart }) => periodStart === period.start) ||
    (Boolean(hourLines?.length) && areSameWeeks(days, period));
  if (!isForThem) return [];
  if (settledHours.some(({ periodStart }) => periodStart !== period.start)) return [undefined];
  const centi = Math.round(workingHours * 100);
  // Whoever enters hours on the phone may count overtime with the others, or those that an absence took off.
  const before = Math.round((payment.hoursBeforeReduce ?? workingHours) * 100);
  return [centi, centi + linesTotals(hourLines).hours.overtime, before];
}

/** What extra payments within the period have paid, in hundredths of an hour: the employer's total includes it. */
function extraHours(payments: readonly Payment[], period: DayRange): number {
  const extra = payments.filter(
    ({ payroll }) => payroll.payment.supplementary && areSameWeeks(rangeOfPayroll(payroll), period),
  );
  return extra.reduce(
    (sum, { payroll: { workingHours = 0 } }) => sum + Math.round(workingHours * 100),
    0,
  );
}

export type Unpaid<E> = E & {
  /** Other hours were paid for the same days, or a run was sent without these: only a difference can be owed. */
  isLeftOut: boolean;
};

interface EntriesOf<E> {
  periodOf: (entry: E) => DayRange | undefined;
  /** The payday of a run that isn't sent. It can still take a correction, so its own payments don't count as paid. */
  payDate?: Day;
}

/** Leaves out the entries that a later payment has settled, and those that were entered again after they were paid. */
export async function unpaidEntries<E extends Entry>(
  companyId: AnyId,
  entries: readonly E[],
  { periodOf, payDate }: EntriesOf<E>,
): Promise<Unpaid<E>[]> {
  const [earliest] = entries.flatMap((entry) => periodOf(entry)?.start ?? []).toSorted();
  const payments = earliest
    ? await findPayrollsWithBatch({
        companyId,
        employeeIds: entries.map(({ employeeId }) => employeeId),
        select: PAYMENT_FIELDS,
        filter: { "payment.paymentDate": { $gte: earliest } },
      })
    : [];
  const isOpen = ({ payroll, batch }: Payment) =>
    payDate !== undefined &&
    payroll.payment.paymentDate >= payDate &&
    EDITABLE.includes(batch.submissionStatus ?? null);
  const paymentsOf = groupBy(payments, ({ payroll }) => String(payroll.employee));
  return entries.flatMap((entry) => {
    const period = periodOf(entry);
    if (!period) return [{ ...entry, isLeftOut: false }];
    const own = paymentsOf.get(String(entry.employeeId)) ?? [];
    if (own.some((payment) => settles(payment, entry, period))) return [];
    const closed = own.filter((payment) => !isOpen(payment));
    const paid = closed.flatMap((payment) => hoursPaidFor(payment, period));
    const together = settledTogether(
      closed.map(({ payroll }) => payroll.payment.settledHours ?? []),
      period.start,
    );
    const isPaid = (centi: number) =>
      together ? together.at(-1) === centi / 100 : paid.includes(centi);
    const centi = enteredCenti(entry);
    if (isPaid(centi) || isPaid(centi - extraHours(closed, period))) return [];
    const isLeftOut =
      paid.length > 0 ||
      own.some(({ payroll }) => isAmong(payroll.payment.withoutHours, entry, period));
    return [{ ...entry, isLeftOut }];
  });
}
