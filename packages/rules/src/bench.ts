/** How many payments a second the rules work out on one core. */
import type { NiLetterBlock, NiTotals } from "@quorvex/contracts/niFigures";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { addDays } from "./calendar/days.ts";
import { buildPeriodIdentity } from "./calendar/payPeriods.ts";
import { taxMonthStart } from "./calendar/taxCalendar.ts";
import { calculatePostgraduateLoan, calculateStudentLoan } from "./loans/loanDeductions.ts";
import { PLANS } from "./loans/loanPlans.ts";
import { nicForPeriods } from "./ni/class1Nic.ts";
import { nextBlocks, sumBlocks } from "./ni/letterBlocks.ts";
import { toPenny } from "./money/pounds.ts";
import { calculatePension } from "./pay/pensionContributions.ts";
import { appIncomeTax } from "./paye/incomeTax.ts";
import { config, getConfig } from "./taxYear/taxYearConfig.ts";

/**
 * Makes up a fixed set of employees, pays each of them twelve times and divides the number of
 * payments by the time taken. payYear passes the YearToDate that payMonth returns into the next
 * month's call, so tax and NI build up as they would in a real year. One generator serves the
 * whole run: first for the people, then for each month's gross. Its calls must keep their order
 * for netPaid to stay the same.
 */
interface Person {
  salary: number;
  taxCode: string;
  letter: string;
  plan: (typeof PLANS)[keyof typeof PLANS];
  hasPostgraduateLoan: boolean;
}

interface YearToDate {
  /**
   * The sum of the monthly pay after pension, which payMonth gives to the tax rule as the pay to
   * date.
   */
  taxablePay: number;
  tax: number;
  loans: number;
  blocks: NiLetterBlock[];
  nic: NiTotals;
}

const EMPLOYEES = 4_000;
/** The 22nd day of each tax month of 2026-27. */
const PAYDAYS: readonly Day[] = Array.from({ length: 12 }, (_, index) =>
  addDays(taxMonthStart(2026, index + 1), 21),
);
const TAX_CODES = ["1257L", "S1257L", "C1100L", "K475", "BR", "SD1", "1383M", "0T", "D0", "45L"];
/**
 * One draw in three gives A, which fills three of the nine places.
 */
const LETTERS = ["A", "A", "A", "M", "H", "J", "C", "F", "B"];

/** Numbers from 0 to 1 that look random and are the same in every run. */
function numbersFrom(seed: number): () => number {
  // The seed must not be zero or a multiple of the modulus, or every number would be 0. From 2026
  // the first state is 97,797,046, which gives about 0.0455.
  let state = seed;
  return () => {
    // The product stays below about 1.04 × 10^14, well within the integers that a number holds
    // exactly, so no digits are lost. The modulus is prime, so a good seed never leads to 0 and
    // the results lie strictly between 0 and 1.
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

/**
 * The fallback satisfies the type checker: a place below 1 always falls inside a list that isn't
 * empty.
 */
function pickFrom<T>(items: readonly T[], place: number, otherwise: T): T {
  return items[Math.floor(place * items.length)] ?? otherwise;
}

/**
 * The properties are evaluated from top to bottom, one number each, so reordering them changes
 * everybody. The first person's 0.0455 gives a salary of 600 + 9,000 × 0.00207, which is 618.67
 * pounds.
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
  // Rounded before it is used, so that taxable pay and net pay subtract the same whole pennies.
  const contribution = toPenny(pension.employeePension);
  const taxable = toPenny(gross - contribution);
  const grossPayYTD = before?.taxablePay ?? 0;
  const taxPaidYTD = before?.tax ?? 0;
  // Receives the totals up to last month and this month's taxable pay apart from them; adding this
  // month to the totals first would count it twice.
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
  // Both loan rules work on the gross before pension, and share these arguments.
  const earnings = { grossSalary: gross, payFreq: "M1", config: rates.studentLoan } as const;
  const { studentLoan } = calculateStudentLoan({ ...earnings, plan: person.plan });
  const pgLoan = person.hasPostgraduateLoan ? calculatePostgraduateLoan(earnings).pgLoan : 0;
  // The NI block records the gross along with the contributions worked out from it.
  const period = { ...nic, gross };
  const next = nextBlocks({ prior: before?.blocks ?? [], letter: person.letter, period });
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
  // Starts again for each person, so no totals pass from one employee to the next.
  let year: YearToDate | null = null;
  let netPaid = 0;
  for (const payDay of PAYDAYS) {
    const payment = payMonth(person, toPenny(person.salary * (0.8 + next())), payDay, year, rates);
    netPaid += payment.net;
    year = payment;
  }
  return netPaid;
}

export interface PaymentBench {
  payments: number;
  seconds: number;
  paymentsPerSecond: number;
  /** What everybody got: the same in every run. */
  netPaid: number;
}

/** Works out a year of monthly payments of varied employees and prints how many it did a second. */
export function benchPayments(print: (line: string) => void): PaymentBench {
  const next = numbersFrom(2026);
  const people = Array.from({ length: EMPLOYEES }, () => somebody(next));
  const rates = getConfig("26-27", config);
  const startedAt = Date.now();
  // Includes drawing each month's gross, but not making up the people. Summing the net pay also
  // gives a figure to compare between runs.
  const netPaid = people.reduce((sum, person) => sum + payYear(person, next, rates), 0);
  const seconds = (Date.now() - startedAt) / 1000;
  const payments = EMPLOYEES * PAYDAYS.length;
  const paymentsPerSecond = Math.round(payments / seconds);
  print(`${paymentsPerSecond} payments a second on one core, gross to net (${payments} payments)`);
  return { payments, seconds, paymentsPerSecond, netPaid: toPenny(netPaid) };
}
