/** The figures that a published payslip shows. They are copied from the payroll, never computed. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { ukToday } from "@quorvex/rules/calendar/days";
import type { PayslipPublication } from "../../../records/phone/payslipPublications.ts";

type Figures = "grossSalary" | "netSalary" | "deductions" | "NIlettersAndValues" | "figuresToDate";

export interface SummarySource extends Partial<Pick<Payroll, Figures>> {
  payment?: Partial<PayrollPayment>;
  /** Older payrolls have only this date and time. */
  paymentDate?: Date | string;
}

type Summary = PayslipPublication["summary"];
/**
 * `Required` makes the compiler insist that `summaryFromPayroll` names each field, which
 * `isSameSummary` relies on.
 */
export type PayslipFigures = Pick<PayslipPublication, "period"> & { summary: Required<Summary> };

/** The payroll fields that `summaryFromPayroll` reads, for `select`. */
export const SUMMARY_FIELDS =
  "grossSalary netSalary deductions payment NIlettersAndValues figuresToDate paymentDate";

/**
 * Month 7 is shown as "Month 7". A basis that isn't listed here shows the number alone.
 */
const PERIOD_NAMES: Readonly<Record<string, string>> = { month: "Month ", week: "Week " };

/** The copy that a leaver-only or closed-year FPS reports. It pays nothing, so it has no payslip. */
export function isNilCopy({ payment }: SummarySource): boolean {
  // A `ytdCorrection` counts only if it has a reason.
  return Boolean(payment?.leaverOnly || payment?.ytdCorrection?.reason);
}

/**
 * An older date and time is turned into its day in the UK: 2026-06-27T23:30Z gives 2026-06-28.
 * Without either date the result is undefined, and the reconciler never finds such a payslip due.
 */
export function payDateOf({ payment, paymentDate }: SummarySource): Day | undefined {
  return payment?.paymentDate || (paymentDate ? ukToday(new Date(paymentDate)) : undefined);
}

function finite(value: number | string | null | undefined): number | undefined {
  // `Number(null)` would be 0, so a missing value is made NaN first and comes out as undefined.
  // The text "12.5" gives 12.5.
  const number = Number(value ?? Number.NaN);
  return Number.isFinite(number) ? number : undefined;
}

/**
 * Figures for the period fall back to 0, while those to date stay undefined when they are missing.
 */
const amount = (value: number | null | undefined): number => finite(value) ?? 0;

function periodOf(payroll: SummarySource): PayslipPublication["period"] {
  const { period, payFreq = "" } = payroll.payment ?? {};
  const payDate = payDateOf(payroll);
  return {
    taxYear: period?.taxYear ?? "",
    label: period?.number ? `${PERIOD_NAMES[period.basis] ?? ""}${period.number}` : "",
    ...(payDate && { paymentDate: new Date(payDate) }),
    payFreq,
  };
}

export function summaryFromPayroll(payroll: SummarySource): PayslipFigures {
  const { payment = {}, deductions = {}, NIlettersAndValues: ni, figuresToDate = {} } = payroll;
  const inPeriod: Partial<PayrollPayment["inPeriod"]> = payment.inPeriod ?? {};
  // `??` moves on to the second source only when the first is missing. An `eePension` of 0
  // therefore stands, even if `deductions.pension` says 50.
  const summary = {
    gross: amount(payroll.grossSalary),
    taxablePay: amount(payment.taxablePay),
    tax: amount(payment.taxDeducted),
    eeNI: amount(ni?.empeeContribnsInPd ?? inPeriod.eeNIC),
    pensionEe: amount(inPeriod.eePension ?? deductions.pension),
    studentLoan: amount(inPeriod.studentLoan ?? deductions.studentLoan),
    pgLoan: amount(inPeriod.pgLoan ?? deductions.pgLoan),
    otherDeductions: amount(payment.dednsFromNetPay),
    net: amount(payroll.netSalary),
    taxCode: payment.taxCode || payment.recordInputs?.taxCode || "",
    niLetter: ni?.niLetter || inPeriod.letter || "",
    // `gross` is taxable pay to date.
    ytd: {
      gross: finite(figuresToDate.taxablePay),
      tax: finite(figuresToDate.totalTax),
      eeNI: finite(ni?.empeeContribnsYTD),
    },
  };
  return { summary, period: periodOf(payroll) };
}

/**
 * Looks only at the fields of `fresh`. One that is undefined there equals one that was never
 * stored, so missing figures to date don't make a correction.
 */
function hasSameFields(stored: object, fresh: object): boolean {
  const storedFields = new Map<string, unknown>(Object.entries(stored));
  return Object.entries(fresh).every(([field, value]) => storedFields.get(field) === value);
}

/** `fresh` comes from `summaryFromPayroll`, so it names every field. */
export function isSameSummary(
  stored: Summary | undefined,
  { ytd, ...fresh }: Required<Summary>,
): boolean {
  // `ytd` is an object, which `===` would never find equal to its stored copy, so its fields are
  // compared separately. The period takes no part: a new pay date alone writes no version.
  return hasSameFields(stored ?? {}, fresh) && hasSameFields(stored?.ytd ?? {}, ytd);
}
