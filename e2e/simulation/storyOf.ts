/** The story of a small employer in two tax years, drawn from a seed. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { type Dice, diceOf } from "./dice.ts";
import {
  type EmployerName,
  EMPLOYERS,
  FIRST_YEAR,
  type Habits,
  monthlyPaydays,
  weekdaysAtEdge,
  YEARS,
} from "./employer.ts";
import {
  aweOf,
  type BasicPay,
  type Event,
  type EventOf,
  type Group,
  type Pension,
  type Person,
  type Story,
} from "./story.ts";
import { FIRST_DAY, OFFICE_DAYS_BEFORE, type Stage, type ThemeName, THEMES } from "./themes.ts";

/** A Monday. */
const SEASON_START = `${FIRST_YEAR + 1}-02-01`;

/** Most employers pay calendar months. */
function employerOf(seed: number): EmployerName {
  const { chance, pick } = diceOf(seed + 1_000_000_000);
  return chance(0.7)
    ? pick(["28th", "month's end"])
    : pick(Object.keys(EMPLOYERS) as EmployerName[]);
}

function habitsOf(seed: number): Habits {
  const { chance } = diceOf(seed + 2_000_000_000);
  return {
    weekInHand: chance(0.5),
    paysHmrc: chance(0.3) ? "quarterly" : "monthly",
    isSmall: chance(0.5),
  };
}

/**
 * Weekly staff work for a season, across a change of tax year: two years of them would take most of a story's time. They
 * are paid on one weekday from Friday to Monday, and Mondays have a week 53.
 */
function weeklyPaydays(seed: number): Day[] {
  const first = addDays(SEASON_START, 7 - (seed % 4));
  return Array.from({ length: 26 }, (_, week) => addDays(first, 7 * week));
}

const pensionOf = (dice: Dice): Pension => ({
  employee: dice.pick([5, 4, 8]),
  employer: dice.pick([3, 3, 5]),
  relief: dice.pick(["net_pay", "relief_at_source"]),
});

/** The staff at the start of the story. */
function staffOf(dice: Dice, count: number, seasonStart: Day, needsWeekly: boolean): Person[] {
  // Weekly staff have four times as many paydays, so only some stories have them.
  const weeklyShare = dice.chance(0.25) || needsWeekly ? 0.3 : 0;
  return Array.from({ length: count }, (): Person => {
    const kind = dice.whole(1, 10);
    const group = dice.chance(weeklyShare) ? "W1" : "M1";
    const isHourly = dice.chance(group === "W1" ? 0.6 : 0.3);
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
      ...(kind === 7 && !isHourly && group === "M1" && { isDirector: true }),
      ...(isHourly && dice.chance(0.3) && { hasRolledUpHoliday: true }),
      ...(dice.chance(0.4) && { pension: pensionOf(dice) }),
    };
  });
}

const ROUNDS = 8;

/** New sicknesses come after the end of the one before, and the day's pay runs last. */
function placeInDay(event: Event): number {
  if (event.duringRun) return 3;
  if (event.kind === "payday") return 2;
  return event.kind === "sick" && event.end === null ? 1 : 0;
}

/** Stable: what was entered first on a day stays first. */
export function inOrder(events: readonly Event[]): Event[] {
  return events.toSorted((a, b) => a.day.localeCompare(b.day) || placeInDay(a) - placeInDay(b));
}

/** The last day on which something is entered for a leaver: the last one at work, or that of the final payment's run. */
function lastEntryFor(
  { day, lastDay }: Extract<Event, { kind: "left" }>,
  group: Group,
  paydays: Stage["paydays"],
): Day {
  const last = day > lastDay ? day : lastDay;
  const runs = paydays[group]
    .filter((payday) => periodRange(payday, group).end >= lastDay)
    .map((payday) => addDays(payday, -OFFICE_DAYS_BEFORE));
  const final = runs.find((one) => one >= day);
  return final && final < last ? final : last;
}

/** More than the time before a leave whose earnings count for its pay. */
const DAYS_OF_AVERAGE = 200;

/** No payslip tells a payday that was forgotten from a month without work. The office then enters the average earnings itself. */
function withKnownAverages(events: readonly Event[], staff: readonly Person[]): Event[] {
  const skipped = events.flatMap((event) =>
    event.kind === "payday" && event.fate === "skipped" ? event.payday : [],
  );
  return events.map((event) => {
    const person = event.kind === "leave" ? staff[event.who] : undefined;
    if (event.kind !== "leave" || event.awe !== null || !person) return event;
    const from = addDays(event.start, -DAYS_OF_AVERAGE);
    const forgotten = events.flatMap((one) =>
      one.kind === "forgotten" && one.who === event.who ? one.payday : [],
    );
    const isUnclear = [...skipped, ...forgotten].some((day) => day > from && day <= event.start);
    return isUnclear ? { ...event, awe: aweOf(person) } : event;
  });
}

export interface StoryOptions {
  seed: number;
  people?: number;
  /** One at random if it isn't given. */
  employer?: EmployerName;
  /** Three or four at random if they aren't given. */
  themes?: readonly ThemeName[];
  habits?: Partial<Habits>;
}

export function storyOf({ seed, people = 12, themes, ...options }: StoryOptions): Story {
  const dice = diceOf(seed);
  // This one comes on top, so that the seeds tell the same stories as before it.
  const last: ThemeName = "partTimeSalaries";
  const all = (Object.keys(THEMES) as ThemeName[]).filter((name) => name !== last);
  const drawn = Array.from({ length: 4 }, () => dice.pick(all));
  const isLonger = diceOf(seed + 4_000_000_000).chance(0.2);
  const chosen = themes ?? [...new Set([...drawn, ...(isLonger ? [last] : [])])];
  const { employer = employerOf(seed) } = options;
  const habits = { ...habitsOf(seed), ...options.habits };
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
    employer: { ...EMPLOYERS[employer], ...habits },
    staff,
    takeDays,
    leaves,
    hasOwnPay,
    paydays,
    newcomer,
    nearMonthEdge,
  };

  const hired = staff.map((person, who): Event => ({
    day: person.group === "M1" ? FIRST_DAY : addDays(seasonStart, -7),
    kind: "hired",
    who,
    person,
  }));
  const drawnEvents = withKnownAverages(
    chosen.flatMap((name): Event[] =>
      Array.from({ length: ROUNDS }, () => THEMES[name](stage)).flat(),
    ),
    staff,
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
  const groupOn = (day: Day, who: number): Group => {
    const isMonthly = drawnEvents.some(
      (event) => event.kind === "paidMonthly" && event.who === who && event.day <= day,
    );
    return isMonthly ? "M1" : (staff[who]?.group ?? "M1");
  };
  const lastEntries = new Map(
    drawnEvents.flatMap((event) =>
      event.kind === "left"
        ? [[event.who, lastEntryFor(event, groupOn(event.day, event.who), paydays)]]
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
  const hasOrder = new Set(
    drawnEvents.flatMap((event) => (event.kind === "standingOrder" ? event.who : [])),
  );
  // As many deductions as in the last month may be the same ones, so the program doesn't ask about them.
  const isSecondOrder = (event: Event) =>
    event.kind === "typed" && event.item === "courtOrder" && hasOrder.has(event.who);
  const claims = inOrder(drawnEvents).filter((event) => event.kind === "allowance");
  const isNewClaim = (event: EventOf<"allowance">) => {
    const ofYear = claims.filter(({ year }) => year === event.year);
    const before = ofYear[ofYear.indexOf(event) - 1];
    return event.isClaimed !== (before?.isClaimed ?? false);
  };
  const lastDays = new Map(
    drawnEvents.flatMap((event) => (event.kind === "left" ? [[event.who, event.lastDay]] : [])),
  );
  const isInTime = (event: Event & { who: number }) => {
    const firstDay =
      event.kind === "leave" ? event.start : event.kind === "moreWeeks" ? event.from : "";
    // Nobody goes on leave who has left.
    if (firstDay > (lastDays.get(event.who) ?? firstDay)) return false;
    if (event.kind === "left" || (event.kind === "leave" && event.end)) return true;
    return event.day <= (lastEntries.get(event.who) ?? event.day);
  };
  const others = drawnEvents.filter((event) =>
    "who" in event
      ? !isReadOnly(event) &&
        !isSecondOrder(event) &&
        event.day >= (hiredOn.get(event.who) ?? "") &&
        isInTime(event)
      : event.kind === "betweenPaydays" || (event.kind === "allowance" && isNewClaim(event)),
  );
  const ends = Array.from({ length: YEARS }, (_, index): Event => {
    const year = FIRST_YEAR + index;
    return { day: `${year + 1}-04-20`, kind: "yearEnd", year };
  });
  return {
    seed,
    employer,
    habits,
    themes: chosen,
    events: inOrder([...hired, ...others, ...runs, ...ends]),
  };
}
