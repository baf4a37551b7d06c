/**
 * Tax, National Insurance and student loans by their published formulas, without any of the product's rules. Pence.
 * GOV.UK, Rates and thresholds for employers 2026 to 2027. Those of 2027-28 aren't published, and are taken to be the
 * same.
 */
import type { Group, Person } from "./story.ts";

const PERIODS: Readonly<Record<Group, number>> = { M1: 12, W1: 52 };
const BASIC_BAND = 37_700;
const HIGHER_BAND = 125_140;

/** The free pay of a suffix code like 1257L for this many periods, as in HMRC's tax tables. */
function freePay(code: string, group: Group, periods: number): number {
  const number = Number.parseInt(code, 10);
  if (number === 0) return 0;
  const [quotient, remainder] = [Math.floor((number - 1) / 500), ((number - 1) % 500) + 1];
  const each = PERIODS[group];
  const one =
    Math.ceil(((remainder * 10 + 9) * 100) / each) + quotient * Math.ceil((5_000 * 100) / each);
  return one * periods;
}

/** The tax on this much pay in the first `periods` periods of a year. */
export function taxOn(pay: number, code: string, group: Group, periods: number): number {
  const flat = { BR: 0.2, D0: 0.4, D1: 0.45 }[code];
  if (flat !== undefined) return Math.floor(Math.floor(pay / 100) * 100 * flat + 1e-6);
  const taxable = Math.floor(Math.max(0, pay - freePay(code, group, periods)) / 100) * 100;
  const above = (yearly: number) =>
    Math.max(0, taxable - (yearly * 100 * periods) / PERIODS[group]);
  const tax = taxable * 0.2 + above(BASIC_BAND) * 0.2 + above(HIGHER_BAND) * 0.05;
  return Math.floor(tax + 1e-6);
}

const THRESHOLDS = {
  M1: { primary: 1_048, upper: 4_189, secondary: 417 },
  W1: { primary: 242, upper: 967, secondary: 96 },
  year: { primary: 12_570, upper: 50_270, secondary: 5_000 },
};
/** The employee's rates below and above the upper limit, in percent. */
const EMPLOYEE_RATES = { A: [8, 2], M: [8, 2], J: [2, 2], C: [0, 0] } as const;

export interface Nics {
  employee: number;
  employer: number;
}

/** The NICs of one earnings period. */
export function nicsOn(
  pay: number,
  letter: Person["letter"],
  period: keyof typeof THRESHOLDS,
): Nics {
  const { primary, upper, secondary } = THRESHOLDS[period];
  const between = (from: number, to: number) => Math.max(0, Math.min(pay, to * 100) - from * 100);
  const [below, above] = EMPLOYEE_RATES[letter];
  // Exactly half a penny goes down.
  const share = (pence: number, percent: number) => Math.ceil((pence * percent) / 100 - 0.5 - 1e-6);
  return {
    employee: share(between(primary, upper), below) + share(between(upper, Infinity), above),
    // Employers pay nothing up to the upper limit for people under 21.
    employer: share(between(letter === "M" ? upper : secondary, Infinity), 15),
  };
}

const LOANS = {
  "01": { yearly: 26_900, percent: 9 },
  "02": { yearly: 29_385, percent: 9 },
  postgraduate: { yearly: 21_000, percent: 6 },
};

/** Whole pounds of each earnings period. */
export function loanOn(pay: number, loan: NonNullable<Person["loan"]>, group: Group): number {
  const { yearly, percent } = LOANS[loan];
  const threshold = Math.floor((yearly * 100) / PERIODS[group]);
  return Math.floor((Math.max(0, pay - threshold) * percent) / 10_000) * 100;
}
