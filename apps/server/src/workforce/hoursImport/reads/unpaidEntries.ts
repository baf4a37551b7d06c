/** Tells hours from the phone that still have to be paid from those that a pay run has dealt with. */
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledHours } from "@quorvex/contracts/payroll";
import { toYmd } from "@quorvex/rules/calendar/days";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import type { Types } from "mongoose";
import { groupBy } from "../../../platform/groupBy.ts";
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

export type Unpaid<E> = E & {
  /** A run for the same days was sent without these hours, so that only a difference can be owed. */
  isLeftOut: boolean;
};

/** Leaves out the entries that a later payment has settled. */
export async function unpaidEntries<E extends Entry>(
  companyId: Types.ObjectId,
  entries: readonly E[],
  periodOf: (entry: E) => DayRange | undefined,
): Promise<Unpaid<E>[]> {
  if (entries.length === 0) return [];
  const earliest = new Date(Math.min(...entries.map((entry) => entryTime(entry).getTime())));
  const payments = await findPayrollsWithBatch({
    companyId,
    employeeIds: entries.map(({ employeeId }) => employeeId),
    select: PAYMENT_FIELDS,
    // A run that was sent without hours is older than they are.
    filter: {
      $or: [
        { createdAt: { $gt: earliest } },
        { "payment.withoutHours.enteredAt": { $gte: earliest } },
      ],
    },
  });
  const paymentsOf = groupBy(payments, ({ payroll }) => String(payroll.employee));
  return entries.flatMap((entry) => {
    const period = periodOf(entry);
    if (!period) return [{ ...entry, isLeftOut: false }];
    const own = paymentsOf.get(String(entry.employeeId)) ?? [];
    if (own.some((payment) => settles(payment, entry, period))) return [];
    const isLeftOut = own.some(({ payroll }) =>
      isAmong(payroll.payment.withoutHours, entry, period),
    );
    return [{ ...entry, isLeftOut }];
  });
}
