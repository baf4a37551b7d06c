/** The input of the company deadline rules, and what each rule finds. */
import type { DeadlineCode } from "@quorvex/contracts/notificationCodes";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Paydays } from "../calendar/payPeriodDue.ts";
import { isPaidAgain } from "../rti/schemeCeased.ts";
import type { CompanyFamily, Urgency, Worded } from "./ruleItem.ts";

/** Months are tax months. */
export interface YearFacts {
  /** With a pay run, sent or not. */
  anyFpsMonths: readonly number[];
  acceptedFpsMonths: readonly number[];
  /** The first month with a pay run here. */
  firstMonth: number | null;
  hadAcceptedFps: boolean;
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
    /** The day on which the PAYE scheme ceased. */
    ceasedDate: Day | null;
    /** The one tax month in which an annual scheme pays. */
    annualPayMonth: number | null;
    payeQuarterly: boolean;
    /** Somebody is paid quarterly or less often. */
    infrequentPay: boolean;
  };
  /** By start year: the current tax year and the one before. */
  years: Readonly<Record<number, GivenYear>>;
  batches: readonly RunFacts[];
  /** The last paydays of each pay frequency among current employees. */
  paydays: Paydays;
  /**
   * Since the scheme ceased or a period of inactivity began, the days on which people got more than bonuses. None once nobody
   * works there.
   */
  paidOn: readonly Day[];
  /** Only the last payday of each frequency is known, so nobody can say whether an earlier one was missed. */
  isLastOnly?: boolean;
}

type Loose<T> = { [Name in keyof T]?: T[Name] | null | undefined };

/** Whatever a caller leaves out counts as empty, false or null. */
export type GivenYear = {
  [Name in keyof YearFacts]?:
    | (YearFacts[Name] extends readonly number[] ? Iterable<number> : YearFacts[Name])
    | null
    | undefined;
};

export type GivenFacts = Pick<CompanyFacts, "today"> &
  Loose<Pick<CompanyFacts, "years" | "batches" | "paydays" | "paidOn">> & {
    company: Pick<CompanyFacts["company"], "_id" | "name"> & Loose<CompanyFacts["company"]>;
    /** The last payday of each pay frequency, for callers that don't give `paydays`. */
    freqLast?: Readonly<Partial<Record<PayFrequency, Day | null>>> | null;
  };

export type Finding = Worded<DeadlineCode, "company"> & {
  family: CompanyFamily;
  /** The part of the item's key that follows the family and the company id. */
  rest: string | number;
  urgency: Urgency;
  dueDate?: Day;
};

export const TAX_MONTHS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12] as const;

function completeYear(given: GivenYear): YearFacts {
  const anyFpsMonths = [...(given.anyFpsMonths ?? [])];
  const acceptedFpsMonths = [...(given.acceptedFpsMonths ?? [])];
  return {
    anyFpsMonths,
    acceptedFpsMonths,
    firstMonth: given.firstMonth ?? TAX_MONTHS.find((one) => anyFpsMonths.includes(one)) ?? null,
    hadAcceptedFps: given.hadAcceptedFps || acceptedFpsMonths.length > 0,
    epsCover: [...(given.epsCover ?? [])],
    levyLiable: given.levyLiable ?? false,
    levySentUpTo: given.levySentUpTo ?? 0,
    recoveryDue: given.recoveryDue ?? {},
    finalSent: given.finalSent ?? false,
    eaClaimed: given.eaClaimed ?? false,
    serSet: given.serSet ?? false,
    hasBenefits: given.hasBenefits ?? false,
  };
}

export function completeFacts(given: GivenFacts): CompanyFacts {
  const { company, freqLast } = given;
  const last = Object.entries(freqLast ?? {}).map(([freq, day]) => [freq, day ? [day] : []]);
  return {
    today: given.today,
    company: {
      _id: company._id,
      name: company.name,
      ceasedDate: company.ceasedDate ?? null,
      annualPayMonth: company.annualPayMonth ?? null,
      payeQuarterly: company.payeQuarterly ?? false,
      infrequentPay: company.infrequentPay ?? false,
    },
    years: given.years ?? {},
    batches: given.batches ?? [],
    paydays: given.paydays ?? (Object.fromEntries(last) as Paydays),
    paidOn: given.paidOn ?? [],
    isLastOnly: !given.paydays,
  };
}

export function yearOf({ years }: CompanyFacts, startYear: number): YearFacts {
  return completeYear(years[startYear] ?? {});
}

export function wasPaidIn(facts: CompanyFacts, startYear: number): boolean {
  const { firstMonth, hadAcceptedFps } = yearOf(facts, startYear);
  return firstMonth !== null || hadAcceptedFps;
}

/** Whether the scheme had ceased before this day, and nobody was paid again by `until`. */
export function hasCeasedBefore(
  {
    company: { ceasedDate },
    paidOn,
  }: { company: Pick<CompanyFacts["company"], "ceasedDate"> } & Pick<CompanyFacts, "paidOn">,
  day: Day,
  until = day,
): boolean {
  return ceasedDate !== null && ceasedDate < day && !isPaidAgain(ceasedDate, until, paidOn);
}

/** Reminders about last year's EPS months and the new-year tasks continue until the first quarter ends. */
export function isInFirstQuarter(today: Day, startYear: number): boolean {
  return today <= `${startYear}-07-05`;
}
