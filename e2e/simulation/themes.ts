/** What the themes of a story draw. They know what can happen, not what is right. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxMonthEnd, taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { Dice } from "./dice.ts";
import { type Employer, FIRST_YEAR, firstOfMonth } from "./employer.ts";
import { daysPaidBy, isPaidBehind } from "./paidTime.ts";
import {
  aweOf,
  type BasicPay,
  type Between,
  type Event,
  type Group,
  ITEMS,
  type Leave,
  LOWER_EARNINGS_LIMIT,
  LEAVES,
  type OpeningPay,
  type Person,
  type PreviousJob,
} from "./story.ts";

export const FIRST_DAY = taxYearFromStart(FIRST_YEAR).start;
export const OFFICE_DAYS_BEFORE = 2;

export interface Stage {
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
  const isEligible =
    person &&
    person.born > "1980" &&
    person.startedOn <= start &&
    aweOf(person) >= LOWER_EARNINGS_LIMIT;
  if (!isEligible || !stage.takeDays(who, start, addDays(start, 600))) return [];
  // The average needs the payslips of half a year. Without a birth it's known only when the leave has begun.
  const isKnown = ["smp", "spp", "shpp"].includes(type) && start > AVERAGES_FROM;
  const isWorkedOut = person.group === "M1" && isKnown && stage.dice.chance(0.7);
  const awe = isWorkedOut ? null : aweOf(person);
  return [{ day: addDays(start, known), kind: "leave", who, type, start, awe }];
}

const AVERAGES_FROM = `${FIRST_YEAR}-12-15`;

function leavingOf({ dice, employer, staff, paydays }: Stage, who: number, lastDay: Day) {
  const known = addDays(lastDay, dice.pick([-14, -14, 0, 3]));
  // The FPS of a payday after the last day ends the employment. Who pays behind enters the leaving just before the last one.
  const { group = "M1", pay = { type: "fixed", yearly: 0 } } = staff[who] ?? {};
  const isLastButOne = (payday: Day) => {
    const range = periodRange(payday, group);
    return payday >= lastDay && daysPaidBy(employer, { group, pay, range, payday }).end < lastDay;
  };
  const lastButOne = paydays[group].findLast(isLastButOne) ?? "";
  return { day: known > lastButOne ? known : lastButOne, kind: "left", who, lastDay } as const;
}

/** Close to the usual hours, above and below. */
const hoursOf = ({ dice }: Stage, { hours }: Extract<BasicPay, { type: "hourly" }>) =>
  Math.round(hours * dice.whole(30, 115)) / 100;

const previousJob = (dice: Dice, lastDay: Day): PreviousJob => {
  const pay = dice.whole(2_000, 9_000);
  return { lastDay, pay, tax: Math.round(pay * 12) / 100 };
};

/** A month's pay from other software, with its tax on the code 1257L and the employee's NICs. */
const OPENING_MONTHLY = 2_500;
const OPENING_TAX = 290.2;
const OPENING_NI = 116.16;

/** Somebody whom other software has paid in the first months of this tax year. */
function movedIn({ newcomer, paydays }: Stage, months: number, leave?: OpeningPay["leave"]) {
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
      ...(leave && { leave }),
    },
    letter: "A",
  };
  const day = addDays(paydays.M1[months] ?? "", -10);
  return { day, kind: "hired", who: newcomer(), person } as const;
}

const raised = (pay: BasicPay, percent: number): BasicPay => {
  const factor = 1 + percent / 100;
  return pay.type === "fixed"
    ? { ...pay, yearly: Math.round(pay.yearly * factor) }
    : { ...pay, rate: Math.round(pay.rate * factor * 100) / 100 };
};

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

/** Somebody who works 7.5 hours on three days a week, takes a few days off, and sometimes leaves with some days owed. */
function partTimer({ dice, employer, newcomer, paydays }: Stage): Event[] {
  const who = newcomer();
  const person: Person = {
    group: "M1",
    pay: { type: "hourly", rate: 14, hours: 97.5 },
    weekdays: [1, 2, 3],
    born: "1990-02-21",
    startedOn: "2022-05-02",
    letter: "A",
    ...(dice.chance(0.3) && { hasRolledUpHoliday: true }),
  };
  const hired: Event = { day: FIRST_DAY, kind: "hired", who, person };
  const [first, second, last] = [dice.whole(1, 6), dice.whole(7, 12), dice.whole(13, 20)];
  if (person.hasRolledUpHoliday) {
    const payday = paydays.M1[first] ?? "";
    const item = dice.pick(["overtimePay", "commission", "bonus"] as const);
    const pounds = dice.whole(20, 200);
    const day = addDays(payday, -OFFICE_DAYS_BEFORE);
    return [hired, { day, kind: "typed", who, payday, item, pounds }];
  }
  const holidayOn = (index: number, isOwed = false): Event => {
    const [payday, days] = [paydays.M1[index] ?? "", dice.whole(1, 5)];
    const day = addDays(payday, -OFFICE_DAYS_BEFORE);
    return { day, kind: "holiday", who, payday, days, hours: days * 7.5, isOwed };
  };
  const taken = [hired, holidayOn(first), holidayOn(second)];
  if (isPaidBehind(employer, { group: "M1" }) || dice.chance(0.4)) return taken;
  const owed = holidayOn(last, true);
  const lastDay = addDays(paydays.M1[last] ?? "", -dice.whole(0, 4));
  return [...taken, { day: addDays(owed.day, -1), kind: "left", who, lastDay }, owed];
}

const runBetween = (group: Group, payday: Day, payments: readonly Between[]) =>
  ({ day: addDays(payday, -1), kind: "betweenPaydays", group, payday, payments }) as const;

const dayAfterPayday = ({ dice }: Stage, group: Group, payday: Day) =>
  addDays(payday, group === "M1" ? dice.whole(5, 14) : dice.whole(1, 5));

function smallPayment({ dice, staff, takeDays }: Stage, who: number, day: Day): Between {
  const item = dice.pick(["owed", "owed", "expenses", "bonus"] as const);
  const { pay } = staff[who] ?? {};
  const [pounds, hours] = [dice.whole(20, 400), dice.whole(1, 6)];
  if (item !== "owed") return { who, item, pounds };
  // Nobody could tell a part of the pay from the pay of an unpaid month.
  if (!takeDays(who, day, day)) return { who, item: "expenses", pounds };
  return { who, item, pounds: pay?.type === "hourly" ? hours * pay.rate : pounds };
}

/** True if these paydays can be without a salary: nothing else is entered for them. */
function areUnpaid(
  { staff, employer, takeDays, hasOwnPay }: Stage,
  who: number,
  paydays: readonly Day[],
) {
  const person = staff[who];
  const times = paydays.flatMap((payday) => {
    const range = person && periodRange(payday, person.group);
    return range ? [range, daysPaidBy(employer, { ...person, range, payday })] : [];
  });
  const [start, end] = [times.map((one) => one.start), times.map((one) => one.end)];
  return (
    takeDays(who, start.toSorted()[0] ?? "", end.toSorted().at(-1) ?? "") &&
    paydays.every((payday) => hasOwnPay(who, payday))
  );
}

/** Changes of one person's record. */
const CHANGES = {
  leavers: (stage) => {
    const { who, payday } = someday(stage);
    if (!stage.leaves(who)) return [];
    const lastDay = stage.nearMonthEdge(addDays(payday, stage.dice.whole(-20, 12)), "last");
    return lastDay < (stage.staff[who]?.startedOn ?? "") ? [] : [leavingOf(stage, who, lastDay)];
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

  newAddresses: (stage) => {
    const { who, office } = someday(stage);
    const street = `${stage.dice.whole(1, 99)} Mill Lane`;
    return [{ day: addDays(office, -1), kind: "newAddress", who, street }];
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
} satisfies Record<string, Theme>;

export const THEMES = {
  ...CHANGES,

  starters: ({ dice, newcomer, paydays, nearMonthEdge }) => {
    const someDay = addDays(dice.pick(paydays.M1.slice(0, -1)), dice.whole(-25, 8));
    const startedOn = nearMonthEdge(someDay, "first");
    const form = dice.pick(["A", "B", "C", "P45"] as const);
    const declared = form !== "P45";
    const pay: BasicPay = dice.chance(0.7)
      ? { type: "fixed", yearly: dice.pick([21_000, 28_000, 39_500]) }
      : { type: "hourly", rate: 14.2, hours: 150 };
    const person: Person = {
      group: "M1",
      pay,
      born: "1995-10-02",
      startedOn,
      ...(form === "P45"
        ? { p45: previousJob(dice, addDays(startedOn, -9)) }
        : { declaration: form }),
      letter: "A",
    };
    const who = newcomer();
    const day = addDays(startedOn, dice.pick([-3, 0, 0, 6]));
    const hired: Event = { day, kind: "hired", who, person };
    const noticed = addDays(startedOn, dice.whole(20, 120));
    if (declared && dice.chance(0.4) && taxYearOf(noticed).start <= startedOn) {
      const previous = previousJob(dice, addDays(startedOn, -1));
      const code = dice.pick(["1257L", "1100L"]);
      return [hired, { day: noticed, kind: "codingNotice", who, code, previous }];
    }
    // The ledger doesn't know the sick pay of the years before.
    if (dice.chance(0.7) || startedOn < FIRST_DAY) return [hired];
    const start = addDays(startedOn, dice.whole(0, 10));
    const end = addDays(start, dice.whole(0, 4));
    const noted = addDays(end, dice.pick([7, 7, 30, 50]));
    return [hired, { day: noted, kind: "sick", who, start, end, awe: aweOf(person) }];
  },

  /** A salary for three days a week. */
  partTimeSalaries: ({ dice, newcomer, paydays }) => {
    const who = newcomer();
    const person: Person = {
      group: "M1",
      pay: { type: "fixed", yearly: 15_600 },
      weekdays: dice.pick([
        [1, 2, 3],
        [2, 4, 5],
      ]),
      born: "1990-02-21",
      startedOn: "2022-05-02",
      letter: "A",
    };
    const start = addDays(dice.pick(paydays.M1.slice(1)), dice.whole(-20, 5));
    const end = addDays(start, dice.whole(0, 12));
    const awe = aweOf(person);
    return [
      { day: FIRST_DAY, kind: "hired", who, person },
      { day: addDays(end, dice.pick([1, 1, 30])), kind: "sick", who, start, end, awe },
    ];
  },

  /** People whom other software has paid in the first months of this tax year. */
  movedFromElsewhere: (stage) => {
    const months = stage.dice.whole(1, 5);
    if (stage.dice.chance(0.7)) return [];
    const hired = movedIn(stage, months);
    if (stage.dice.chance(0.5)) return [hired];
    const { who, person, day } = hired;
    const start = addDays(stage.paydays.M1[months - 1] ?? "", stage.dice.whole(-12, 45));
    const end = addDays(start, stage.dice.whole(0, 20));
    const noted = end < day ? day : addDays(end, 1);
    return [hired, { day: noted, kind: "sick", who, start, end, awe: aweOf(person) }];
  },

  /** Other software has paid the first part of the leave, or nothing of it yet. */
  movedOnLeave: (stage) => {
    const { dice, paydays } = stage;
    const months = dice.whole(1, 5);
    const lastPayday = paydays.M1[months - 1] ?? "";
    const type = dice.pick(Object.keys(LEAVES) as Leave[]);
    const isPaid = dice.chance(0.75);
    const days = dice.whole(1, Math.min(LEAVES[type] * 7 - 2, isPaid ? 120 : 20));
    const start = addDays(lastPayday, -days);
    const pounds = Math.round((days / 7) * 194.32 * 100) / 100;
    const hired = movedIn(stage, months, isPaid ? { type, pounds } : undefined);
    const { who, person, day } = hired;
    const leave = { day, kind: "leave", who, type, start, awe: aweOf(person) } as const;
    const { end } = periodRange(lastPayday, "M1");
    const lastDay = dice.pick([lastPayday, lastPayday, end, addDays(lastPayday, -1)]);
    return [
      hired,
      { ...leave, ...(isPaid && { paidBefore: { lastDay, isEntered: dice.chance(0.5) } }) },
    ];
  },

  leaves: (stage) => leaveIn(stage, Object.keys(LEAVES) as Leave[], -14),

  /** Somebody takes a part of the leave now, and more weeks months later. */
  leavesInBlocks: (stage) => {
    const { dice, paydays } = stage;
    const [leave] = leaveIn(stage, ["spp", "shpp"], -14);
    if (leave?.kind !== "leave" || stage.staff[leave.who]?.group !== "M1") return [];
    const { who, type, start } = leave;
    const weeks = type === "spp" ? 1 : dice.whole(1, 8);
    const end = addDays(start, weeks * 7 - 1);
    // Within a year of the birth.
    const lastDay = addDays(start, 364);
    const later = paydays.M1.filter((one) => {
      const period = periodRange(one, "M1");
      return period.start > end && period.end <= lastDay;
    });
    if (later.length === 0) return [{ ...leave, end }];
    const payday = dice.pick(later);
    const period = periodRange(payday, "M1");
    const more = type === "spp" ? 1 : dice.whole(1, 3);
    const lastStart = daysBetween(period.start, period.end) + 1 - more * 7;
    const from = addDays(period.start, dice.whole(0, lastStart));
    const day = addDays(payday, -OFFICE_DAYS_BEFORE - 1);
    return [
      { ...leave, end },
      { day, kind: "moreWeeks", who, type, start, weeks, from, more },
    ];
  },

  /** Hourly staff, whose holiday is taken or still owed on leaving. */
  holidays: (stage) => {
    const { dice, staff, takeDays, hasOwnPay } = stage;
    if (dice.chance(0.3)) return partTimer(stage);
    const { who, payday, office, group } = someday(stage);
    const person = staff[who];
    if (person?.pay.type !== "hourly" || person.hasRolledUpHoliday) return [];
    const { start, end } = periodRange(payday, group);
    if (!takeDays(who, start, end) || !hasOwnPay(who, payday)) return [];
    const weekly = group === "W1" ? person.pay.hours : (person.pay.hours * 12) / 52;
    const hours = Math.round(weekly * dice.whole(1, 5) * 20) / 100;
    return [{ day: office, kind: "holiday", who, payday, hours, isOwed: false }];
  },

  /** Casual staff, who have months without work. */
  casualStaff: (stage) => {
    const { who, payday, office, group } = someday(stage);
    const isHourly = stage.staff[who]?.pay.type === "hourly" && group === "M1";
    if (!isHourly || !stage.hasOwnPay(who, payday)) return [];
    return [{ day: office, kind: "noWork", who, payday }];
  },

  /** During a leave or just after it. The statutory pay goes on after the last day, unless the person has a new job. */
  resignedOnLeave: (stage) => {
    const { dice, paydays } = stage;
    const [leave] = leaveIn(stage, Object.keys(LEAVES) as Leave[], -14);
    if (leave?.kind !== "leave" || !stage.leaves(leave.who)) return [];
    const { who, start, type } = leave;
    const startedOn = stage.staff[who]?.startedOn ?? "";
    if (leave.day < FIRST_DAY || leave.day < startedOn) return [];
    const weeks = LEAVES[type];
    const back = addDays(start, weeks * 7);
    const lastOfMonth = addDays(firstOfMonth(back, 1), -1);
    // Some come back for the rest of the month.
    const lastDay = dice.chance(0.3)
      ? addDays(back, dice.whole(0, daysBetween(back, lastOfMonth)))
      : addDays(start, dice.whole(1, weeks * 7 - 2));
    const left = leavingOf(stage, who, lastDay);
    // The pay ends with the week before the new job, which the office hears of in time.
    const end = addDays(start, dice.whole(1, weeks - 1) * 7 - 1);
    const payday = paydays.M1.find((one) => periodRange(one, "M1").end >= end) ?? "";
    const day = addDays(payday, -OFFICE_DAYS_BEFORE - 1);
    const hasNewJob = dice.chance(0.3) && end > lastDay && day > left.day;
    return [leave, left, ...(hasNewJob ? [{ ...leave, day, end }] : [])];
  },

  /** Somebody else changes a record while the clerk has the review open. */
  openRuns: (stage) => {
    const name = stage.dice.pick(Object.keys(CHANGES) as (keyof typeof CHANGES)[]);
    const events: Event[] = CHANGES[name](stage);
    const last = events.at(-1);
    if (!last || !("who" in last)) return [];
    const payday = stage.paydays[stage.staff[last.who]?.group ?? "M1"].find(
      (one) => addDays(one, -OFFICE_DAYS_BEFORE) >= last.day,
    );
    if (!payday) return [];
    const day = addDays(payday, -OFFICE_DAYS_BEFORE);
    // Until its end is entered, an open sickness has the days since then, too.
    const end = events.length > 1 && last.kind === "sick" ? last.end : null;
    if (end && !stage.takeDays(last.who, addDays(end, 1), day)) return events;
    return [...events.slice(0, -1), { ...last, day, duringRun: payday }];
  },

  /** Bonuses on a day before the payday. Directors and people on leave can't be paid twice in a period, so they come often. */
  bonusRuns: (stage) => {
    const { dice, staff, paydays } = stage;
    const monthly = staff.flatMap(({ group, isDirector }, who) =>
      group === "M1" ? Array.from({ length: isDirector ? 4 : 1 }, () => who) : [],
    );
    if (monthly.length === 0) return [];
    const [leave] = dice.chance(0.3) ? leaveIn(stage, Object.keys(LEAVES) as Leave[], -14) : [];
    const onLeave = leave?.kind === "leave" && monthly.includes(leave.who) ? leave : null;
    const ofLeave = paydays.M1.find((one) => one > (onLeave?.start ?? "9"));
    const payday = addDays(ofLeave ?? dice.pick(paydays.M1.slice(1)), -dice.whole(4, 16));
    const some = Array.from({ length: dice.whole(1, 4) }, () => dice.pick(monthly));
    const people = new Set([...(onLeave ? [onLeave.who] : []), ...some]);
    const payments = [...people].map((who): Between => ({
      who,
      item: "bonus",
      pounds: dice.whole(50, 3_000),
    }));
    const run = runBetween("M1", payday, payments);
    return onLeave ? [onLeave, run] : [run];
  },

  /** Money that is owed, or expenses, paid at once. */
  betweenPaydays: (stage) => {
    const { dice, staff } = stage;
    const { who, group, payday } = someday(stage);
    const day = dayAfterPayday(stage, group, payday);
    const others = staff.flatMap((one, index) => (one.group === group ? index : []));
    const people = new Set([who, ...(dice.chance(0.3) ? [dice.pick(others)] : [])]);
    return [
      runBetween(
        group,
        day,
        [...people].map((one) => smallPayment(stage, one, day)),
      ),
    ];
  },

  /** A court order that runs on for months or years. */
  standingOrders: (stage) => {
    const { who, group, payday, office } = someday(stage);
    const person = stage.staff[who];
    if (!person || aweOf(person) < 20_000 || !stage.hasOwnPay(who, "standingOrder")) return [];
    const pounds = stage.dice.whole(5, group === "M1" ? 40 : 10);
    return [{ day: office, kind: "standingOrder", who, payday, pounds }];
  },

  /** A payday's run leaves somebody out by mistake, who is paid some days later, and doesn't leave. */
  forgottenPaydays: (stage) => {
    const { staff, employer, paydays, takeDays, hasOwnPay, leaves } = stage;
    const { who, group, payday, office } = someday(stage);
    const [person, day] = [staff[who], dayAfterPayday(stage, group, payday)];
    // Before that, nothing tells the program which day is the usual one.
    if (!person || paydays[group].indexOf(payday) < 3) return [];
    const range = periodRange(payday, group);
    const { start } = daysPaidBy(employer, { ...person, range, payday });
    const isPlain = takeDays(who, start, periodRange(day, group).end);
    if (!isPlain || !hasOwnPay(who, payday) || !leaves(who)) return [];
    // Two salaries in one pay period would each have an order.
    if (!hasOwnPay(who, "standingOrder")) return [];
    return [
      { day: office, kind: "forgotten", who, payday },
      runBetween(group, day, [{ who, item: "forgotten", missed: payday }]),
    ];
  },

  /** A sabbatical, or a month on strike. Some are paid their expenses in the meantime. */
  unpaidMonths: (stage) => {
    const { dice, staff, paydays } = stage;
    const { who, group, payday, office } = someday(stage);
    const person = staff[who];
    const from = paydays[group].indexOf(payday);
    const unpaid = paydays[group].slice(from, from + dice.pick([1, 1, 2, 3, 4]));
    if (person?.pay.type !== "fixed" || !areUnpaid(stage, who, unpaid)) return [];
    const event: Event = { day: office, kind: "unpaid", who, paydays: unpaid, isAnnounced: true };
    if (dice.chance(0.5)) return [event];
    const day = dayAfterPayday(stage, group, dice.pick(unpaid));
    const expenses = { who, item: "expenses", pounds: dice.whole(10, 90) } as const;
    return [event, runBetween(group, day, [expenses])];
  },

  /** "Still off sick" when the leave begins, and nobody ever enters a last day. Some stay away for a while after the leave. */
  sickUntilLeave: (stage) => {
    const { dice, staff, paydays, employer, takeDays, hasOwnPay } = stage;
    const [leave] = leaveIn(
      stage,
      ["smp", "smp", "smp", "sap", "sncp"],
      dice.pick([-14, -14, 0, 20]),
    );
    const person = leave?.kind === "leave" && staff[leave.who];
    if (!person) return [];
    const { who, start: firstDay, type } = leave;
    const start = addDays(firstDay, -dice.whole(1, 50));
    if (start < person.startedOn || start < FIRST_DAY) return [leave];
    if (!takeDays(who, start, addDays(firstDay, -1))) return [leave];
    const noted = addDays(start, dice.pick([0, 0, 5]));
    const day = noted < firstDay ? noted : start;
    const sick: Event = { day, kind: "sick", who, start, end: null, awe: aweOf(person) };
    if (person.pay.type === "hourly" || dice.chance(0.5)) return [leave, sick];
    const back = addDays(firstDay, LEAVES[type] * 7);
    const { group } = person;
    // Until the leave is entered, nothing tells the program to ask.
    const after = paydays[group].filter(
      (payday) =>
        addDays(payday, -OFFICE_DAYS_BEFORE) > leave.day &&
        daysPaidBy(employer, { ...person, range: periodRange(payday, group), payday }).end >= back,
    );
    const unpaid = after.slice(0, dice.whole(1, 3));
    const [first] = unpaid;
    if (!first || !unpaid.every((payday) => hasOwnPay(who, payday))) return [leave, sick];
    const told = addDays(first, -OFFICE_DAYS_BEFORE);
    return [leave, sick, { day: told, kind: "unpaid", who, paydays: unpaid, isAnnounced: false }];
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

  /** HMRC takes the EPS of a month from its first day to the 19th after its end. */
  allowances: ({ dice }) => {
    const [year, month] = [FIRST_YEAR + dice.whole(0, 1), dice.whole(1, 10)];
    const day = addDays(taxMonthEnd(year, month), dice.pick([-12, 1, 10, 14]));
    return [{ day, kind: "allowance", year, month, isClaimed: dice.chance(0.8) }];
  },

  skippedPaydays: ({ dice, paydays }) => {
    // Nobody can tell a skipped first payday from one that other software has paid.
    const payday = dice.pick(paydays.M1.slice(1));
    const day = addDays(payday, -OFFICE_DAYS_BEFORE);
    return dice.chance(0.3) ? [{ day, kind: "payday", group: "M1", payday, fate: "skipped" }] : [];
  },

  paidMonthly: (stage) => {
    const { who, office, group } = someday(stage);
    // Who pays behind settles the last weeks by hand.
    const isBehind = [group, "M1" as const].some((one) =>
      isPaidBehind(stage.employer, { group: one }),
    );
    const isFirst = group === "W1" && !isBehind && stage.hasOwnPay(who, "paidMonthly");
    return isFirst ? [{ day: addDays(office, 5), kind: "paidMonthly", who }] : [];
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
