/**
 * Annual estimates from a document's own values, so that a mistyped figure shows. This is not the pay
 * calculation: it must work on a half-filled document, and it tapers the allowance, which a tax code does.
 */
import type { SamplePayslips, SampleRow } from "@quorvex/contracts/api/admin/taxYears";
import { at, isObject, type LooseConfig, num } from "./looseValues.ts";

/** Income Tax Act 2007 s. 35: above this income the allowance falls by £1 for every £2. */
const PA_TAPER_FROM = 100_000;
/**
 * The last salary is where an allowance of 12,570 is tapered away completely: 100,000 + 2 ×
 * 12,570.
 */
const DEFAULT_SAMPLES = [12_570, 20_000, 30_000, 50_000, 80_000, 125_140];

/**
 * Lowest first, an order that incomeTaxFor relies on. "top" is absent because it has no upper
 * limit.
 */
const SCOTTISH_BANDS = ["starter", "basic", "intermediate", "higher", "advanced"];

interface Band {
  /** Cumulative taxable pay above the allowance. */
  upTo: number;
  rate: number;
}

/**
 * The epsilon lifts halves that binary fractions store slightly too low: 1.005 gives 1.01 instead
 * of 1.
 */
const round2 = (pounds: number): number => Math.round((pounds + Number.EPSILON) * 100) / 100;

function regionBands(region: unknown): Band[] {
  const rates = at(region, "rates");
  if (!isObject(rates)) return [];
  // A rate of 0 counts as present; only null and missing don't.
  const hasRate = (name: string) => (rates[name] ?? null) !== null;
  // A starter rate is what marks a region as Scottish, whatever key it was stored under.
  const isScottish = hasRate("starter");
  // A band without a numeric limit is dropped, and the next one then starts at the previous limit.
  // A rate that isn't a number counts as 0.
  const band = (name: string, upTo: number | null) =>
    upTo === null ? [] : [{ upTo, rate: num(rates, name) ?? 0 }];

  const limited = isScottish ? SCOTTISH_BANDS.filter(hasRate) : ["basic", "higher"];
  // The open-ended band takes "top" if it has a rate, or else "advanced".
  const last = (isScottish ? ["top", "advanced"] : ["additional"]).find(hasRate);
  return [
    ...limited.flatMap((name) => band(name, num(region, `${name}BandLimit`))),
    ...(last ? band(last, Infinity) : []),
  ];
}

function incomeTaxFor(region: unknown, gross: number) {
  const fullAllowance = num(region, "personalAllowance");
  const bands = regionBands(region);
  // Null, not a tax of 0, so that a gap in the document shows as a missing figure.
  if (fullAllowance === null || bands.length === 0) return null;
  // At 110,000 an allowance of 12,570 falls by 5,000 to 7,570, which leaves 102,430 taxable. It
  // never drops below 0.
  const allowance = Math.max(0, fullAllowance - Math.max(0, (gross - PA_TAPER_FROM) / 2));
  const taxable = Math.max(0, gross - allowance);
  let tax = 0;
  let lower = 0;
  // Each band taxes the slice between the previous limit and its own. With the test's English
  // figures, 80,000 leaves 67,430 taxable: 37,700 × 0.2 + 29,730 × 0.4 = 19,432.
  for (const { upTo, rate } of bands) {
    tax += Math.max(0, Math.min(taxable, upTo) - lower) * rate;
    if (upTo >= taxable) break;
    lower = upTo;
  }
  return { taxablePay: round2(taxable), tax: round2(tax) };
}

function nicFor(nic: unknown, gross: number) {
  const primary = num(nic, "employee.primaryThreshold");
  const upper = num(nic, "employee.upperEarningsLimit");
  const secondary = num(nic, "employer.secondaryThreshold");
  // One missing threshold blanks both contributions, the employer's as well as the employee's.
  if (primary === null || upper === null || secondary === null) return null;
  if (!isObject(at(nic, "nicCategories.A.employee"))) return null;
  // Once category A has an employee block, a single missing rate counts as 0.
  const rate = (path: string) => num(nic, `nicCategories.A.${path}`) ?? 0;
  // With the test's figures, 80,000 gives 37,700 × 0.08 = 3,016 up to the upper limit and 29,730 ×
  // 0.02 = 594.60 above it, 3,610.60 together.
  const belowUpper = Math.max(0, Math.min(gross, upper) - primary) * rate("employee.PTtoUEL");
  const aboveUpper = Math.max(0, gross - upper) * rate("employee.aboveUEL");
  return {
    employee: round2(belowUpper + aboveUpper),
    employer: round2(Math.max(0, gross - secondary) * rate("employer")),
  };
}

function sampleRow({ taxBands, nic }: LooseConfig, gross: number): SampleRow {
  // Wales stands in only when England is missing altogether. An England block with a spoiled value
  // still gives null.
  const restOfUk = incomeTaxFor(at(taxBands, "england") ?? at(taxBands, "wales"), gross);
  const contributions = nicFor(nic, gross);
  // Net pay is based on this tax and never on the Scottish one, and it is null when either the tax
  // or the contributions are.
  return {
    gross,
    taxablePay: restOfUk?.taxablePay ?? null,
    incomeTax: restOfUk?.tax ?? null,
    scotlandTax: incomeTaxFor(at(taxBands, "scotland"), gross)?.tax ?? null,
    employeeNI: contributions?.employee ?? null,
    employerNI: contributions?.employer ?? null,
    net: restOfUk && contributions && round2(gross - restOfUk.tax - contributions.employee),
  };
}

export function samplePayslips(config: LooseConfig, salaries = DEFAULT_SAMPLES): SamplePayslips {
  return {
    assumptions: {
      region: "England/Wales (rUK)",
      scotlandIncluded: Boolean(at(config, "taxBands.scotland")),
      niCategory: "A",
      basis: "annual, cumulative PAYE",
      paTaperFrom: PA_TAPER_FROM,
      note: "Indicative annual estimate recomputed from these config values — a sanity check, not a production payslip (no YTD, statutory pay, directors or student loan).",
    },
    rows: salaries.map((gross) => sampleRow(config, gross)),
  };
}
