/** Pay frequencies and the period identity that every payroll carries. */

/** A calendar day, "YYYY-MM-DD". Sorting these strings sorts the days. */
export type Day = string;

/** The two last digits of a tax year's calendar years, "26-27" for 6 April 2026 to 5 April 2027. */
export type TaxYearLabel = string;

/** HMRC's pay frequencies: weekly, 2- and 4-weekly, monthly, quarterly, half-yearly, annual, irregular, one-off. */
export type PayFrequency = "W1" | "W2" | "W4" | "M1" | "M3" | "M6" | "MA" | "IR" | "IO";

export type PeriodBasis = "week" | "month";

export interface DayRange {
  start: Day;
  end: Day;
}

/** Which period a payroll belongs to; stored on it and only made by `buildPeriodIdentity`. */
export interface PeriodIdentity extends DayRange {
  taxYear: TaxYearLabel;
  taxYearStart: number;
  freq: PayFrequency;
  basis: PeriodBasis;
  /** The number of the PAYE table, which the FPS reports as WeekNo or MonthNo. */
  number: number;
  /** A payday in week 53, 54 or 56. */
  extra: boolean;
  source: string;
}
