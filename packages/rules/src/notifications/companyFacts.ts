/** The input of the company deadline rules, and what each rule finds. */
import type { DeadlineCode } from "@quorvex/contracts/notificationCodes";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Paydays } from "../calendar/payPeriodDue.ts";
import type { CompanyFamily, Urgency, Worded } from "./ruleItem.ts";

/** Months are tax months. */
export interface YearFacts {
  /** With a pay run, sent or not. */
  anyFpsMonths: readonly number[];
  acceptedFpsMonths: readonly number[];
  /** Declared on an EPS as without payment or as inactive. */
  epsCover: readonly number[];
  levyLiable: boolean;
  /** The levy is year to date, so an EPS that carries it covers the earlier months too. */
  levySentUpTo: number;
  /** Months whose recoverable statutory pay has not been claimed. */
  recoveryDue: Readonly<Record<number, true>>;
  /** By FPS or by EPS. */
  finalSent: boolean;
  /** The Employment Allowance. */
  eaClaimed: boolean;
  /** The year's Small Employers' Relief setting is made. */
  serSet: boolean;
  /** The year has benefits that form P11D(b) reports. */
  hasBenefits: boolean;
}

export interface RunFacts {
  _id: string;
  payDate: Day;
  /** Older runs have none. */
  status?: SubmissionStatus;
  /** Set for a closed-year correction, which is sent after the run that paid the arrears. */
  correction?: { taxYear: string; sourceAcceptedOn: Day | null };
}

export interface CompanyFacts {
  today: Day;
  company: {
    _id: string;
    name: string;
    /** The bureau's own firm. Its employees are team members, who may well be paid elsewhere. */
    isBureau: boolean;
    /** The day on which the PAYE scheme ceased. */
    ceasedDate: Day | null;
    /** The one tax month in which an annual scheme pays. */
    annualPayMonth: number | null | undefined;
    payeQuarterly: boolean;
    /** Somebody is paid quarterly or less often. */
    infrequentPay: boolean;
  };
  /** By start year: the current tax year and the one before. */
  years: Readonly<Record<number, Partial<YearFacts>>>;
  batches: readonly RunFacts[];
  /** The last paydays of each pay frequency among current employees. */
  paydays: Paydays;
}

export type Finding = Worded<DeadlineCode, "company"> & {
  family: CompanyFamily;
  /** The part of the item's key that follows the family and the company id. */
  rest: string | number;
  urgency: Urgency;
  dueDate?: Day;
};

const EMPTY_YEAR: YearFacts = {
  anyFpsMonths: [],
  acceptedFpsMonths: [],
  epsCover: [],
  levyLiable: false,
  levySentUpTo: 0,
  recoveryDue: {},
  finalSent: false,
  eaClaimed: false,
  serSet: false,
  hasBenefits: false,
};

export const TAX_MONTHS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12] as const;

export function yearOf({ years }: CompanyFacts, startYear: number): YearFacts {
  return { ...EMPTY_YEAR, ...years[startYear] };
}

export function wasPaidIn(facts: CompanyFacts, startYear: number): boolean {
  const { anyFpsMonths, acceptedFpsMonths } = yearOf(facts, startYear);
  return anyFpsMonths.length > 0 || acceptedFpsMonths.length > 0;
}

export function hasCeasedBefore({ company: { ceasedDate } }: CompanyFacts, day: Day): boolean {
  return Boolean(ceasedDate && ceasedDate < day);
}

/** Reminders about last year's EPS months and the new-year tasks continue until the first quarter ends. */
export function isInFirstQuarter(today: Day, startYear: number): boolean {
  return today <= `${startYear}-07-05`;
}
