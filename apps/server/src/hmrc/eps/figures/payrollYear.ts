/** Loads one tax year of a company's payrolls once, for the figures of all months. */
import type { StatutoryType } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import { taxMonth, taxMonthEnd, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { penceOf } from "@quorvex/rules/money/pounds";
import {
  payrollsInParts,
  type PayrollWithBatch,
  type StoredPayroll,
} from "../../../workforce/payrollHistory/payrollOccupancy.ts";
import { inOrder } from "../../../workforce/payrollHistory/recentPayrolls.ts";
import type { AnyId } from "../../../platform/recordId.ts";
import { OCCUPYING, RESURRECTABLE } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";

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
  /**
   * Accepted payrolls: each employee's last one of each month, and those that paid for leave. Sorted by
   * payday, then by creation.
   */
  accepted: StoredPayroll[];
  /** Months with a payment, whatever the run's status. */
  paidMonths: number[];
  /** Months with a run that HMRC has not accepted. */
  unsentMonths: number[];
  statutoryMonths: number[];
}

function paidIn(startYear: number): Record<string, unknown> {
  const { start, end } = taxYearFromStart(startYear);
  return { "payment.paymentDate": { $gte: start, $lte: end } };
}

function monthsOf(days: Iterable<Day>): number[] {
  const months = new Set([...days].map(taxMonth));
  return [...months].toSorted((a, b) => a - b);
}

function isAccepted({ batch }: PayrollWithBatch): boolean {
  return batch.submissionStatus === "accepted";
}

/** A leaver-only payroll pays nothing. */
function pays({ payroll }: PayrollWithBatch): boolean {
  return payroll.payment.leaverOnly !== true;
}

function paysStatutoryPay({ payroll }: PayrollWithBatch): boolean {
  return PERIOD_FIELDS.some((field) => penceOf(payroll.payment[field]) > 0);
}

function paysForLeave({ payroll: { payment } }: PayrollWithBatch): boolean {
  return Boolean(payment.statutoryPaid ?? payment.spbpNIRE);
}

/** Limits memory use: keeps only each employee's last payroll of a month and those that paid for leave. */
class AcceptedPayrolls {
  readonly #last = new Map<string, PayrollWithBatch>();
  readonly #forLeave: PayrollWithBatch[] = [];

  add(pair: PayrollWithBatch): void {
    const { employee, payment } = pair.payroll;
    const place = `${String(employee)} ${taxMonth(payment.paymentDate)}`;
    const before = this.#last.get(place);
    if (!before || inOrder(before, pair) <= 0) this.#last.set(place, pair);
    if (paysForLeave(pair)) this.#forLeave.push(pair);
  }

  inOrder(): StoredPayroll[] {
    const kept = new Set([...this.#last.values(), ...this.#forLeave]);
    return [...kept].toSorted(inOrder).map(({ payroll }) => payroll);
  }
}

export async function readPayrollYear(companyId: AnyId, startYear: number): Promise<PayrollYear> {
  const accepted = new AcceptedPayrolls();
  const [paid, unsent, statutory] = [new Set<Day>(), new Set<Day>(), new Set<Day>()];
  const parts = payrollsInParts({
    companyId,
    statuses: [...OCCUPYING, ...RESURRECTABLE],
    select: FIELDS,
    filter: paidIn(startYear),
  });
  for await (const part of parts) {
    for (const pair of part) {
      const day = pair.payroll.payment.paymentDate;
      if (!isAccepted(pair)) unsent.add(day);
      if (!pays(pair)) continue;
      paid.add(day);
      if (paysStatutoryPay(pair)) statutory.add(day);
      if (isAccepted(pair)) accepted.add(pair);
    }
  }
  return {
    startYear,
    accepted: accepted.inOrder(),
    paidMonths: monthsOf(paid),
    unsentMonths: monthsOf(unsent),
    statutoryMonths: monthsOf(statutory),
  };
}

/** Cheaper than `readPayrollYear` when only the paid months are needed. */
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
