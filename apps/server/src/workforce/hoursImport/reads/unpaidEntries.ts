/** Tells hours from the phone that still have to be paid from those that a pay run has dealt with. */
import type { HoursWait } from "@quorvex/contracts/company";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PaidHours, SettledHours } from "@quorvex/contracts/payroll";
import { toYmd } from "@quorvex/rules/calendar/days";
import { type HoursFor, hoursOwed, hoursPaidFor } from "@quorvex/rules/hours/hoursAccount";
import { daysPaidAfter, hoursPaidBy } from "@quorvex/rules/hours/hoursWait";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import type { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
import { EDITABLE } from "../../../records/payRuns/payrollBatches.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import type { TimesheetImportEmployee } from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  findPayrollsWithBatch,
  type PayrollWithBatch,
  type StoredPayroll,
} from "../../payrollHistory/payrollOccupancy.ts";
import { ownHours, PAID_HOURS_FIELDS, paidHoursOf } from "../../payrollHistory/paidHours.ts";
import { inOrder } from "../../payrollHistory/recentPayrolls.ts";
import { rangeOfPayroll } from "../../payrollHistory/samePeriodGuard.ts";
import { enteredCenti, entryTime } from "../phoneEntries.ts";

type Entry = Pick<TimesheetImportEmployee, "employeeId" | "entries" | "enteredAt"> &
  Compared & { _id: Types.ObjectId };

const PAYMENT_FIELDS = [
  ...PAID_HOURS_FIELDS,
  "payment.supplementary",
  "payment.periodsCovered",
  "payment.ytdCorrection",
  "payment.palType",
  "payment.hourLines.kind",
  "payment.withoutHours",
] as const;

type Payment = PayrollWithBatch<StoredPayroll<(typeof PAYMENT_FIELDS)[number]>>;

function isAmong(hours: readonly SettledHours[], entry: Entry, period: DayRange): boolean {
  const enteredAt = entryTime(entry).getTime();
  return hours.some(
    (one) => one.periodStart === period.start && Number(one.enteredAt) === enteredAt,
  );
}

/**
 * For payrolls of earlier releases and older desktops, which don't say for which days their hours are. True for a payment
 * made after the entry that pays the same hours, or other imported hours of the same days, or whose payday came after the
 * period: its clerk saw the hours and decided otherwise. A payment within the period may be for the hours of the period
 * before.
 */
function olderSettles({ payroll }: Payment, entry: Entry, period: DayRange): boolean {
  const { paidHours, settledHours, paymentDate, hoursPeriod, hourLines } = payroll.payment;
  const { supplementary, ytdCorrection, palType } = payroll.payment;
  if (paidHours) return false;
  if (settledHours) return isAmong(settledHours, entry, period);
  const payday = toYmd(paymentDate);
  if (supplementary || ytdCorrection || payday === null) return false;
  const entered = enteredCenti(entry) / 100;
  const about = aboutLateHours(period.start, entered);
  if (payroll.payment.advice?.some((one) => one.about === about)) return true;
  // A leaver's bonus or holiday pay comes on top.
  if (palType && !payroll.workingHours) return false;
  if (payroll.createdAt <= entryTime(entry) || payday < period.start) return false;
  if (hoursPeriod && hoursPeriod.end < period.start) return false;
  // Nothing can be taken off a later payment of 0 hours.
  if (payday > period.end ? payroll.workingHours !== 0 : ownHours(payroll) === entered) return true;
  const days = hoursPeriod ?? rangeOfPayroll(payroll);
  return Boolean(hourLines?.length) && areSameWeeks(days, period);
}

function hoursFor({ payroll }: Payment, hoursWait: HoursWait = {}): readonly PaidHours[] {
  const { payment, workingHours } = payroll;
  const { payFreq, paymentDate, ytdCorrection } = payment;
  if (ytdCorrection) return [];
  const paidHours = paidHoursOf(payroll);
  const paid = { ...payment, workingHours, paidHours, covered: rangeOfPayroll(payroll) };
  return hoursPaidBy(paid, daysPaidAfter(hoursWait[payFreq], paymentDate, payFreq));
}

export interface Compared {
  /** True for hours that a pay run has taken. They count only if another payment turns out to have them, too. */
  isTaken?: boolean;
  /** True for the hours that the payday pays. */
  isDue?: boolean;
}

export type Unpaid<E> = E & {
  /** Other hours were paid for the same days, or a run was sent without these: only the difference is owed. */
  isCorrection: boolean;
};

interface EntriesOf<E> {
  periodOf: (entry: E) => DayRange | undefined;
  /** The payday of a run that isn't sent. It can still take a correction, so its own payments don't count as paid. */
  payDate?: Day;
}

/** Leaves out the entries that a later payment has settled, and those that were entered again after they were paid. */
export async function unpaidEntries<E extends Entry>(
  { _id: companyId, hoursWait }: Pick<CompanyRecord, "_id" | "hoursWait">,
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
  const hours = new Map(payments.map((payment) => [payment, hoursFor(payment, hoursWait)]));
  const hoursOf = (payment: Payment) => hours.get(payment) ?? [];
  /** True if today's answer about the days has moved the payment's hours to these, or away from them. */
  const hasMoved = (payment: Payment, entered: HoursFor) => {
    const { paidHours: before = [] } = payment.payroll.payment;
    const now = hoursOf(payment);
    return before !== now && hoursPaidFor(entered, before) !== hoursPaidFor(entered, now);
  };
  const isOpen = ({ payroll, batch }: Payment) =>
    payDate !== undefined &&
    payroll.payment.paymentDate >= payDate &&
    EDITABLE.includes(batch.submissionStatus ?? null);
  const paymentsOf = groupBy(payments.toSorted(inOrder), ({ payroll }) => String(payroll.employee));
  return entries.flatMap((entry) => {
    const period = periodOf(entry);
    if (!period) return [{ ...entry, isCorrection: false }];
    const own = paymentsOf.get(String(entry.employeeId)) ?? [];
    if (own.some((payment) => olderSettles(payment, entry, period))) return [];
    const paid = own.flatMap(hoursOf);
    const { start, end } = period;
    const entered = { start, end, hours: enteredCenti(entry) / 100 };
    // Before a payday, 0 hours still take the place of the usual ones, and so do hours that an earlier one has paid.
    const isSettled = hoursPaidFor(entered, paid) !== undefined && hoursOwed(entered, paid) === 0;
    const earlier = own.filter(({ payroll }) => payroll.payment.paymentDate < (payDate ?? ""));
    const isPaidEarly =
      entry.isDue === true && hoursPaidFor(entered, earlier.flatMap(hoursOf)) !== undefined;
    const isOver = isSettled || (entry.isTaken && !own.some((one) => hasMoved(one, entered)));
    if (isOver && !isPaidEarly) return [];
    const closed = own.filter((payment) => !isOpen(payment)).flatMap(hoursOf);
    const isLeftOut = own.some(({ payroll }) =>
      isAmong(payroll.payment.withoutHours ?? [], entry, period),
    );
    return [{ ...entry, isCorrection: isLeftOut || Boolean(hoursPaidFor(entered, closed)) }];
  });
}
