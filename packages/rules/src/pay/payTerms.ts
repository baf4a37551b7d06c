/**
 * What an employee's record says of pay and deductions. Each payment keeps a copy, so that a later correction of the record is
 * noticed. Unlike the values in `payrollSnapshot.ts`, a change stops no pay run: it may be meant for the next one.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment, PayTerms } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { toYmd } from "../calendar/days.ts";
import { normaliseFreq } from "../calendar/payPeriods.ts";
import { isOffPayroll } from "../employment/offPayroll.ts";
import { toPenny } from "../money/pounds.ts";
import { isPensionPayee } from "../pensions/pensionPayments.ts";
import { leaveRange, sharedDays } from "../statutory/leaveDays.ts";
import { LEAVE_TYPES } from "../statutory/leaveTypes.ts";
import { timeOfPay } from "./payment/usualPayOn.ts";

export const PAY_TERMS_FIELDS = [
  "payrollType",
  "salaryType",
  "fixedSalary",
  "hourlyPrice",
  "hoursTotal",
  "workplacePension",
  "employeeRate",
  "employerRate",
  "studentLoan",
  "studentLoanPlan",
  "pgLoan",
  "offPayrollWorker",
  "pensionPayee",
  ...LEAVE_TYPES.map(({ record }) => record),
] as const satisfies readonly (keyof Employee)[];

export type PayRecord = Pick<Employee, (typeof PAY_TERMS_FIELDS)[number]> &
  Pick<PayrollCreateRow, "pensionReliefEffective">;

function loansOf({ studentLoan, studentLoanPlan, pgLoan }: PayRecord): string {
  return [
    studentLoan === "yes" && `plan ${studentLoanPlan ?? ""}`,
    pgLoan === true && "postgraduate",
  ]
    .filter(Boolean)
    .join(", ");
}

/** Leave pay for days after the time of the salary can as well come with the next one. */
function leavesOf(record: PayRecord, payday: Day, periods: number): string {
  const time = timeOfPay(record, payday, periods);
  return LEAVE_TYPES.flatMap(({ key, record: field }) => {
    const leave = record[field];
    const isPaid = leave?.status === true && leave.awe?.eligible !== false;
    const range = isPaid ? leaveRange(key, leave) : null;
    const days = range && time && sharedDays(range, time);
    return days ? [`${key} ${days.start} ${days.end}`] : [];
  }).join(", ");
}

/** A record can keep the rates of a pension that somebody has left, so they are copied only for members. */
export function payTermsOf(record: PayRecord, payday: Day, periods = 1): PayTerms {
  const { salaryType, fixedSalary, hourlyPrice, hoursTotal, workplacePension } = record;
  const { employeeRate, employerRate, pensionReliefEffective } = record;
  const isElsewhere = isOffPayroll(record) || isPensionPayee(record);
  const loans = isElsewhere ? "" : loansOf(record);
  return {
    ...(salaryType === "hourly"
      ? { hourlyRate: toPenny(hourlyPrice ?? 0), usualHours: hoursTotal ?? 0 }
      : { salary: toPenny(fixedSalary ?? 0) }),
    ...(workplacePension === "opt-in" &&
      !isElsewhere && {
        employeeRate: employeeRate ?? 0,
        employerRate: employerRate ?? 0,
        ...(pensionReliefEffective && { pensionRelief: pensionReliefEffective }),
      }),
    ...(loans && { loans }),
    ...(isPensionPayee(record) && { isPension: true }),
    leaves: isElsewhere ? "" : leavesOf(record, payday, periods),
  };
}

/** The part of the pay that was typed or imported. A run that is made again keeps it. */
const TYPED_AS = {
  salary: "salary",
  hourlyRate: "hourlyPrice",
  usualHours: "workingHours",
} as const;

const isPay = (term: keyof PayTerms): term is keyof typeof TYPED_AS => term in TYPED_AS;

/**
 * What has changed on the record since a payment was worked out, as far as the payment would be another now. Empty for payments of
 * earlier releases, and after a change of pay frequency, which has its own first period.
 */
export function changedTerms(
  payment: Partial<PayrollPayment>,
  record: PayRecord,
): (keyof PayTerms)[] {
  const { payTerms: before, payFreq, typedPay = {}, supplementary, pmtAfterLeaving } = payment;
  const payday = toYmd(payment.paymentDate);
  if (!before || !payday || normaliseFreq(record.payrollType) !== payFreq) return [];
  const now = payTermsOf(record, payday, payment.periodsCovered);
  const terms = Object.keys({ ...before, ...now }) as (keyof PayTerms)[];
  return terms.filter((term) => {
    if (before[term] === now[term]) return false;
    // Leave pay never comes with an extra payment.
    if (term === "leaves") return before.leaves !== undefined && !supplementary;
    if (!isPay(term)) return true;
    return !supplementary && !pmtAfterLeaving && typedPay[TYPED_AS[term]] === undefined;
  });
}
