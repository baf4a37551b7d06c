/** An employee as the pay-run wizard is given one, and the history that payrolls made here leave. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { ratesFromConfigs } from "../../statutory/statutoryRates.ts";
import { config } from "../../taxYear/taxYearConfig.ts";

/**
 * Built once from the full configuration and shared by every record made here, so a test must not
 * change it in place.
 */
const statutoryRates = ratesFromConfigs(config);
/**
 * Keeps just the tax bands of each configured tax year, under that year's label.
 */
const arrearsTaxBands = Object.fromEntries(
  Object.entries(config).map(([label, { taxBands }]) => [label, taxBands]),
);

/** On BR Month 1, letter A and 3,000 a month, without anything special. */
export function payFacts(change: Partial<PayrollCreateRow> = {}): PayrollCreateRow {
  // `change` is spread last and wins, but the merge is shallow: a nested object such as
  // `statutoryRates` is replaced as a whole. The salary is a yearly amount, so 36,000 with M1 is
  // 3,000 a month.
  return {
    _id: "ada",
    companyId: "company",
    status: "active",
    role: "standard",
    firstName: "Ada",
    lastName: "Low",
    gender: "female",
    dateOfBirth: "1990-05-17",
    dateStarted: "2020-01-06",
    payrollType: "M1",
    salaryType: "fixed",
    fixedSalary: 36_000,
    taxCode: "BR",
    basisNonCumulative: true,
    nicCategory: "A",
    createdAt: "2020-01-06",
    updatedAt: "2020-01-06",
    lastPeriod: 0,
    recentPayrolls: [],
    pensionReliefEffective: null,
    hoursBandEffective: "D",
    workplacePostcodeNeeded: false,
    companyCars: [],
    companyVans: [],
    benefits: [],
    benefitPayroll: { byId: {}, lastPayDay: null },
    statutoryRates,
    arrearsTaxBands,
    ...change,
  };
}

/**
 * The salary is the amount for this one payment, unlike the yearly `fixedSalary` of `payFacts`. It
 * is `unknown` so that a test can pass an invalid value too.
 */
export function payEntry(
  paymentDate: Day,
  fixedSalary: unknown,
  change: Partial<PayRunEntry> = {},
): PayRunEntry {
  // A `salaryDetails` in `change` replaces this object entirely, and `fixedSalary` is then
  // ignored.
  const salaryDetails = { salaryType: "fixed", fixedSalary };
  return { employeeId: "ada", paymentDate, salaryDetails, ...change };
}

/** A stored payroll as the payments after it are given it. */
export function recentPayrollOf(
  { payroll }: Pick<CalculatedPayment, "payroll">,
  change: Partial<RecentPayroll> = {},
): RecentPayroll {
  // The default for `additions` lets `extrasUsed` come out as an empty list when a payroll has no
  // extra pay.
  const { payment, figuresToDate, additions = {} } = payroll;
  const { niLiable, basisNonCumulative, directorYtd, bik, hoursWorked, spbpNIRE } = payment;
  // The id comes from the payment date alone, so two payments on the same day get the same one
  // unless `change` sets another.
  const id = `paid-${payment.paymentDate}`;
  // Later payments read the history from this shape, so what a calculated payroll may leave out
  // gets a definite value: `period` null, one period covered, figures to date of 0. `createdAt` is
  // noon UTC on the payday, which keeps the order of creation the same as the order of paydays.
  // `change` is spread last, so a test can override any of it.
  return {
    _id: id,
    payrollId: id,
    paymentDate: payment.paymentDate,
    createdAt: `${payment.paymentDate}T12:00:00.000Z`,
    week: payroll.week,
    month: payroll.month,
    year: payroll.year,
    period: payment.period ?? null,
    periodsCovered: payment.periodsCovered ?? 1,
    supplementary: payment.supplementary === true,
    taxCode: payment.taxCode,
    basisNonCumulative,
    taxDeducted: payment.taxDeducted,
    figuresToDate: { taxablePay: 0, totalTax: 0, ...figuresToDate },
    NIlettersAndValues: payroll.NIlettersAndValues,
    niLetterBlocks: payroll.niLetterBlocks,
    workplacePostcode: payroll.workplacePostcode,
    inPeriod: payment.inPeriod,
    niAggregation: payment.niAggregation,
    statutoryPaid: payment.statutoryPaid,
    benefitLines: payment.benefitLines,
    class1Lines: payment.class1Lines,
    extrasUsed: Object.keys(additions) as RecentPayroll["extrasUsed"],
    payment: {
      niLiable,
      basisNonCumulative,
      directorYtd,
      bik,
      hoursWorked,
      spbpNIRE,
      coveredRange: payment.coveredRange,
    },
    batchId: `run-${payment.paymentDate}`,
    batchObjectId: `run-${payment.paymentDate}`,
    submissionStatus: "accepted",
    ...change,
  };
}
