/** Which payroll a payment's year-to-date figures continue from, for a whole pay run in one query. */
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { toYmd } from "@quorvex/rules/calendar/days";
import { pickPriorPayroll } from "@quorvex/rules/calendar/priorPayroll";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { AnyId } from "../../platform/database/recordId.ts";
import { byEmployee, findPayrollsWithBatch, type StoredPayroll } from "./payrollOccupancy.ts";

export interface PaymentToCome {
  employeeId: AnyId;
  paymentDate: unknown;
  /** Payrolls that are about to be replaced. */
  excludePayrollIds?: readonly AnyId[];
}

/** The fields that the next payment's year to date continues from. */
export const YTD_FIELDS = [
  "figuresToDate",
  "NIlettersAndValues",
  "niLetterBlocks",
  "payment.niLiable",
  "payment.basisNonCumulative",
  "payment.directorYtd",
  "payment.bik",
  "payment.hoursWorked",
  "payment.spbpNIRE",
  "workplacePostcode",
  "week",
  "month",
  "year",
] as const;

export type PriorPayroll = StoredPayroll<(typeof YTD_FIELDS)[number]>;

/** More years than anybody can be paid ahead: a payday needs its tax year's rates. */
const YEARS_WITHOUT_END = 5;

/**
 * A filter for payments in these tax years, or in all since `from`. Excludes leaver-only payrolls, which pay
 * nothing. The index on employees has the period's tax year before the payday, so the filter names both;
 * legacy payrolls have no period.
 */
export function paidInYears(from: number, to?: number): Record<string, unknown> {
  const length = to === undefined ? YEARS_WITHOUT_END : to - from + 1;
  const years = Array.from({ length }, (_, index) => from + index);
  return {
    "payment.period.taxYearStart": { $in: [...years, null] },
    "payment.paymentDate": {
      $gte: taxYearFromStart(from).start,
      ...(to !== undefined && { $lte: taxYearFromStart(to).end }),
    },
    "payment.leaverOnly": { $ne: true },
  };
}

/** Picks, from one employee's payrolls, the one that a payment on `payday` continues from. */
function priorAmong(payrolls: readonly PriorPayroll[], payday: unknown): PriorPayroll | null {
  const dated = payrolls.map((payroll) => {
    const { paymentDate, period } = payroll.payment;
    return { payroll, paymentDate, period, createdAt: payroll.createdAt };
  });
  return pickPriorPayroll(dated, payday)?.payroll ?? null;
}

/** By employee id. Payments without an employee or a real day are left out. */
export async function getPriorPayrolls(
  companyId: AnyId,
  payments: readonly PaymentToCome[],
): Promise<Map<string, PriorPayroll | null>> {
  const known = payments.flatMap(({ employeeId, paymentDate }) => {
    const payday = toYmd(paymentDate);
    return employeeId && payday ? [{ id: String(employeeId), payday }] : [];
  });
  if (known.length === 0) return new Map();
  const excluded = new Set(
    payments.flatMap((payment) => payment.excludePayrollIds ?? []).map(String),
  );
  const years = known.map(({ payday }) => taxYearOf(payday).startYear);
  const pairs = await findPayrollsWithBatch({
    companyId,
    employeeIds: known.map(({ id }) => id),
    select: YTD_FIELDS,
    filter: paidInYears(Math.min(...years), Math.max(...years)),
  });
  const payrolls = pairs
    .map(({ payroll }) => payroll)
    .filter(({ _id }) => !excluded.has(String(_id)));
  const ofEmployee = byEmployee(payrolls, ({ employee }) => employee);
  return new Map(known.map(({ id, payday }) => [id, priorAmong(ofEmployee.get(id) ?? [], payday)]));
}

export async function getPriorPayroll({
  companyId,
  ...payment
}: PaymentToCome & { companyId: AnyId }): Promise<PriorPayroll | null> {
  const priors = await getPriorPayrolls(companyId, [payment]);
  return priors.get(String(payment.employeeId)) ?? null;
}

/** The start year of a payroll's tax year; null where neither period nor payday tells it. */
export function taxYearStartOf(payroll: {
  payment?: Partial<Pick<PayrollPayment, "period" | "paymentDate">> | null;
}): number | null {
  const { period, paymentDate } = payroll.payment ?? {};
  if (period?.taxYearStart) return period.taxYearStart;
  const payday = toYmd(paymentDate);
  return payday === null ? null : taxYearOf(payday).startYear;
}
