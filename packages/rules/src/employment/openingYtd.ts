/** Opening year-to-date figures from previous payroll software, and which payments they apply to. */
import type { Employee, OpeningNicBlock, OpeningYtd } from "@quorvex/contracts/employee";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";
import { toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { toPenny } from "../money/pounds.ts";
import { naming } from "../rti/fieldText.ts";

/** The fields that determine which payments the opening figures apply to. */
type OpeningDates = Pick<OpeningYtd, "taxYearStart" | "lastPayDate">;

export interface EmployeeWithOpening {
  openingYtd?: OpeningDates | null;
  starterType?: { source?: string | null } | null;
  payrollType?: unknown;
}

export interface OpeningPeriod {
  start: Day;
  end: Day;
  freq: PayFrequency;
}

/** The last payday in the earlier software, in the shape of a payment made here. */
export interface OpeningPayment {
  opening: true;
  paymentDate: Day;
  payment: { paymentDate: Day };
  period: { taxYearStart: number } & Partial<OpeningPeriod>;
}

/** The opening figures for the payday's tax year, whether the payday is before or after `lastPayDate`. */
export function openingForTaxYear<T extends EmployeeWithOpening>(
  employee: T | null | undefined,
  payDay: unknown,
): NonNullable<T["openingYtd"]> | null {
  const opening = employee?.openingYtd;
  const day = toYmd(payDay);
  if (!opening || toYmd(opening.lastPayDate) === null || day === null) return null;
  // A new starter's earlier pay comes from the P45 instead. Older records have no `source`.
  const source = employee.starterType?.source;
  if (source && source !== "existing") return null;
  return opening.taxYearStart === taxYearOf(day).startYear ? opening : null;
}

/** The opening figures that a payment on the payday continues from. */
export function openingYtdFor<T extends EmployeeWithOpening>(
  employee: T | null | undefined,
  payDay: unknown,
): NonNullable<T["openingYtd"]> | null {
  const opening = openingForTaxYear(employee, payDay);
  const lastPaid = toYmd(opening?.lastPayDate);
  const day = toYmd(payDay);
  if (!opening || lastPaid === null || day === null) return null;
  const sameYear = taxYearOf(lastPaid).startYear === opening.taxYearStart;
  return sameYear && day > lastPaid ? opening : null;
}

/** The pay period of the previous software's last payday, at the employee's current frequency. */
export function openingPeriod(
  employee: EmployeeWithOpening,
  opening: OpeningDates,
): OpeningPeriod | null {
  const freq = normaliseFreq(employee.payrollType);
  const lastPaid = toYmd(opening.lastPayDate);
  if (freq === null || IRREGULAR.includes(freq) || lastPaid === null) return null;
  return { ...periodRange(lastPaid, freq), freq };
}

/** The earlier software's last payment, where a payment on the payday continues from it. */
export function openingPaymentFor(
  employee: EmployeeWithOpening | null | undefined,
  payDay: unknown,
): OpeningPayment | null {
  const opening = openingYtdFor(employee, payDay);
  const paymentDate = toYmd(opening?.lastPayDate);
  if (!employee || !opening || paymentDate === null) return null;
  return {
    opening: true,
    paymentDate,
    payment: { paymentDate },
    period: { taxYearStart: opening.taxYearStart, ...openingPeriod(employee, opening) },
  };
}

/**
 * The earlier software's last payday, when it has already paid the period of this one. A second payment would get
 * a whole period's NIC, loan and pension thresholds again.
 */
export function openingBlocksPayday(
  employee: EmployeeWithOpening | null | undefined,
  payDay: unknown,
): Day | null {
  const opening = openingForTaxYear(employee, payDay);
  const lastPaid = toYmd(opening?.lastPayDate);
  const day = toYmd(payDay);
  if (!employee || !opening || lastPaid === null || day === null) return null;
  if (day <= lastPaid) return lastPaid;
  const period = openingPeriod(employee, opening);
  return period !== null && day <= period.end ? lastPaid : null;
}

export function openingPaydayRefusal(employeeName: string, lastPaid: Day): Refusal {
  return naming(employeeName, {
    code: "OPENING_PAYDAY_BLOCKED",
    field: "paymentDate",
    tr: `önceki bordro yazılımı bu dönemi ödedi (son ödeme ${lastPaid}). Daha sonraki bir ödeme tarihi seçin.`,
    en: `the previous payroll software has paid this period (last payday ${lastPaid}). Choose a later payment date.`,
  });
}

/** The later of the last payment made here and the last one made by the earlier software. */
export function lastPaidWithOpening<
  T extends { paymentDate?: unknown; payment?: { paymentDate?: unknown } | null },
>(
  lastPaid: T | null,
  employee: EmployeeWithOpening | null | undefined,
  payDay: unknown,
): T | OpeningPayment | null {
  const opening = openingPaymentFor(employee, payDay);
  if (opening === null) return lastPaid;
  const paidHere = toYmd(lastPaid?.paymentDate ?? lastPaid?.payment?.paymentDate);
  return paidHere !== null && paidHere >= opening.paymentDate ? lastPaid : opening;
}

/** The employee's pension contributions to date that the figures add to those made here. */
export function openingPension(
  employee: Pick<Employee, "openingYtd" | "starterType"> | null | undefined,
  payDay: unknown,
): { paid: number; notPaid: number } {
  const opening = openingYtdFor(employee, payDay);
  return { paid: toPenny(opening?.pensionPaid), notPaid: toPenny(opening?.pensionNotPaid) };
}

/** The NI letters of the year in the order of the FPS: the current one comes last. */
export function openingNicLetters({
  nic,
  nicEarlier = [],
}: Pick<OpeningYtd, "nic" | "nicEarlier">): OpeningNicBlock[] {
  return [...nicEarlier, nic];
}
