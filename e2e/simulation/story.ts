/**
 * The story of a small employer in two tax years, drawn from a seed. It knows what can happen, not what is right.
 * Every event stands for itself, so a story can still be played if any of them is left out.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import {
  type Employer,
  type EmployerName,
  EMPLOYERS,
  FIRST_YEAR,
  monthlyPaydays,
  weekdaysAtEdge,
  YEARS,
} from "./employer.ts";

export type Group = "M1" | "W1";
export type BasicPay =
  | { type: "fixed"; yearly: number }
  /** The usual hours of a pay period. */
  | { type: "hourly"; rate: number; hours: number };

/** Paid elsewhere earlier in the tax year. Pounds. */
export interface EarlierPay {
  pay: number;
  tax: number;
}

export interface Person {
  group: Group;
  pay: BasicPay;
  born: Day;
  startedOn: Day;
  /** Starters only: the statement of HMRC's checklist, or the figures of a P45. */
  declaration?: "A" | "B" | "C";
  p45?: EarlierPay;
  /** What the payroll software before this one paid in the first months of the year. */
  opening?: EarlierPay & { months: number; ni: number; lastPayday: Day };
  letter: "A" | "C" | "J" | "M";
  loan?: "01" | "02" | "postgraduate";
  isDirector?: boolean;
}

export const ITEMS = ["bonus", "overtimePay", "commission", "courtOrder"] as const;
export type Item = (typeof ITEMS)[number];

/** Maternity, adoption, paternity, shared parental, bereavement and neonatal care, with their weeks. */
export const LEAVES = { smp: 39, sap: 39, spp: 2, shpp: 12, spbp: 2, sncp: 4 } as const;
export type Leave = keyof typeof LEAVES;

/**
 * Where the hours of a payment come from. Only a file can have overtime, which is left out unless the clerk has said
 * what that column is.
 */
export type HoursSource = "typed" | "file" | "mapped file" | "phone";

interface Of {
  /** The employee's number. */
  who: number;
}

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
  | (Of & { kind: "leave"; type: Leave; start: Day; awe: number })
  /** Paid monthly from now on, and no longer weekly. */
  | (Of & { kind: "paidMonthly" })
  /** The weekdays worked, 0 for Sunday. */
  | (Of & { kind: "newWeekdays"; weekdays: readonly number[] })
  /** The hours or the salary really due for the payday's period, in place of the usual ones. */
  | (Of & { kind: "hours"; payday: Day; hours: number; overtime?: number; source: HoursSource })
  | (Of & { kind: "salary"; payday: Day; pounds: number })
  | (Of & { kind: "typed"; payday: Day; item: Item; pounds: number })
  | { kind: "payday"; group: Group; payday: Day; fate: Fate }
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

/** `day` is when the office enters it. */
export type Event = { day: Day } & Happening;

export interface Story {
  seed: number;
  employer: EmployerName;
  themes: readonly string[];
  events: readonly Event[];
}

/** A small random number generator (mulberry32): the same seed always tells the same story. */
export function diceOf(seed: number) {
  let state = seed >>> 0;
  const next = (): number => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  /** Both ends are included. */
  const whole = (from: number, to: number) => from + Math.floor(next() * (to - from + 1));
  return {
    whole,
    chance: (share: number) => next() < share,
    pick: <One>(from: readonly One[]): One => {
      const one = from[whole(0, from.length - 1)];
      if (one === undefined) throw new RangeError("nothing to pick from");
      return one;
    },
  };
}
export type Dice = ReturnType<typeof diceOf>;

const FIRST_DAY = taxYearFromStart(FIRST_YEAR).start;
/** A Monday. */
const SEASON_START = `${FIRST_YEAR + 1}-02-01`;
const OFFICE_DAYS_BEFORE = 2;

/** Most employers pay calendar months. */
function employerOf(seed: number): EmployerName {
  const { chance, pick } = diceOf(seed + 1_000_000_000);
  if (chance(0.7)) return pick(["28th", "month's end"]);
  return chance(0.7) ? "10th for the month before" : "tax months";
}

/**
 * Weekly staff work for a season, across a change of tax year: two years of them would take most of a story's time. They
 * are paid on one weekday from Friday to Monday, and Mondays have a week 53.
 */
function weeklyPaydays(seed: number): Day[] {
  const first = addDays(SEASON_START, 7 - (seed % 4));
  return Array.from({ length: 26 }, (_, week) => addDays(first, 7 * week));
}

/** The staff at the start of the story. */
function staffOf(dice: Dice, count: number, seasonStart: Day, needsWeekly: boolean): Person[] {
  // Weekly staff have four times as many paydays, so only some stories have them.
  const weeklyShare = dice.chance(0.25) || needsWeekly ? 0.3 : 0;
  return Array.from({ length: count }, (): Person => {
    const kind = dice.whole(1, 10);
    const group = dice.chance(weeklyShare) ? "W1" : "M1";
    const isHourly = group === "W1" || dice.chance(0.3);
    const pay: BasicPay = isHourly
      ? {
          type: "hourly",
          rate: dice.pick([13.1, 14, 15.75, 18.4]),
          hours: group === "W1" ? dice.pick([20, 37.5]) : dice.pick([40, 130, 162.5]),
        }
      : { type: "fixed", yearly: dice.pick([16_000, 24_000, 30_000, 36_000, 43_210, 65_000]) };
    return {
      group,
      pay,
      born: kind === 1 ? "1955-03-02" : kind === 2 ? "2008-01-20" : "1988-06-14",
      letter: kind === 1 ? "C" : kind === 2 ? "M" : kind === 3 ? "J" : "A",
      startedOn: group === "M1" ? "2021-09-01" : seasonStart,
      ...(group === "W1" && { declaration: "A" }),
      ...(kind === 4 && { loan: "02" }),
      ...(kind === 5 && { loan: "01" }),
      ...(kind === 6 && { loan: "postgraduate" }),
      ...(kind === 7 && !isHourly && { isDirector: true }),
    };
  });
}

interface Stage {
  dice: Dice;
  employer: Employer;
  staff: readonly Person[];
  /** True if these days overlap no earlier absence of this person. They are then taken. */
  takeDays: (who: number, start: Day, end: Day) => boolean;
  paydays: Readonly<Record<Group, readonly Day[]>>;
  /** True once for each person. */
  leaves: (who: number) => boolean;
  /** True once for each payment: its basic pay is entered in one way only. */
  hasOwnPay: (who: number, payday: Day) => boolean;
  /** A new employee's number. */
  newcomer: () => number;
  /** Often the first or the last working day of the day's month: people start and leave then. */
  nearMonthEdge: (day: Day, edge: "first" | "last") => Day;
}

/** A theme's events; each call draws a few more. */
type Theme = (stage: Stage) => Event[];

/** Somebody of the first staff, and one of their paydays. */
function someday({ dice, staff, paydays }: Stage) {
  const who = dice.whole(0, staff.length - 1);
  const group = staff[who]?.group ?? "M1";
  const payday = dice.pick(paydays[group].slice(1));
  return { who, group, payday, office: addDays(payday, -OFFICE_DAYS_BEFORE) };
}

/** A leave that is entered this many days after its start. */
function leaveIn(stage: Stage, types: readonly Leave[], known: number): Event[] {
  const { who, payday } = someday(stage);
  const person = stage.staff[who];
  const type = stage.dice.pick(types);
  const start = stage.nearMonthEdge(addDays(payday, stage.dice.whole(-25, 8)), "first");
  const isEligible = person && person.born > "1980" && aweOf(person) >= LOWER_EARNINGS_LIMIT;
  if (!isEligible || !stage.takeDays(who, start, addDays(start, 600))) return [];
  return [{ day: addDays(start, known), kind: "leave", who, type, start, awe: aweOf(person) }];
}

/** Close to the usual hours, above and below. */
const hoursOf = ({ dice }: Stage, { hours }: Extract<BasicPay, { type: "hourly" }>) =>
  Math.round(hours * dice.whole(30, 115)) / 100;

const earlierPay = (dice: Dice): EarlierPay => {
  const pay = dice.whole(2_000, 9_000);
  return { pay, tax: Math.round(pay * 12) / 100 };
};

/** A month's pay from other software, with its tax on the code 1257L and the employee's NICs. */
const OPENING_MONTHLY = 2_500;
const OPENING_TAX = 290.2;
const OPENING_NI = 116.16;

const raised = (pay: BasicPay, percent: number): BasicPay => {
  const factor = 1 + percent / 100;
  return pay.type === "fixed"
    ? { ...pay, yearly: Math.round(pay.yearly * factor) }
    : { ...pay, rate: Math.round(pay.rate * factor * 100) / 100 };
};

/** Whoever earns less has no statutory leave pay. Pence a week. */
const LOWER_EARNINGS_LIMIT = 12_900;

/** Average weekly earnings in pence. */
export function aweOf({ pay, group }: Person): number {
  const yearly =
    pay.type === "fixed" ? pay.yearly : pay.rate * pay.hours * (group === "M1" ? 12 : 52);
  return Math.round((yearly * 100) / 52);
}

/** A sickness of up to five weeks, with what the office needs to record it. */
function sicknessIn(stage: Stage) {
  const { dice, staff, takeDays } = stage;
  const { who, office } = someday(stage);
  const person = staff[who];
  const start = addDays(office, dice.whole(-20, 10));
  const end = addDays(start, dice.chance(0.7) ? dice.whole(0, 9) : dice.whole(10, 35));
  if (!person || !takeDays(who, start, end)) return null;
  return { who, start, end, awe: aweOf(person) };
}

export const THEMES = {
  starters: ({ dice, newcomer, paydays, nearMonthEdge }) => {
    const someDay = addDays(dice.pick(paydays.M1.slice(0, -1)), dice.whole(-25, 8));
    const startedOn = nearMonthEdge(someDay, "first");
    const form = dice.pick(["A", "B", "C", "P45"] as const);
    const pay: BasicPay = dice.chance(0.7)
      ? { type: "fixed", yearly: dice.pick([21_000, 28_000, 39_500]) }
      : { type: "hourly", rate: 14.2, hours: 150 };
    const person: Person = {
      group: "M1",
      pay,
      born: "1995-10-02",
      startedOn,
      ...(form === "P45" ? { p45: earlierPay(dice) } : { declaration: form }),
      letter: "A",
    };
    const who = newcomer();
    const day = addDays(startedOn, dice.pick([-3, 0, 0, 6]));
    const hired: Event = { day, kind: "hired", who, person };
    // The ledger doesn't know the sick pay of the years before.
    if (dice.chance(0.7) || startedOn < FIRST_DAY) return [hired];
    const start = addDays(startedOn, dice.whole(0, 10));
    const end = addDays(start, dice.whole(0, 4));
    const noted = addDays(end, dice.pick([7, 7, 30, 50]));
    return [hired, { day: noted, kind: "sick", who, start, end, awe: aweOf(person) }];
  },

  /** People whom other software has paid in the first months of this tax year. */
  movedFromElsewhere: ({ dice, newcomer, paydays }) => {
    const months = dice.whole(1, 5);
    const person: Person = {
      group: "M1",
      pay: { type: "fixed", yearly: 12 * OPENING_MONTHLY },
      born: "1979-04-11",
      startedOn: "2019-03-04",
      opening: {
        months,
        lastPayday: paydays.M1[months - 1] ?? "",
        pay: OPENING_MONTHLY * months,
        tax: Math.round(OPENING_TAX * months * 100) / 100,
        ni: Math.round(OPENING_NI * months * 100) / 100,
      },
      letter: "A",
    };
    const day = addDays(paydays.M1[months] ?? "", -10);
    if (dice.chance(0.7)) return [];
    const who = newcomer();
    const hired: Event = { day, kind: "hired", who, person };
    if (dice.chance(0.5)) return [hired];
    const start = addDays(paydays.M1[months - 1] ?? "", dice.whole(1, 45));
    const end = addDays(start, dice.whole(0, 8));
    const noted = end < day ? day : addDays(end, 1);
    return [hired, { day: noted, kind: "sick", who, start, end, awe: aweOf(person) }];
  },

  leavers: (stage) => {
    const { who, payday } = someday(stage);
    if (!stage.leaves(who)) return [];
    const lastDay = stage.nearMonthEdge(addDays(payday, stage.dice.whole(-20, 12)), "last");
    if (lastDay < (stage.staff[who]?.startedOn ?? "")) return [];
    const known = addDays(lastDay, stage.dice.pick([-14, -14, 0, 3]));
    // The FPS of a payday after the last day ends the employment. Who pays the month before enters the leaving after it.
    const isLastButOne = (day: Day) =>
      stage.employer.salaryFor === "last month" &&
      day >= lastDay &&
      day.slice(0, 7) === lastDay.slice(0, 7);
    const lastButOne = stage.paydays.M1.find(isLastButOne) ?? "";
    return [{ day: known > lastButOne ? known : lastButOne, kind: "left", who, lastDay }];
  },

  newTaxCodes: (stage) => {
    const { who, office } = someday(stage);
    const [code, isNonCumulative] = stage.dice.pick([
      ["1100L", false],
      ["1257L", false],
      ["1257L", true],
      ["BR", true],
      ["830L", false],
    ] as const);
    return [{ day: addDays(office, -1), kind: "newTaxCode", who, code, isNonCumulative }];
  },

  /** Recorded when the person is back. */
  sickness: (stage) => {
    const sick = sicknessIn(stage);
    return sick ? [{ day: addDays(sick.end, 1), kind: "sick", ...sick }] : [];
  },

  lateSickness: (stage) => {
    const sick = sicknessIn(stage);
    return sick ? [{ day: addDays(sick.end, stage.dice.whole(5, 45)), kind: "sick", ...sick }] : [];
  },

  /** Recorded on the first day, and ended when the person is back. */
  openSickness: (stage) => {
    const sick = sicknessIn(stage);
    if (!sick) return [];
    return [
      { day: sick.start, kind: "sick", ...sick, end: null },
      { day: addDays(sick.end, 1), kind: "sick", ...sick },
    ];
  },

  deletedSickness: (stage) => {
    const sick = sicknessIn(stage);
    if (!sick) return [];
    const { who, start, end } = sick;
    return [
      { day: addDays(end, 1), kind: "sick", ...sick },
      { day: addDays(end, stage.dice.whole(2, 40)), kind: "notSick", who, start },
    ];
  },

  leaves: (stage) => leaveIn(stage, Object.keys(LEAVES) as Leave[], -14),

  /** Entered after it began, so that its first days have been paid as usual. */
  lateLeaves: (stage) => leaveIn(stage, ["smp", "sap", "sncp"], stage.dice.whole(0, 45)),

  newWeekdays: (stage) => {
    const { who, office } = someday(stage);
    const weekdays = stage.dice.pick([
      [2, 3, 4, 5, 6],
      [1, 2, 3],
      [1, 2, 3, 4, 5],
    ]);
    return [{ day: addDays(office, -1), kind: "newWeekdays", who, weekdays }];
  },

  /** Hours, or the salary of a month that wasn't worked in full. */
  typedPay: (stage) => {
    const { who, payday, office } = someday(stage);
    const pay = stage.staff[who]?.pay;
    if (!pay || !stage.hasOwnPay(who, payday)) return [];
    if (pay.type === "fixed") {
      const pounds = Math.round((pay.yearly / 12) * stage.dice.whole(40, 110)) / 100;
      return [{ day: office, kind: "salary", who, payday, pounds }];
    }
    return [
      { day: office, kind: "hours", who, payday, hours: hoursOf(stage, pay), source: "typed" },
    ];
  },

  /** The employer's file has everybody who is paid by the hour, or leaves somebody out. */
  hoursFiles: (stage) => {
    const { dice, staff } = stage;
    const payday = dice.pick(stage.paydays.M1.slice(1));
    const hasOvertime = dice.chance(0.6);
    const source = dice.pick(["file", "mapped file"] as const);
    const [day, isWhole] = [addDays(payday, -OFFICE_DAYS_BEFORE), dice.chance(0.7)];
    return staff.flatMap(({ pay, group }, who): Event[] => {
      if (pay.type === "fixed" || group !== "M1" || (!isWhole && dice.chance(0.5))) return [];
      if (!stage.hasOwnPay(who, payday)) return [];
      const overtime = hasOvertime ? dice.whole(0, 12) : undefined;
      const hours = hoursOf(stage, pay);
      return [{ day, kind: "hours", who, payday, hours, source, ...(overtime && { overtime }) }];
    });
  },

  /** Entered on the employer's phone, and sometimes only after the payday. */
  phoneHours: (stage) => {
    const { who, group, payday, office } = someday(stage);
    const pay = stage.staff[who]?.pay;
    if (pay?.type !== "hourly" || !stage.hasOwnPay(who, payday)) return [];
    const day = addDays(office, stage.dice.pick([-3, -1, 0, 4]));
    // Late hours leave out sick days that nobody has recorded yet, and only the clerk could tell which.
    const { start, end } = periodRange(payday, group);
    if (day > payday && !stage.takeDays(who, start, end)) return [];
    return [{ day, kind: "hours", who, payday, hours: hoursOf(stage, pay), source: "phone" }];
  },

  skippedPaydays: ({ dice, paydays }) => {
    // Nobody can tell a skipped first payday from one that other software has paid.
    const payday = dice.pick(paydays.M1.slice(1));
    const day = addDays(payday, -OFFICE_DAYS_BEFORE);
    return dice.chance(0.3) ? [{ day, kind: "payday", group: "M1", payday, fate: "skipped" }] : [];
  },

  paidMonthly: (stage) => {
    const { who, office, group } = someday(stage);
    const isFirst = group === "W1" && stage.hasOwnPay(who, "paidMonthly");
    return isFirst ? [{ day: addDays(office, 5), kind: "paidMonthly", who }] : [];
  },

  /** From a salary to hours, or back. */
  newPayTypes: (stage) => {
    const { who, office, group } = someday(stage);
    const pay: BasicPay =
      stage.staff[who]?.pay.type === "fixed"
        ? { type: "hourly", rate: 15.5, hours: 140 }
        : { type: "fixed", yearly: 27_000 };
    return group === "M1" ? [{ day: addDays(office, -1), kind: "newPay", who, pay }] : [];
  },

  rises: (stage) => {
    const { who, office } = someday(stage);
    const pay = stage.staff[who]?.pay;
    const percent = stage.dice.whole(2, 30);
    return pay
      ? [{ day: addDays(office, -1), kind: "newPay", who, pay: raised(pay, percent) }]
      : [];
  },

  newHours: (stage) => {
    const { who, office } = someday(stage);
    const pay = stage.staff[who]?.pay;
    if (pay?.type !== "hourly") return [];
    const hours = hoursOf(stage, pay);
    return [{ day: addDays(office, -1), kind: "newPay", who, pay: { ...pay, hours } }];
  },

  extras: (stage) => {
    const { who, payday, office } = someday(stage);
    const person = stage.staff[who];
    const item = stage.dice.pick(ITEMS);
    const pounds = stage.dice.whole(1_000, 60_000) / 100;
    if (!person || item !== "courtOrder") {
      return [{ day: office, kind: "typed", who, payday, item, pounds }];
    }
    // Two court orders leave some of the pay, also in a month on sick pay.
    const weeks = person.group === "M1" ? 4 : 1;
    const most = Math.min(40 * weeks, Math.floor((aweOf(person) * weeks) / 400));
    return [{ day: office, kind: "typed", who, payday, item, pounds: Math.min(pounds, most) }];
  },

  failedRuns: ({ dice, paydays }) => {
    const group = dice.pick(["M1", "M1", "W1"] as const);
    const payday = dice.pick(paydays[group]);
    const fate = dice.pick([
      "discarded, made again",
      "discarded, typed anew",
      "rejected, made again",
      "rejected, typed anew",
    ] as const);
    return [{ day: addDays(payday, -OFFICE_DAYS_BEFORE), kind: "payday", group, payday, fate }];
  },
} satisfies Record<string, Theme>;
export type ThemeName = keyof typeof THEMES;

const ROUNDS = 8;

/** New sicknesses come after the end of the one before, and the day's pay runs last. */
function placeInDay(event: Event): number {
  if (event.kind === "payday") return 2;
  return event.kind === "sick" && event.end === null ? 1 : 0;
}

/** Stable: what was entered first on a day stays first. */
export function inOrder(events: readonly Event[]): Event[] {
  return events.toSorted((a, b) => a.day.localeCompare(b.day) || placeInDay(a) - placeInDay(b));
}

export interface StoryOptions {
  seed: number;
  people?: number;
  /** One at random if it isn't given. */
  employer?: EmployerName;
  /** Three or four at random if they aren't given. */
  themes?: readonly ThemeName[];
}

export function storyOf({ seed, people = 12, themes, ...options }: StoryOptions): Story {
  const dice = diceOf(seed);
  const all = Object.keys(THEMES) as ThemeName[];
  const drawn = Array.from({ length: 4 }, () => dice.pick(all));
  const chosen = themes ?? [...new Set(drawn)];
  const { employer = employerOf(seed) } = options;
  const paydays = { M1: monthlyPaydays(EMPLOYERS[employer]), W1: weeklyPaydays(seed) };
  const seasonStart = periodRange(paydays.W1[0] ?? SEASON_START, "W1").start;
  const staff = staffOf(dice, people, seasonStart, chosen.includes("paidMonthly"));
  let next = staff.length;
  const newcomer = () => next++;
  const taken = new Map<number, { start: Day; end: Day }[]>();
  const takeDays = (who: number, start: Day, end: Day) => {
    const earlier = taken.get(who) ?? [];
    if (earlier.some((one) => start <= one.end && one.start <= end)) return false;
    taken.set(who, [...earlier, { start, end }]);
    return true;
  };
  const gone = new Set<number>();
  const leaves = (who: number) => !gone.has(who) && Boolean(gone.add(who));
  const entered = new Set<string>();
  const hasOwnPay = (who: number, payday: Day) =>
    !entered.has(who + payday) && Boolean(entered.add(who + payday));
  const nearMonthEdge: Stage["nearMonthEdge"] = (day, edge) =>
    dice.chance(0.4) ? weekdaysAtEdge(day)[edge] : day;
  const stage = {
    dice,
    employer: EMPLOYERS[employer],
    staff,
    takeDays,
    leaves,
    hasOwnPay,
    paydays,
    newcomer,
    nearMonthEdge,
  };

  const hired = staff.map((person, who): Event => ({
    day: person.group === "M1" ? FIRST_DAY : seasonStart,
    kind: "hired",
    who,
    person,
  }));
  const drawnEvents = chosen.flatMap((name): Event[] =>
    Array.from({ length: ROUNDS }, () => THEMES[name](stage)).flat(),
  );
  const special = new Map(
    drawnEvents.flatMap((event) =>
      event.kind === "payday" ? [[event.payday + event.group, event]] : [],
    ),
  );
  const newcomers = drawnEvents.flatMap((event) => (event.kind === "hired" ? event.person : []));
  const groups = (["M1", "W1"] as const).filter((group) =>
    [...staff, ...newcomers].some((one) => one.group === group),
  );
  const runs = groups.flatMap((group) =>
    paydays[group].map((payday): Event => {
      const day = addDays(payday, -OFFICE_DAYS_BEFORE);
      return (
        special.get(payday + group) ?? { day, kind: "payday", group, payday, fate: "accepted" }
      );
    }),
  );
  const hiredOn = new Map(
    hired.flatMap((event) => ("who" in event ? [[event.who, event.day]] : [])),
  );
  const leftOn = new Map(
    drawnEvents.flatMap((event) =>
      event.kind === "left"
        ? [[event.who, event.day > event.lastDay ? event.day : event.lastDay]]
        : [],
    ),
  );
  const hasFileOvertime = new Set(
    drawnEvents.flatMap((event) =>
      event.kind === "hours" && event.overtime ? [event.who + event.payday] : [],
    ),
  );
  // The wizard shows a file's overtime read-only.
  const isReadOnly = (event: Event) =>
    event.kind === "typed" &&
    event.item === "overtimePay" &&
    hasFileOvertime.has(event.who + event.payday);
  const others = drawnEvents.filter(
    (event) =>
      "who" in event &&
      !isReadOnly(event) &&
      event.day >= (hiredOn.get(event.who) ?? "") &&
      (event.kind === "left" || event.day <= (leftOn.get(event.who) ?? event.day)),
  );
  const ends = Array.from({ length: YEARS }, (_, index): Event => {
    const year = FIRST_YEAR + index;
    return { day: `${year + 1}-04-20`, kind: "yearEnd", year };
  });
  return {
    seed,
    employer,
    themes: chosen,
    events: inOrder([...hired, ...others, ...runs, ...ends]),
  };
}
