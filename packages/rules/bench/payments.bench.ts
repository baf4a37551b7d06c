/** How many payments a second the rules work out on one core. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { NiLetterBlock, NiTotals } from "@quorvex/contracts/niFigures";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { addDays } from "../src/calendar/days.ts";
import { buildPeriodIdentity } from "../src/calendar/payPeriods.ts";
import { taxMonthStart } from "../src/calendar/taxCalendar.ts";
import { calculatePostgraduateLoan, calculateStudentLoan } from "../src/loans/loanDeductions.ts";
import { PLANS } from "../src/loans/loanPlans.ts";
import { nicForPeriods } from "../src/ni/class1Nic.ts";
import { nextBlocks, sumBlocks } from "../src/ni/letterBlocks.ts";
import { toPenny } from "../src/money/pounds.ts";
import { calculatePayment } from "../src/pay/calculatePayment.ts";
import { calculatePension } from "../src/pensions/pensionContributions.ts";
import { numbersFrom } from "../test/numbersFrom.ts";
import { payEntry, payFacts, recentPayrollOf } from "../test/payFacts.ts";
import { appIncomeTax } from "../src/paye/incomeTax.ts";
import { config, getConfig } from "../src/taxYear/taxYearConfig.ts";

/**
 * Measures two workloads over the twelve paydays of one tax year. benchArithmetic chains the
 * separate pension, tax, NI and loan rules through payMonth, which takes the YearToDate of the
 * month before and returns the next one. benchRows hands whole rows to calculatePayment and adds
 * each result to the row's recentPayrolls before the next payday. Both take their variety from a
 * generator with a fixed seed, so the order of the calls to next decides who is paid what, and
 * moving one call changes netPaid.
 */
interface Person {
  /**
   * Pounds a month, before payYear varies it.
   */
  salary: number;
  taxCode: string;
  letter: string;
  plan: (typeof PLANS)[keyof typeof PLANS];
  hasPostgraduateLoan: boolean;
}

interface YearToDate {
  /**
   * Pay after the pension contribution, so it is lower than the gross pay to date.
   */
  taxablePay: number;
  tax: number;
  loans: number;
  /**
   * Goes back into nextBlocks as the prior state; nic is only the sum of these blocks.
   */
  blocks: NiLetterBlock[];
  nic: NiTotals;
}

/**
 * Times twelve paydays, this makes 48,000 payments; the 1,000 rows below make 12,000.
 */
const EMPLOYEES = 4_000;
const ROWS = 1_000;
/** The 22nd day of each tax month of 2026-27. */
const PAYDAYS: readonly Day[] = Array.from({ length: 12 }, (_, index) =>
  addDays(taxMonthStart(2026, index + 1), 21),
);
/**
 * Each code is equally likely, so one person in ten gets each. The S and C prefixes bring in the
 * Scottish and Welsh bands.
 */
const TAX_CODES = ["1257L", "S1257L", "C1100L", "K475", "BR", "SD1", "1383M", "0T", "D0", "45L"];
/**
 * Starts on the first day of the tax year and has no end date, so it spans all twelve paydays.
 */
const GYM: EmployeeBenefit = {
  _id: "gym",
  employee: "ada",
  company: "company",
  category: "gym_membership",
  amount: 40,
  paymentFrequency: "monthly",
  effectiveDate: "2026-04-06",
  endDate: null,
  taxYear: 2026,
  description: "",
  isActive: true,
  recurrenceType: "ongoing",
  includeInPayroll: true,
  paidToEmployee: false,
  createdBy: "user",
  createdAt: "2026-04-06",
  updatedAt: "2026-04-06",
};
/**
 * A letter is repeated to make it likelier: A has three of the nine places.
 */
const LETTERS = ["A", "A", "A", "M", "H", "J", "C", "F", "B"];

/**
 * Expects a place from 0 up to 1. With the nine letters, 0.5 gives 4.5, so index 4, "H". A place
 * of exactly 1 would point past the end and give the fallback, as would an empty list.
 */
function pickFrom<T>(items: readonly T[], place: number, otherwise: T): T {
  return items[Math.floor(place * items.length)] ?? otherwise;
}

/**
 * Takes five numbers, in the order of the properties. Squaring the first makes low salaries
 * commoner: 0.5 gives 600 + 9,000 × 0.25 = 2,850 pounds, and the range is 600 to 9,600.
 */
function somebody(next: () => number): Person {
  return {
    salary: toPenny(600 + 9_000 * next() ** 2),
    taxCode: pickFrom(TAX_CODES, next(), "1257L"),
    letter: pickFrom(LETTERS, next(), "A"),
    plan: pickFrom(Object.values(PLANS), next(), "Plan 2"),
    hasPostgraduateLoan: next() < 0.2,
  };
}

/** One monthly payment from gross to net, its pension under a net pay arrangement, and the year to date after it. */
function payMonth(
  person: Person,
  gross: number,
  payDay: Day,
  before: YearToDate | null,
  rates: TaxYearConfig,
): YearToDate & { net: number } {
  const pension = calculatePension({ salary: gross, freq: "M1" }, rates.pensionLimits);
  const contribution = toPenny(pension.employeePension);
  // Only income tax is worked out on pay after the pension contribution. NI and the loans below
  // start from the full gross.
  const taxable = toPenny(gross - contribution);
  const grossPayYTD = before?.taxablePay ?? 0;
  const taxPaidYTD = before?.tax ?? 0;
  // The tax is cumulative, so it needs the totals before this payment. This month's pay goes in
  // separately as the salary and must not be in grossPayYTD already.
  const tax = appIncomeTax({
    salary: taxable,
    freq: "M1",
    code: person.taxCode,
    basisNonCumulative: false,
    grossPayYTD,
    taxPaidYTD,
    periodNumber: buildPeriodIdentity(payDay, "M1").number,
    taxBands: rates.taxBands,
  });
  const nic = nicForPeriods({ gross, freq: "M1", category: person.letter, nic: rates.nic });
  const earnings = { grossSalary: gross, payFreq: "M1", config: rates.studentLoan } as const;
  const { studentLoan } = calculateStudentLoan({ ...earnings, plan: person.plan });
  const pgLoan = person.hasPostgraduateLoan ? calculatePostgraduateLoan(earnings).pgLoan : 0;
  const period = { ...nic, gross };
  // The first month has no blocks and starts from an empty list. Later months must pass on the
  // blocks of the month before, or NI to date would start again.
  const next = nextBlocks({ prior: before?.blocks ?? [], letter: person.letter, period });
  // An error ends the run, so a failed payment is never counted in the rate.
  if (next.error) throw new Error(next.error);
  return {
    taxablePay: toPenny(grossPayYTD + taxable),
    tax: toPenny(taxPaidYTD + tax),
    loans: (before?.loans ?? 0) + studentLoan + pgLoan,
    blocks: next.blocks,
    nic: sumBlocks(next.blocks),
    net: toPenny(gross - contribution - tax - nic.employee - studentLoan - pgLoan),
  };
}

/** A bonus or missed hours make every month another one. */
function payYear(person: Person, next: () => number, rates: TaxYearConfig): number {
  // Null makes the first month start from zero for each person. The paydays must run in order, as
  // each month builds on the totals of the last.
  let year: YearToDate | null = null;
  let netPaid = 0;
  for (const payDay of PAYDAYS) {
    // The factor runs from 0.8 to 1.8, so a salary of 2,000 pounds becomes a gross of 1,600 to
    // 3,600.
    const payment = payMonth(person, toPenny(person.salary * (0.8 + next())), payDay, year, rates);
    netPaid += payment.net;
    year = payment;
  }
  return netPaid;
}

interface PaymentBench {
  payments: number;
  seconds: number;
  paymentsPerSecond: number;
  /** What everybody got: the same in every run. */
  netPaid: number;
}

function benchOf(payments: number, seconds: number, netPaid: number): PaymentBench {
  const paymentsPerSecond = Math.round(payments / seconds);
  return { payments, seconds, paymentsPerSecond, netPaid: toPenny(netPaid) };
}

function benchArithmetic(): PaymentBench {
  const next = numbersFrom(2026);
  // Everybody is made up before the clock starts. The monthly gross is still drawn inside the
  // timed part, by payYear.
  const people = Array.from({ length: EMPLOYEES }, () => somebody(next));
  const rates = getConfig("26-27", config);
  const startedAt = Date.now();
  const netPaid = people.reduce((sum, person) => sum + payYear(person, next, rates), 0);
  return benchOf(EMPLOYEES * PAYDAYS.length, (Date.now() - startedAt) / 1000, netPaid);
}

/** A row of the pay-run wizard; one in ten has a benefit, one in twenty is off sick in October. */
function rowOf(next: () => number): PayrollCreateRow {
  // The salary is left out, because benchRows draws a new gross for every payday.
  const { taxCode, letter, plan, hasPostgraduateLoan } = somebody(next);
  const absences = [{ start: "2026-10-12", end: "2026-10-16" }];
  // Takes four more numbers after the five of somebody, whatever the outcomes, so each row uses
  // nine. A condition that fails spreads false, which adds no property. The letters M and H become
  // A here, which gives A five places in nine. The plan's name is turned back into its key in
  // PLANS.
  return payFacts({
    taxCode,
    basisNonCumulative: false,
    starterType: { source: "existing" },
    nicCategory: letter === "M" || letter === "H" ? "A" : letter,
    workplacePostcode: "DN31 3SW",
    workplacePension: next() < 0.8 ? "opt-in" : "opt-out",
    pensionReliefEffective: "net_pay",
    employeeRate: 5,
    employerRate: 3,
    studentLoan: next() < 0.3 ? "yes" : "no",
    studentLoanPlan: Object.entries(PLANS).find(([, name]) => name === plan)?.[0],
    pgLoan: hasPostgraduateLoan,
    ...(next() < 0.1 && { benefits: [GYM] }),
    ...(next() < 0.05 && { statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences } }),
  });
}

/** Whole payments, each with its payroll; only the calculation is timed. */
function benchRows(): PaymentBench {
  const next = numbersFrom(2026);
  let rows = Array.from({ length: ROWS }, () => rowOf(next));
  let milliseconds = 0;
  let netPaid = 0;
  for (const payDay of PAYDAYS) {
    // Built before the clock starts, to keep the random numbers out of the timing. The gross is
    // 1,000 to 6,000 pounds; 0.5 gives 2,250.
    const entries = rows.map(() => payEntry(payDay, toPenny(1_000 + 5_000 * next() ** 2)));
    const startedAt = Date.now();
    // Entries and rows have the same length, so the entry of zero pounds only satisfies the type
    // checker.
    const results = rows.map((facts, index) =>
      calculatePayment(facts, entries[index] ?? payEntry(payDay, 0), config),
    );
    // The clock stops before the results are checked and the rows extended. The twelve stretches
    // are added up.
    milliseconds += Date.now() - startedAt;
    // Each row needs its new payroll before the next payday, since calculatePayment learns of
    // earlier payments from recentPayrolls.
    rows = rows.map((facts, index) => {
      const result = results[index];
      if (!result?.ok) throw new Error(JSON.stringify(result?.errors));
      netPaid += result.figures.calculatedValues.netSalary;
      return { ...facts, recentPayrolls: [...facts.recentPayrolls, recentPayrollOf(result)] };
    });
  }
  return benchOf(ROWS * PAYDAYS.length, milliseconds / 1000, netPaid);
}

/** Works out a year of monthly payments for varied employees. */
export default function benchPayments(report: (what: string, figure: string) => void): void {
  const rate = ({ paymentsPerSecond }: PaymentBench) =>
    `${paymentsPerSecond.toLocaleString("en-GB")} a second`;
  // The two runs share no state: each starts its own generator from the same seed.
  report("payments from gross to net, on one core", rate(benchArithmetic()));
  report("pay-run rows with their payrolls, on one core", rate(benchRows()));
}
