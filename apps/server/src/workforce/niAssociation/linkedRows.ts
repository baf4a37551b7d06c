/** What a company learns of a person's job at a linked one: the figures that NI needs, no name and no record. */
import { createHash } from "node:crypto";
import type { Employee } from "@quorvex/contracts/employee";
import type {
  AggregatedFigures,
  LinkedEmployment,
  LinkedPayment,
} from "@quorvex/contracts/niAggregation";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { isCorrection } from "@quorvex/rules/ni/linkedPayments";

const KEY_PREFIX = "quorvex.ni-aggregation:";

/**
 * The one-way key by which a payroll references the other companies' payrolls that it was calculated from.
 */
export function basisKey(payrollId: unknown): string {
  return createHash("sha256")
    .update(KEY_PREFIX + String(payrollId))
    .digest("hex")
    .slice(0, 24);
}

function figuresOf(inPeriod: RecentPayroll["inPeriod"]): AggregatedFigures | null {
  if (!inPeriod) return null;
  const { nicEarnings, eeNIC, erNIC, studentLoan, pgLoan, letter } = inPeriod;
  const number = (value: unknown) => (typeof value === "number" ? value : null);
  return {
    nicEarnings: number(nicEarnings),
    eeNIC: number(eeNIC),
    erNIC: number(erNIC),
    studentLoan: number(studentLoan),
    pgLoan: number(pgLoan),
    letter: letter ?? null,
  };
}

/** Payments after leaving, pensions and pay without Class 1 NICs are worked out on their own. */
export function isAggregated(payroll: RecentPayroll): boolean {
  const { niAggregation, payment } = payroll;
  return !niAggregation?.skipped && payment.niLiable !== false && !isCorrection(payroll);
}

export function rowOf(payroll: RecentPayroll): Omit<LinkedPayment, "rec"> {
  const { period, NIlettersAndValues: ni } = payroll;
  const refundDue = payroll.niAggregation?.refundDue;
  return {
    payrollId: payroll.payrollId,
    paymentDate: payroll.paymentDate,
    createdAt: payroll.createdAt,
    period: period && {
      start: period.start,
      end: period.end,
      freq: period.freq,
      taxYearStart: period.taxYearStart,
    },
    submissionStatus: payroll.submissionStatus,
    periodsCovered: payroll.periodsCovered,
    inPeriod: figuresOf(payroll.inPeriod),
    ...(ni && { NIlettersAndValues: { niLetter: ni.niLetter } }),
    ...(refundDue && { refundDue }),
  };
}

export type LinkedRecord = Pick<
  Employee,
  "payrollType" | "dateStarted" | "leavingDetails" | "jobTitle" | "director"
> & { openingYtd?: Pick<NonNullable<Employee["openingYtd"]>, "taxYearStart"> | null };

export function recordOf(record: LinkedRecord): LinkedEmployment {
  const { director, leavingDetails, openingYtd } = record;
  const leavingDate = (leavingDetails?.status === true && leavingDetails.dateOfLeaving) || null;
  return {
    payrollType: record.payrollType ?? "",
    dateStarted: record.dateStarted ?? null,
    leavingDate,
    jobTitle: record.jobTitle === "Director" ? "Director" : "",
    director: {
      code: director?.code ?? "",
      ...(director?.status !== undefined && { status: director.status }),
      appointedOn: director?.appointedOn ?? null,
      ceasedOn: director?.ceasedOn ?? null,
    },
    ...(leavingDate && { leavingDetails: { status: true, dateOfLeaving: leavingDate } }),
    ...(openingYtd && { openingYtdYear: openingYtd.taxYearStart }),
  };
}
