/** Hours that the employer entered on the phone after a run was made, and that the run would have taken. */
import type { Json } from "@quorvex/contracts/api/route";
import type { HoursLeftOut } from "@quorvex/contracts/api/payroll";
import type { MobileHoursAnswer } from "@quorvex/contracts/api/timesheetImports";
import type { RunPayroll } from "@quorvex/contracts/payRunViews";
import { areSameWeeks } from "@quorvex/rules/hours/sameWeeks";
import { idText } from "@quorvex/rules/rti/fieldText";
import { timesheetImportsAPI } from "../../../shared/api/services/hours.ts";
import { dataOf } from "../../../shared/state/lists.ts";

type Answer = Pick<Json<MobileHoursAnswer>, "items" | "earlier" | "notWorked">;
export type PaidByRun = Pick<
  Json<RunPayroll>,
  "employee" | "createdAt" | "salaryType" | "workingHours" | "payment"
>;

export interface LateHours extends HoursLeftOut {
  name: string;
  hours: number;
  /** The hours that the run pays. */
  paid: number;
}

/** By employee, the oldest period first. */
function enteredHours({ items, earlier, notWorked }: Answer) {
  // Somebody who didn't work at all has nothing to import. The others there are no longer paid by the hour, or are settled.
  const none = notWorked.map((one) => ({
    ...one,
    people: one.people.filter(({ hours }) => hours === 0),
  }));
  return [...items, ...earlier, ...none]
    .flatMap(({ period: { start = "", end = "" }, people }) =>
      people.map((person) => ({ ...person, period: { start, end } })),
    )
    .toSorted((a, b) => (a.period.start < b.period.start ? -1 : 1));
}

type Entered = ReturnType<typeof enteredHours>[number];

/** Where a payment pays hours of an earlier period, newer ones are for the next payday. */
function isForPayment({ payment }: PaidByRun, { period }: Entered): boolean {
  const { paidHours, hourLines, hoursPeriod, coveredRange } = payment;
  const imported = hourLines?.length ? (coveredRange ?? payment.period) : undefined;
  const days = paidHours?.[0] ?? hoursPeriod ?? imported;
  return !days || areSameWeeks(days, period);
}

/** Nobody has to be asked about the hours that the run pays anyway. */
export const isOtherThanPaid = ({ hours, paid }: LateHours) => hours !== paid;

export function lateHoursOf(payrolls: readonly PaidByRun[], answer: Answer): LateHours[] {
  const entered = enteredHours(answer);
  return payrolls.flatMap((payroll) => {
    const { employee, createdAt, salaryType, workingHours = 0, payment } = payroll;
    const { supplementary, palType, leaverOnly, ytdCorrection, withoutHours = [] } = payment;
    // Late hours of an earlier period can be among those of the payment.
    const paid = payment.paidHours?.[0]?.hours ?? workingHours;
    if (salaryType !== "hourly" || supplementary || palType || leaverOnly || ytdCorrection)
      return [];
    const employeeId = idText(employee?._id);
    const found = entered.find(
      (one) => one.employeeId === employeeId && isForPayment(payroll, one),
    );
    const isLate = found && new Date(found.enteredAt) > new Date(createdAt);
    if (!isLate || withoutHours.some(({ enteredAt }) => enteredAt === found.enteredAt)) return [];
    const { name, hours, enteredAt, period } = found;
    return [{ employeeId, name, hours, paid, enteredAt, periodStart: period.start }];
  });
}

/** None if the hours can't be read: they must not hold up a run that is due. */
export async function lateHoursOfRun(
  companyId: string,
  payrolls: readonly PaidByRun[],
): Promise<LateHours[]> {
  const payDate = payrolls.find(({ salaryType }) => salaryType === "hourly")?.payment.paymentDate;
  if (!payDate) return [];
  try {
    return lateHoursOf(
      payrolls,
      await dataOf(timesheetImportsAPI.discoverMobile(companyId, payDate)),
    );
  } catch {
    return [];
  }
}
