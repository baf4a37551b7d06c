/** Draws a small firm whose employer enters the hours on the phone, and what happens in some months. */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { type Dice, diceOf } from "../dice.ts";
import { firstOfMonth, workingDayUpTo } from "../employer.ts";

const WEEKS = { W1: 1, W2: 2, W4: 4, M1: 0 } as const;
export type Frequency = keyof typeof WEEKS;

/** How the clerk brings the phone's hours into a run. */
export const CLERKS = [
  "uses the phone's hours",
  "types the hours",
  "follows the review",
  "follows the review from its end",
] as const;

export const FATES = [
  "accepted",
  "made again",
  "made again for the day before",
  "rejected and made again",
  "rejected and entered anew",
  "discarded and entered anew",
] as const;

export type PhoneEvent = { day: Day } & (
  | { kind: "hired"; who: number; freq: Frequency; hours: number; isUsual: boolean; isNew?: true }
  | { kind: "salaried" | "hourlyAgain" | "left"; who: number }
  /** The record has another pay frequency now. By the old one, nothing `since` that day is paid. `hours` are the usual ones. */
  | { kind: "moved"; who: number; freq: Frequency; hours: number; since: Day }
  /**
   * `total` is what was worked in the period. An employer who has forgotten some hours can enter only these, and one who mistypes a
   * correction tells the clerk so.
   */
  | { kind: "entered"; who: number; period: DayRange; hours: number; total: number }
  /** `pays` is the period whose hours are paid. */
  | {
      kind: "payday";
      freq: Frequency;
      payday: Day;
      pays: DayRange;
      fate: (typeof FATES)[number];
      without?: number;
    }
  /** Hours that are still owed for the last payday are paid at once, by extra payments. */
  | { kind: "extra"; freq: Frequency; pays: DayRange }
);
export type EventOf<Kind extends PhoneEvent["kind"]> = Extract<PhoneEvent, { kind: Kind }>;

export interface Firm {
  seed: number;
  clerk: (typeof CLERKS)[number];
  /** The clerk also gets a file of hours for each payday. Where the phone has others, these are right. */
  hasFiles: boolean;
  /** The clerk answers the question about the days only from this day on. */
  answersFrom: Day;
  /** On how many paydays the clerk goes by a wrong first answer, until the next one puts it right. */
  misledFor: number;
  /** From this day on, everything can be put right. */
  calmFrom: Day;
  /** Up to this day, the office has a desktop that doesn't say for which days hours are. */
  updatedOn: Day;
  /** Nothing is late, wrong or forgotten, and the payday pays what was just worked. So there is nothing to read of hours. */
  isTidy: boolean;
  events: readonly PhoneEvent[];
  /** The last paydays. */
  ending: readonly PhoneEvent[];
}

interface Payday {
  payday: Day;
  pays: DayRange;
}

interface Team {
  freq: Frequency;
  isInArrears: boolean;
  paydays: Payday[];
}

const CALM_PAYDAYS = 3;

/**
 * A monthly payday is a day of the month, or 31 for the last, and the employer can choose another one. Weekly ones are Fridays, and in
 * arrears also Mondays, whose date stays the same on a bank holiday: a week has only one payday.
 */
function teamOf(dice: Dice, freq: Frequency, first: Day, moves: Dice): Team {
  const isInArrears = dice.chance(0.5);
  const count = CALM_PAYDAYS + dice.whole(3, freq === "W1" ? 8 : 4);
  const days = 7 * WEEKS[freq];
  const firstDay = dice.pick(isInArrears ? [6, 10, 15, 28, 31] : [5, 20, 28, 31]);
  const otherDay = moves.pick(isInArrears ? [10, 15, 28, 31] : [20, 28, 31]);
  // Of the 5th or the 6th, another day would be in another tax month.
  const movesAt = firstDay > 6 && moves.chance(0.15) ? moves.whole(1, count) : Infinity;
  const weekday = isInArrears ? dice.pick([1, 5]) : -2;
  const paydays = Array.from({ length: count }, (_, index): Payday => {
    if (days > 0) {
      const usual = addDays(periodRange(first, freq).end, weekday + days * index);
      const worked = isInArrears ? addDays(usual, -3 - weekday) : usual;
      const payday = weekday === 1 ? usual : workingDayUpTo(usual);
      return { payday, pays: periodRange(worked, freq) };
    }
    const dayOfMonth = index < movesAt ? firstDay : otherDay;
    const month = firstOfMonth(first, index + 1);
    const last = addDays(firstOfMonth(month, 1), -1);
    const usual = [addDays(month, dayOfMonth - 1), last].toSorted()[0] ?? last;
    const own = periodRange(usual, freq);
    const beforeChristmas = `${month.slice(0, 4)}-12-22`;
    const isEarly = month.slice(5, 7) === "12" && usual > beforeChristmas;
    const early = workingDayUpTo(isEarly ? beforeChristmas : usual);
    return {
      // Of the 6th, an early one can be the second of its tax month, which then has nobody to pay.
      payday: index < count - CALM_PAYDAYS ? early : usual,
      pays: isInArrears ? periodRange(addDays(own.start, -1), freq) : own,
    };
  });
  return { freq, isInArrears, paydays };
}

/** The phone takes the hours of the current period and of the one before. */
const lastDayFor = (period: DayRange, freq: Frequency) =>
  periodRange(addDays(period.end, 1), freq).end;

interface Worked extends Payday {
  who: number;
  freq: Frequency;
  usual: number;
}

/** What the employer enters for one period: in time, late, wrong at first, nothing for 0 hours, or only what was forgotten. */
function entriesOf(
  dice: Dice,
  { who, freq, pays: period, payday, usual }: Worked,
  isCalm: boolean,
): EventOf<"entered">[] {
  const latest = lastDayFor(period, freq);
  const within = (day: Day) => (day > latest ? latest : day);
  const inTime = within(addDays(payday, -dice.whole(2, 3)));
  const late = within(addDays(payday, dice.whole(1, freq === "M1" ? 20 : 6)));
  const hours = usual + dice.pick([0, 0, 0.5, 2, -3, 5]);
  const entered = (day: Day, number: number, total = hours): EventOf<"entered"> => ({
    day: day < period.start ? period.start : day,
    kind: "entered",
    who,
    period,
    hours: number,
    total,
  });
  const luck = isCalm ? 1 : dice.whole(0, 99) / 100;
  if (luck < 0.06) return [entered(late, hours)];
  if (luck < 0.14) {
    const wrong = Math.max(1, hours + dice.pick([-8, -5, 3, 4, 10]));
    const correction = entered(late, hours);
    // The next payday can have paid the first correction by then.
    const again = dice.chance(0.7) ? [entered(latest, hours + 1.5, hours + 1.5)] : [];
    return [entered(inTime, wrong, wrong), correction, ...again];
  }
  if (luck < 0.17) {
    // More than half of what was paid would be a total.
    const more = Math.min(dice.whole(2, 5), Math.floor(hours / 2));
    return [entered(inTime, hours), entered(late, more, hours + more)];
  }
  if (luck < 0.19) return [entered(inTime, hours), entered(late, hours + 7, hours)];
  if (luck < 0.22) return [entered(inTime, 0, 0)];
  return luck < 0.24 ? [] : [entered(inTime, hours)];
}

/** Somebody who changes from weekly to monthly pay. Until the record says so, the phone takes hours for some weeks of the first month. */
function movedBetween(dice: Dice, who: number, [from, to]: [Team, Team]): PhoneEvent[] {
  const weekly = dice.whole(10, 38);
  const hoursIn = ({ freq }: Team) => weekly * (WEEKS[freq] || 4);
  const since = to.paydays[dice.whole(1, 2)]?.pays.start ?? "";
  const day = addDays(since, dice.whole(0, 20));
  const entriesIn = (team: Team) => {
    const calmFrom = team.paydays.length - CALM_PAYDAYS;
    const worked = { who, freq: team.freq, usual: hoursIn(team) };
    return team.paydays.flatMap((payday, index) =>
      entriesOf(dice, { ...worked, ...payday }, index >= calmFrom),
    );
  };
  const hired = { freq: from.freq, hours: hoursIn(from), isUsual: dice.chance(0.5) };
  return [
    { day: from.paydays[0]?.pays.start ?? day, kind: "hired", who, ...hired },
    // The ledger knows a period by its first day.
    ...entriesIn(from).filter((one) => one.day < day && one.period.start !== since),
    { day, kind: "moved", who, freq: to.freq, hours: hoursIn(to), since },
    ...entriesIn(to).filter((one) => one.day >= day && one.period.start >= since),
  ];
}

/** Somebody who starts within one of the pay periods. */
function startedIn(dice: Dice, who: number, { freq, paydays }: Team): PhoneEvent[] {
  const calmFrom = paydays.length - CALM_PAYDAYS;
  const first = dice.whole(1, calmFrom);
  const usual = dice.whole(10, 38) * (WEEKS[freq] || 4);
  const { start, end } = paydays[first]?.pays ?? periodRange(STARTS[0], freq);
  const day = addDays(start, dice.whole(0, daysBetween(start, end)));
  const entries = paydays.slice(first).flatMap((payday, index) => {
    const isCalm = first + index >= calmFrom;
    return entriesOf(dice, { who, freq, usual, ...payday }, isCalm);
  });
  return [
    { day, kind: "hired", who, freq, hours: usual, isUsual: dice.chance(0.5), isNew: true },
    ...entries.map((one) => (one.day < day ? { ...one, day } : one)),
  ];
}

const STARTS = ["2026-06-08", "2026-08-31", "2026-11-09", "2027-01-11", "2027-02-08"] as const;

export function firmOf(seed: number): Firm {
  const dice = diceOf(seed);
  const moves = diceOf(seed * 31);
  const first = dice.pick(STARTS);
  const [one, other] = [dice.pick(["W1", "W1", "W2", "W4", "M1", "M1"] as const), "M1"] as const;
  const teams = [teamOf(dice, one, first, moves)];
  if (one !== other && dice.chance(0.2)) teams.push(teamOf(dice, other, first, moves));
  const isCalm = dice.chance(0.2);
  const paysAtOnce = dice.chance(0.2);
  // The employer starts with the phone after some paydays.
  const withoutPhone = dice.pick([0, 0, 0, 2]);
  const events: PhoneEvent[] = [];
  const ending: PhoneEvent[] = [];
  let who = 0;
  for (const { freq, paydays } of teams) {
    const calmFrom = paydays.length - CALM_PAYDAYS;
    for (let people = dice.whole(1, 3); people > 0; people -= 1) {
      const usual = dice.whole(10, 38) * (WEEKS[freq] || 4);
      const isUsual = dice.chance(0.5);
      events.push({ day: first, kind: "hired", who, freq, hours: usual, isUsual });
      const salariedFrom = !isCalm && dice.chance(0.1) ? dice.whole(2, calmFrom) : Infinity;
      const hourlyFrom = dice.chance(0.5) ? salariedFrom + 1 : Infinity;
      const isLeaver = !isCalm && salariedFrom === Infinity && dice.chance(0.15);
      const last = isLeaver ? dice.whole(1, calmFrom - 1) : Infinity;
      for (const [index, { payday, pays }] of paydays.slice(0, last + 1).entries()) {
        // The record says it before the last payday, and hours can be corrected after it.
        const left = [pays.end, addDays(payday, -1)].toSorted()[0] ?? payday;
        if (index === last) events.push({ day: left, kind: "left", who });
        if (index === salariedFrom) events.push({ day: pays.start, kind: "salaried", who });
        if (index === hourlyFrom) events.push({ day: pays.start, kind: "hourlyAgain", who });
        const isSalaried = index >= salariedFrom && index < hourlyFrom;
        if (isSalaried || index < withoutPhone) continue;
        const isLast = index >= calmFrom;
        const worked = { who, freq, pays, payday, usual };
        const entries = entriesOf(dice, worked, isCalm || isLast);
        // The phone takes no hours of people who have a salary by then.
        const from = paydays[salariedFrom]?.pays.start ?? "9999";
        const until = paydays[hourlyFrom]?.pays.start ?? "9999";
        (isLast ? ending : events).push(...entries.filter(({ day }) => day < from || day >= until));
      }
      who += 1;
    }
    for (const [index, { payday, pays }] of paydays.entries()) {
      const day = addDays(payday, -1);
      if (index >= calmFrom) {
        ending.push({ day, kind: "payday", freq, payday, pays, fate: "accepted" });
        continue;
      }
      // Forgotten.
      if (!isCalm && index > 0 && dice.chance(0.04)) continue;
      const fate = isCalm || dice.chance(0.85) ? "accepted" : dice.pick(FATES);
      const without = !isCalm && dice.chance(0.05) ? { without: dice.whole(0, who - 1) } : {};
      events.push({ day, kind: "payday", freq, payday, pays, fate, ...without });
      const later = addDays(payday, 2);
      if (paysAtOnce && later <= periodRange(payday, freq).end)
        events.push({ day: later, kind: "extra", freq, pays });
    }
  }
  const [start, end] = [events[0]?.day ?? first, ending[0]?.day ?? first];
  const someday = () => addDays(start, dice.whole(0, daysBetween(start, end)));
  const clerk = dice.pick(CLERKS);
  const answersFrom = dice.chance(0.2) ? someday() : start;
  const isMisled = dice.chance(0.15);
  const updatedOn = dice.chance(0.2) ? someday() : start;
  const isPaidAtOnce = teams.every(({ isInArrears }) => !isInArrears);
  const hasFiles = !isCalm && dice.chance(0.15);
  const [from, to] = teams;
  if (from && to && !isCalm) events.push(...movedBetween(dice, who, [from, to]));
  if (from && !isCalm && dice.chance(0.3)) events.push(...startedIn(dice, who + 1, from));
  return {
    seed,
    clerk,
    hasFiles,
    answersFrom,
    misledFor: isMisled ? dice.whole(1, 3) : 0,
    calmFrom: end,
    updatedOn,
    isTidy: isCalm && isPaidAtOnce && withoutPhone === 0 && !clerk.startsWith("follows"),
    events,
    ending,
  };
}
