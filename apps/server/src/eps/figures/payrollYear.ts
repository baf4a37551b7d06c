/** One tax year of a company's payrolls, read once for every month that figures are wanted of. */
import type { StatutoryType } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import { taxMonth, taxMonthEnd, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { penceOf } from "@quorvex/rules/money/pounds";
import {
  findPayrollsWithBatch,
  type PayrollWithBatch,
  type StoredPayroll,
} from "../../payrollHistory/payrollOccupancy.ts";
import { inOrder } from "../../payrollHistory/recentPayrolls.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { OCCUPYING, RESURRECTABLE } from "../../records/payrollBatches.ts";
import { Payrolls } from "../../records/payrolls.ts";

export const YTD_FIELD = {
  smp: "smpYTD",
  spp: "sppYTD",
  sap: "sapYTD",
  shpp: "shPPYTD",
  spbp: "spbpYTD",
  spbpNI: "spbpNIREYTD",
  sncp: "sncpYTD",
} as const satisfies Record<StatutoryType, keyof FiguresToDate & keyof PayrollPayment>;

const PERIOD_FIELDS = [
  "smpPeriod",
  "sppPeriod",
  "sapPeriod",
  "shPPPeriod",
  "spbpPeriod",
  "sncpPeriod",
] as const satisfies readonly (keyof PayrollPayment)[];

const FIELDS = [
  "figuresToDate",
  "NIlettersAndValues",
  "payment.leaverOnly",
  "payment.directorYtd.method",
  "payment.statutoryPaid",
  "payment.spbpNIRE",
  "payment.bik.class1A",
  ...[...Object.values(YTD_FIELD), ...PERIOD_FIELDS].map((field) => `payment.${field}`),
].join(" ");

/** Months are tax months. */
export interface PayrollYear {
  startYear: number;
  /** The payrolls that HMRC has accepted, by payday and then in the order in which they were made. */
  accepted: StoredPayroll[];
  /** In which somebody was paid, whatever became of the run. */
  paidMonths: number[];
  /** With a run that HMRC has not accepted. */
  unsentMonths: number[];
  statutoryMonths: number[];
}

function paidIn(startYear: number): Record<string, unknown> {
  const { start, end } = taxYearFromStart(startYear);
  return { "payment.paymentDate": { $gte: start, $lte: end } };
}

function monthsOf(days: readonly Day[]): number[] {
  const months = new Set([...new Set(days)].map(taxMonth));
  return [...months].toSorted((a, b) => a - b);
}

function paydaysOf(payrolls: readonly PayrollWithBatch[]): Day[] {
  return payrolls.map(({ payroll }) => payroll.payment.paymentDate);
}

function isAccepted({ batch }: PayrollWithBatch): boolean {
  return batch.submissionStatus === "accepted";
}

/** A report of a leaving alone pays nothing. */
function pays({ payroll }: PayrollWithBatch): boolean {
  return payroll.payment.leaverOnly !== true;
}

function paysStatutoryPay({ payroll }: PayrollWithBatch): boolean {
  return PERIOD_FIELDS.some((field) => penceOf(payroll.payment[field]) > 0);
}

export async function readPayrollYear(companyId: AnyId, startYear: number): Promise<PayrollYear> {
  const all = await findPayrollsWithBatch({
    companyId,
    statuses: [...OCCUPYING, ...RESURRECTABLE],
    select: FIELDS,
    filter: paidIn(startYear),
  });
  const paid = all.filter(pays);
  return {
    startYear,
    accepted: paid
      .filter(isAccepted)
      .toSorted(inOrder)
      .map(({ payroll }) => payroll),
    paidMonths: monthsOf(paydaysOf(paid)),
    unsentMonths: monthsOf(paydaysOf(all.filter((pair) => !isAccepted(pair)))),
    statutoryMonths: monthsOf(paydaysOf(paid.filter(paysStatutoryPay))),
  };
}

/** For a year of which nothing else is wanted. */
export async function readPaidMonths(company: AnyId, startYear: number): Promise<number[]> {
  const paid = { company, ...paidIn(startYear), "payment.leaverOnly": { $ne: true } };
  const days: unknown[] = await Payrolls.distinct("payment.paymentDate", paid);
  return monthsOf(days.map(String));
}

export function acceptedUpTo({ startYear, accepted }: PayrollYear, month: number): StoredPayroll[] {
  const lastDay = taxMonthEnd(startYear, month);
  return accepted.filter(({ payment }) => payment.paymentDate <= lastDay);
}

/** The last of each employee's payrolls: it holds the year to date of the whole employment. */
export function lastOfEach(payrolls: readonly StoredPayroll[]): StoredPayroll[] {
  return [...new Map(payrolls.map((payroll) => [String(payroll.employee), payroll])).values()];
}
