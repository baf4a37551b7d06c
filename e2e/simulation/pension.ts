/**
 * Workplace pensions. Contributions are due on the earnings of a pay period between two limits (GOV.UK, Workplace
 * pensions: what you, your employer and the government pay). Amounts are pence.
 */
import { sum } from "./account.ts";
import type { Group, Item, Pension } from "./story.ts";

interface Paid {
  gross: number;
  leavePay: number;
  holidayPay: number;
  extras: Readonly<Partial<Record<Item, number>>>;
  /** The employee's part as it was taken off the pay. */
  pension: number;
}

/** The Pensions Regulator, Earnings thresholds: of a year, and in proportion of a shorter pay period. */
const LIMITS = { lower: 624_000, upper: 5_027_000 };
const PERIODS = { M1: 12, W1: 52 } as const;

function contributionOn(earnings: number, percent: number, group: Group, periods: number): number {
  const ofPeriods = (yearly: number) => (yearly * periods) / PERIODS[group];
  const counted = Math.min(earnings, ofPeriods(LIMITS.upper)) - ofPeriods(LIMITS.lower);
  return (Math.max(0, counted) * percent) / 100;
}

/** With relief at source, the provider claims the basic rate of tax from HMRC. */
export const deductedOf = ({ relief }: Pension, gross: number) =>
  relief === "relief_at_source" ? gross * 0.8 : gross;

/** The part of the pay that is taxed. */
export const taxableOf = ({ gross, pension }: Paid, scheme: Pension | undefined) =>
  scheme?.relief === "net_pay" ? gross - pension : gross;

/** The employee's part of the payments in one pay period. They pay it on what they really get, also during a leave. */
export function employeeContribution(
  scheme: Pension,
  payslips: readonly Paid[],
  { group, periods }: { group: Group; periods: number },
): number {
  const earnings = sum(payslips.map(({ gross }) => gross));
  return deductedOf(scheme, contributionOn(earnings, scheme.employee, group, periods));
}

/**
 * The employer's part. During a paid leave it is due on the pay without the leave, as if the employee were at work, and a former
 * employer owes it too (Social Security Act 1989, schedule 5, paragraph 5).
 */
export function employerContribution(
  scheme: Pension,
  payslips: readonly Paid[],
  { group, periods, usualPay }: { group: Group; periods: number; usualPay: number },
): number {
  const earnings = sum(payslips.map(({ gross }) => gross));
  const leavePay = sum(payslips.map((one) => one.leavePay));
  const extras = sum(
    payslips.map(({ holidayPay, extras: { bonus = 0, overtimePay = 0, commission = 0 } }) =>
      sum([holidayPay, bonus, overtimePay, commission]),
    ),
  );
  const counted = Math.max(earnings - extras, leavePay > 0 ? usualPay : 0) + extras;
  return contributionOn(counted, scheme.employer, group, periods);
}
