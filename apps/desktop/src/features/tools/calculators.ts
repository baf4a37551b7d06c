/** What the calculators show for their inputs. An empty field counts as 0. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { RestOfUkBands, ScottishBands, TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import {
  calculateHolidayAccrual,
  calculatePaymentInLieu,
  calculateProRatedHoliday,
  calculateRolledUpHolidayPay,
} from "@quorvex/rules/holiday/holidayCalculator";
import { toPenny } from "@quorvex/rules/money/pounds";
import {
  calculateCompleteSalary,
  calculateIncomeTax,
  getNicThresholds,
} from "@quorvex/rules/pay/salaryCalculator";
import { resolveVeteranCategory } from "@quorvex/rules/pay/veteranCategory";
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";

type Entered = number | null;

/** The tax weeks or tax months in one pay period. */
export const PERIOD_LENGTH = {
  W1: 1,
  W2: 2,
  W4: 4,
  M1: 1,
  M3: 3,
  M6: 6,
  MA: 12,
} as const satisfies Partial<Record<PayFrequency, number>>;
export type Frequency = keyof typeof PERIOD_LENGTH;

export const isWeekly = (freq: Frequency): boolean => freq.startsWith("W");

export const PAY_DEFAULTS = {
  gross: 1800 as Entered,
  freq: "M1" as Frequency,
  employeePercent: 5 as Entered,
  employerPercent: 3 as Entered,
  optOut: true,
  taxCode: "",
  category: "A",
  veteranStart: "2025-07-01",
  basis: "nonCumulative" as "nonCumulative" | "cumulative",
  periodNumber: 1 as Entered,
  grossToDate: 0 as Entered,
};

/** The pay and tax before this payment, as if the earlier pay had been taxed cumulatively one pay period ago. */
function yearToDate(input: typeof PAY_DEFAULTS, taxCode: string, config: TaxYearConfig) {
  const { freq } = input;
  const periodNumber = Math.min(input.periodNumber || 1, isWeekly(freq) ? 52 : 12);
  const grossPayYTD = Math.max(0, (input.grossToDate ?? 0) - (input.gross ?? 0));
  const previous = periodNumber - PERIOD_LENGTH[freq];
  const earlier = {
    salary: grossPayYTD,
    freq,
    taxCode,
    basisNonCumulative: false,
    periodNumber: previous,
  };
  const taxPaidYTD =
    previous >= 1 ? calculateIncomeTax({ ...earlier, grossPayYTD: 0, taxPaidYTD: 0 }, config) : 0;
  return { basisNonCumulative: false, periodNumber, grossPayYTD, taxPaidYTD };
}

function nicBandOf(gross: number, freq: Frequency, config: TaxYearConfig) {
  const { PT, UEL } = getNicThresholds(freq, config.nic);
  if (Math.floor(gross) <= PT) return "belowPT";
  return Math.floor(gross) <= UEL ? "PTtoUEL" : "aboveUEL";
}

export function calculatePay(input: typeof PAY_DEFAULTS, config: TaxYearConfig, today: Day) {
  const { freq, optOut } = input;
  const grossSalary = input.gross ?? 0;
  const typedCode = normaliseTaxCode(input.taxCode);
  const taxCode = typedCode.ok ? typedCode.code : "NT";
  const categoryLetter = resolveVeteranCategory(input.category, input.veteranStart, today);
  const figures = calculateCompleteSalary(
    {
      grossSalary,
      freq,
      optOut,
      taxCode,
      categoryLetter,
      employeePensionRate: (input.employeePercent ?? 0) / 100,
      employerPensionRate: (input.employerPercent ?? 0) / 100,
      ...(input.basis === "cumulative"
        ? yearToDate(input, taxCode, config)
        : { basisNonCumulative: true }),
    },
    config,
  );
  return {
    ...figures,
    categoryLetter,
    hasTaxCode: typedCode.ok,
    band: nicBandOf(grossSalary, freq, config),
  } as const;
}

const BANDS = [
  "starter",
  "basic",
  "intermediate",
  "higher",
  "advanced",
  "additional",
  "top",
] as const;
/** From here on a limit is an income; lower limits are widths above the personal allowance. */
const ALLOWANCE_WITHDRAWN_AT = 125_140;

/** Such as "20% Basic (£12,571-£50,270)". */
export function bandRows(bands: RestOfUkBands | ScottishBands): string[] {
  const rates: Partial<Record<string, number>> = bands.rates;
  const limits = bands as unknown as Partial<Record<string, number>>;
  const pounds = (amount: number): string => `£${amount.toLocaleString("en-GB")}`;
  const rows: string[] = [];
  let start = bands.personalAllowance + 1;
  for (const band of BANDS) {
    const [rate, limit] = [rates[band], limits[`${band}BandLimit`]];
    if (rate === undefined) continue;
    const title = `${Math.round(rate * 100)}% ${band.charAt(0).toUpperCase()}${band.slice(1)}`;
    if (!limit) return [...rows, `${title} (${pounds(start)}+)`];
    const end = limit >= ALLOWANCE_WITHDRAWN_AT ? limit : bands.personalAllowance + limit;
    rows.push(`${title} (${pounds(start)}-${pounds(end)})`);
    start = end + 1;
  }
  return rows;
}

export const HOLIDAY_DEFAULTS = {
  workerType: "irregular_hours" as "irregular_hours" | "regular",
  hoursWorked: 68 as Entered,
  hourlyRate: 12.71 as Entered,
  weeks: 5.6 as Entered,
  hoursTaken: 0 as Entered,
  monthlySalary: 2500 as Entered,
  weeklyHours: 37.5 as Entered,
  daysPerWeek: 5 as Entered,
  daysEmployed: null as Entered,
};

const DAYS_A_YEAR = 365;
const WEEKS_A_YEAR = 52;
/** Working Time Regulations 1998, regs 13 and 13A. */
const STATUTORY = { weeks: 5.6, maxDays: 28 };

function irregularEntitlement(input: typeof HOLIDAY_DEFAULTS, weeks: number) {
  const [hoursWorked, hourlyRate] = [input.hoursWorked ?? 0, input.hourlyRate ?? 0];
  const totalPay = toPenny(hoursWorked * hourlyRate);
  const hours = calculateHolidayAccrual(hoursWorked, weeks);
  return {
    totalPay,
    days: 0,
    hours,
    hourlyRate,
    rolledUp: calculateRolledUpHolidayPay(totalPay, weeks),
  };
}

function regularEntitlement(input: typeof HOLIDAY_DEFAULTS, weeks: number) {
  const weeklyHours = input.weeklyHours ?? 0;
  const daysPerWeek = Math.min(input.daysPerWeek ?? 0, 7);
  const yearDays = Math.min(
    weeks * daysPerWeek,
    weeks <= STATUTORY.weeks ? STATUTORY.maxDays : Infinity,
  );
  const daysEmployed = input.daysEmployed ?? DAYS_A_YEAR;
  const days =
    daysEmployed < DAYS_A_YEAR ? calculateProRatedHoliday(yearDays, daysEmployed) : yearDays;
  const hours = daysPerWeek > 0 ? toPenny((days * weeklyHours) / daysPerWeek) : 0;
  const weeklyPay = ((input.monthlySalary ?? 0) * 12) / WEEKS_A_YEAR;
  return {
    totalPay: 0,
    days,
    hours,
    hourlyRate: weeklyHours > 0 ? weeklyPay / weeklyHours : 0,
    rolledUp: 0,
  };
}

/** Null if the holiday weeks leave no working week. */
export function calculateHoliday(input: typeof HOLIDAY_DEFAULTS) {
  const [weeks, hoursTaken] = [input.weeks ?? 0, input.hoursTaken ?? 0];
  if (weeks >= WEEKS_A_YEAR) return null;
  const isIrregular = input.workerType === "irregular_hours";
  const entitlement = (isIrregular ? irregularEntitlement : regularEntitlement)(input, weeks);
  const { hours, hourlyRate, rolledUp } = entitlement;
  const ofHours = calculatePaymentInLieu(hours, hoursTaken, hourlyRate);
  const inLieu = isIrregular && hoursTaken === 0 ? rolledUp : ofHours;
  return {
    ...entitlement,
    hoursDue: Math.max(0, hours - hoursTaken),
    inLieu,
    /** The rolled-up pay is a share of the pay, and the hours shown are whole ones. */
    isUnrounded: inLieu !== ofHours,
  };
}
