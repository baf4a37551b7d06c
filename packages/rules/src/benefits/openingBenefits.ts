/**
 * Benefits that previous software has taxed in this tax year. Its figures have one total for all of them, so each
 * benefit's part is what it is worth for the days that the software paid.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { openingPeriod, openingYtdFor } from "../employment/openingYtd.ts";
import { toPenny } from "../money/pounds.ts";
import { earlierDay, type ValuedDays } from "./benefitYear.ts";
import { irregularValueOf } from "./spreading.ts";

export interface OpeningBenefits {
  /** Its total of taxed benefits. */
  taxed: number;
  /** The last day that it paid. */
  until: Day;
}

/**
 * What a pay run gives with each payment, so that its opening figures never refuse it. Without an estimate nobody knows how much of
 * their total each benefit has been taxed, and to spread the benefits from zero would tax them twice.
 */
export interface WithEstimate {
  opening: OpeningBenefits | null;
}

/** Null if the previous software has taxed no benefits. */
export function openingBenefitsFor(
  employee: Pick<Employee, "openingYtd" | "starterType" | "payrollType" | "payrollTypeHistory">,
  payDay: Day,
): OpeningBenefits | null {
  const opening = openingYtdFor(employee, payDay);
  const lastPaid = toYmd(opening?.lastPayDate);
  if (!opening || !lastPaid || !(opening.benefits > 0)) return null;
  // The days that are taxed already stay the same when the pay frequency changes here.
  const change = employee.payrollTypeHistory?.find(
    ({ effectiveFrom }) => effectiveFrom !== null && effectiveFrom > lastPaid,
  );
  const payrollType = change?.from ?? employee.payrollType;
  const end = openingPeriod({ payrollType }, opening)?.end ?? lastPaid;
  const until = earlierDay(end, taxYearOf(lastPaid).end) ?? lastPaid;
  return { taxed: toPenny(opening.benefits), until };
}

/** What previous software has taxed of these benefits. */
export function taxedBefore(
  benefits: readonly ValuedDays[],
  opening: OpeningBenefits | null | undefined,
): number {
  return opening ? irregularValueOf(benefits, null, opening.until) : 0;
}
