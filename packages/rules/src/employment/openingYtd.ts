/** Year-to-date figures from the payroll software before this one: when they count, and as which payment. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { IRREGULAR, normaliseFreq, periodRange } from "../calendar/payPeriods.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";

export interface OpeningYtd {
  /** The start year of the tax year that the figures belong to. */
  taxYearStart: number;
  /** The last payday in the earlier software. */
  lastPayDate: unknown;
}

export interface EmployeeWithOpening {
  openingYtd?: OpeningYtd | null;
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

/** The opening figures that a payment on the payday continues from: those of its own tax year. */
export function openingYtdFor<T extends EmployeeWithOpening>(
  employee: T | null | undefined,
  payDay: unknown,
): NonNullable<T["openingYtd"]> | null {
  const opening = employee?.openingYtd;
  const lastPaid = toYmd(opening?.lastPayDate);
  const day = toYmd(payDay);
  if (!opening || lastPaid === null || day === null) return null;
  // A new starter's earlier pay comes from the P45 instead; records without a source predate sources.
  const source = employee.starterType?.source;
  if (source && source !== "existing") return null;
  const { startYear } = taxYearOf(day);
  const sameYear =
    opening.taxYearStart === startYear && taxYearOf(lastPaid).startYear === startYear;
  return sameYear && day > lastPaid ? opening : null;
}

/** The pay period of the last payday before, taken at the employee's frequency of today. */
export function openingPeriod(
  employee: EmployeeWithOpening,
  opening: OpeningYtd,
): OpeningPeriod | null {
  const freq = normaliseFreq(employee.payrollType);
  const lastPaid = toYmd(opening.lastPayDate);
  if (freq === null || IRREGULAR.includes(freq) || lastPaid === null) return null;
  return { ...periodRange(lastPaid, freq), freq };
}

/** The later of the last payment made here and the last one made by the earlier software. */
export function lastPaidWithOpening<
  T extends { paymentDate?: unknown; payment?: { paymentDate?: unknown } | null },
>(
  lastPaid: T | null,
  employee: EmployeeWithOpening | null | undefined,
  payDay: unknown,
): T | OpeningPayment | null {
  const opening = openingYtdFor(employee, payDay);
  const paymentDate = toYmd(opening?.lastPayDate);
  if (!employee || !opening || paymentDate === null) return lastPaid;
  const paidHere = toYmd(lastPaid?.paymentDate ?? lastPaid?.payment?.paymentDate);
  if (paidHere !== null && paidHere >= paymentDate) return lastPaid;
  return {
    opening: true,
    paymentDate,
    payment: { paymentDate },
    period: { taxYearStart: opening.taxYearStart, ...openingPeriod(employee, opening) },
  };
}
