/** What can happen to a small employer. Every event stands for itself, so a story can be played without any of them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import type { EmployerName, Habits } from "./employer.ts";

export type Group = "M1" | "W1";
export type BasicPay =
  | { type: "fixed"; yearly: number }
  /** The usual hours of a pay period. */
  | { type: "hourly"; rate: number; hours: number };

/** A workplace pension: both parts in percent of the earnings that count. */
export interface Pension {
  employee: number;
  employer: number;
  relief: "net_pay" | "relief_at_source";
}

/** Paid elsewhere earlier in the tax year. Pounds. */
export interface EarlierPay {
  pay: number;
  tax: number;
}

export interface PreviousJob extends EarlierPay {
  lastDay: Day;
}

export interface OpeningPay extends EarlierPay {
  months: number;
  ni: number;
  lastPayday: Day;
  /** The part of `pay` that was statutory pay of a leave. */
  leave?: { type: Leave; pounds: number };
}

export interface Person {
  group: Group;
  pay: BasicPay;
  born: Day;
  startedOn: Day;
  /** Starters only: the statement of HMRC's checklist, or the figures of a P45. */
  declaration?: "A" | "B" | "C";
  p45?: PreviousJob;
  /** What the payroll software before this one paid in the first months of the year. */
  opening?: OpeningPay;
  /** Nobody has said yet whether the job has paid anything elsewhere since 6 April. */
  isEarlierPayOpen?: boolean;
  letter: "A" | "C" | "J" | "M";
  loan?: "01" | "02" | "postgraduate";
  isDirector?: boolean;
  /** Monday to Friday if they aren't given. */
  weekdays?: readonly number[];
  /** Paid by the hour, with the holiday pay in every payment. */
  hasRolledUpHoliday?: boolean;
  pension?: Pension;
}

export const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];

export const ITEMS = ["bonus", "overtimePay", "commission", "courtOrder", "expenses"] as const;
export type Item = (typeof ITEMS)[number];

/** Maternity, adoption, paternity, shared parental, bereavement and neonatal care, with their weeks. */
export const LEAVES = { smp: 39, sap: 39, spp: 2, shpp: 12, spbp: 2, sncp: 4 } as const;
export type Leave = keyof typeof LEAVES;

/**
 * Where the hours of a payment come from. Only a file can have overtime, which is left out unless the clerk has said
 * what that column is.
 */
export type HoursSource = "typed" | "file" | "mapped file" | "phone";

/** The last day of a leave that the previous payroll software has paid. */
export interface PaidBefore {
  lastDay: Day;
  /** False if the office leaves "Paid elsewhere up to" empty. */
  isEntered: boolean;
}

interface LeaveRecord {
  type: Leave;
  start: Day;
  /** If it ends earlier than usual. */
  end?: Day;
  /** Average weekly earnings in pence. Null if the program works them out. */
  awe: number | null;
  paidBefore?: PaidBefore;
}

interface Of {
  /** The employee's number. */
  who: number;
}

/** A payment on a day of its own. */
export type Between = Of &
  (
    | { item: "bonus" | "expenses"; pounds: number }
    /** Pay that an earlier payment had too little. It counts as salary, or as hours. */
    | { item: "owed"; pounds: number }
    /** The usual pay of a payday that had forgotten this person. */
    | { item: "forgotten"; missed: Day }
  );

export type Happening =
  | (Of & { kind: "hired"; person: Person })
  | (Of & { kind: "left"; lastDay: Day })
  | (Of & { kind: "newPay"; pay: BasicPay })
  | (Of & { kind: "newTaxCode"; code: string; isNonCumulative: boolean })
  /**
   * Recorded, or corrected: the absence that starts on this day has this end, or none while the person is still sick.
   * `awe` are the average weekly earnings in pence.
   */
  | (Of & { kind: "sick"; start: Day; end: Day | null; awe: number })
  /** The absence was a mistake. */
  | (Of & { kind: "notSick"; start: Day })
  | (Of & LeaveRecord & { kind: "leave" })
  /** More weeks of a leave for the same child, taken from this day on. The record keeps its first day. */
  | (Of & { kind: "moreWeeks"; type: Leave; start: Day; weeks: number; from: Day; more: number })
  /** HMRC's notice has a code that counts from the start of the tax year, with the pay and tax of earlier jobs. */
  | (Of & { kind: "codingNotice"; code: string; previous: PreviousJob })
  /** Hours of holiday that were taken in the time of this payment, or that are still owed on leaving. */
  | (Of & { kind: "holiday"; payday: Day; days?: number; hours: number; isOwed: boolean })
  /**
   * No salary is due on these paydays. The office tells the clerk before the first of them, unless the program has to ask
   * about that one too.
   */
  | (Of & { kind: "unpaid"; paydays: readonly Day[]; isAnnounced: boolean })
  /** Taken off the net pay of every payday from this one on. The clerk enters it again where the program asks. */
  | (Of & { kind: "standingOrder"; payday: Day; pounds: number })
  /** Nobody ticks this person on the payday. */
  | (Of & { kind: "forgotten"; payday: Day })
  /** Nothing is due on this payday, because there was no work. */
  | (Of & { kind: "noWork"; payday: Day })
  /** Paid monthly from now on, and no longer weekly. */
  | (Of & { kind: "paidMonthly" })
  /** The office says that the job has paid nothing between 6 April and the first payday here. */
  | (Of & { kind: "noEarlierPay"; year: number })
  /** Changes no payment. */
  | (Of & { kind: "newAddress"; street: string })
  /** The weekdays worked, 0 for Sunday. */
  | (Of & { kind: "newWeekdays"; weekdays: readonly number[] })
  /** The hours or the salary really due for the payday's period, in place of the usual ones. */
  | (Of & { kind: "hours"; payday: Day; hours: number; overtime?: number; source: HoursSource })
  | (Of & { kind: "salary"; payday: Day; pounds: number })
  | (Of & { kind: "typed"; payday: Day; item: Item; pounds: number })
  | { kind: "payday"; group: Group; payday: Day; fate: Fate }
  /** Some people are paid something on a day of their own, and their salary on the payday as usual. */
  | { kind: "betweenPaydays"; group: Group; payday: Day; payments: readonly Between[] }
  /** An EPS for this tax month claims the Employment Allowance, or stops the claim. */
  | { kind: "allowance"; year: number; month: number; isClaimed: boolean }
  /** Everybody's P60 is due. */
  | { kind: "yearEnd"; year: number };

/**
 * What becomes of the run: HMRC accepts it; or it's rejected or discarded first, and then made again from what was
 * entered, or typed anew. "skipped" means that nobody is paid on this payday.
 */
export type Fate =
  | "accepted"
  | "discarded, made again"
  | "discarded, typed anew"
  | "rejected, made again"
  /** The rejected run stays as it is. */
  | "rejected, typed anew"
  | "skipped";

/**
 * `day` is when the office enters it. With `duringRun`, somebody else does so while the clerk has the review of that
 * payday open.
 */
export type Event = { day: Day; duringRun?: Day } & Happening;

export type EventOf<Kind extends Event["kind"]> = Extract<Event, { kind: Kind }>;

export interface Story {
  seed: number;
  employer: EmployerName;
  habits: Habits;
  themes: readonly string[];
  events: readonly Event[];
}

/** Whoever earns less has no statutory leave pay. Pence a week. */
export const LOWER_EARNINGS_LIMIT = 12_900;

export function endOfLeave({ type, start, end }: Pick<LeaveRecord, "type" | "start" | "end">): Day {
  return end ?? addDays(start, LEAVES[type] * 7 - 1);
}

/** Average weekly earnings in pence. */
export function aweOf({ pay, group }: Person): number {
  const yearly =
    pay.type === "fixed" ? pay.yearly : pay.rate * pay.hours * (group === "M1" ? 12 : 52);
  return Math.round((yearly * 100) / 52);
}
