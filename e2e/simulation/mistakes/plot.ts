/** What can go wrong in an office. Every event stands for itself, so a story can be played without any of them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Group, Person } from "../story.ts";

/** Values of the employee form. */
export type Fields = Readonly<Record<string, unknown>>;

export interface Job {
  /** Two jobs can be those of one person. */
  human: number;
  person: Person;
  /** For somebody who is paid neither monthly nor weekly. */
  frequency?: "IR" | "MA";
  /** Right values that the form has beside those of `person`. */
  also?: Fields;
}

export type HmrcAnswer = "accepted" | "rejected" | "lost";

interface Of {
  /** The job's number. */
  who: number;
}

export type Mishap = { day: Day } &
  /** With `typed`, some values are wrong. */
  (
    | (Of & { kind: "hired"; job: Job; typed?: Fields })
    /** A value of the record is wrong from now on. The clerk can overlook what the review says of it. */
    | (Of & { kind: "mistyped"; typed: Fields; isOverlooked?: true })
    /** Somebody notices, and the clerk enters the right values. */
    | (Of & { kind: "corrected" })
    /** Something has really changed. */
    | (Of & { kind: "changed"; fields: Fields })
    /** With `typed`, the clerk enters another last day. */
    | (Of & { kind: "left"; lastDay: Day; typed?: Day })
    /** The leaving was a mistake. */
    | (Of & { kind: "stayed" })
    | (Of & { kind: "bonus"; payday: Day; pounds: number })
    /** Medical cover, which goes through the payroll from 6 April 2027. Pounds a month. */
    | (Of & { kind: "covered"; pounds: number })
    /** In place of the usual hours. */
    | (Of & { kind: "hours"; payday: Day; hours: number })
    /** Casual work that is paid on a day of its own. */
    | (Of & { kind: "worked"; payday: Day; pounds: number })
    /** Casual work becomes a permanent job with a monthly salary. */
    | (Of & { kind: "permanent"; from: Day; yearly: number })
    /** The payday's run is made. With `typed`, it has another date, and with `without` it leaves somebody out. */
    | { kind: "made"; group?: Group; payday: Day; typed?: Day; without?: number }
    /** Whoever was left out gets a run of their own for that payday. */
    | (Of & { kind: "added"; payday: Day })
    /** In place of a run that HMRC doesn't have, the clerk makes a new one and types everything again. */
    | { kind: "typedAnew"; payday: Day }
    /** The clerk chooses “Make again” for a run that HMRC doesn't have, and is called away. */
    | { kind: "closed"; payday: Day }
    /** The runs that are ready go to HMRC. It can reject them for a reason of its own, or its answer is lost. */
    | { kind: "sent"; fate?: HmrcAnswer }
    /** The clerk deals with every run that HMRC doesn't have. */
    | { kind: "tidied" }
    | { kind: "yearEnd"; year: number }
  );

export type MishapOf<Kind extends Mishap["kind"]> = Extract<Mishap, { kind: Kind }>;

export interface Plot {
  seed: number;
  themes: readonly string[];
  events: readonly Mishap[];
}
