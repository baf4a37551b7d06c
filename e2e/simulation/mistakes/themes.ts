/** Draws what goes wrong in a small office within a tax year and the first two months of the next. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { type Dice, diceOf } from "../dice.ts";
import { EMPLOYERS, firstOfMonth, monthlyPaydays } from "../employer.ts";
import { formOf } from "../records.ts";
import type { Person } from "../story.ts";
import type { Fields, Mishap, Plot } from "./plot.ts";

export const PAYDAYS = monthlyPaydays(EMPLOYERS["28th"]);
export const FIRST_DAY = "2026-04-07";
/** April 2026 to May 2027. What is corrected after April's payday is named in the review of May's run. */
const RUNS = 14;

interface Stage {
  dice: Dice;
  newcomer: () => number;
}

type Theme = (stage: Stage) => Mishap[];

export const personOf = (dice: Dice, more: Partial<Person> = {}): Person => ({
  group: "M1",
  pay: { type: "fixed", yearly: dice.pick([24_000, 30_000, 36_000]) },
  born: "1988-06-14",
  startedOn: "2021-09-01",
  letter: "A",
  ...more,
});

/** A payday from June to March, with the days of its run. */
function somePayday({ dice }: Stage) {
  const index = dice.whole(2, 11);
  const payday = PAYDAYS[index] ?? "";
  return {
    payday,
    next: PAYDAYS[index + 1] ?? "",
    month: firstOfMonth(payday),
    made: addDays(payday, -3),
    sent: addDays(payday, -2),
  };
}

const hire = (
  who: number,
  person: Person,
  more: { day?: Day; typed?: Fields; also?: Fields } = {},
): Mishap => {
  const { day = FIRST_DAY, typed, also } = more;
  return {
    day,
    kind: "hired",
    who,
    job: { human: who, person, ...(also && { also }) },
    ...(typed && { typed }),
  };
};

const bonusOn = ({ dice }: Stage, who: number, payday: Day): Mishap => ({
  day: addDays(payday, -9),
  kind: "bonus",
  who,
  payday,
  pounds: dice.whole(300, 400),
});

/** HMRC rejects the payday's run, or it is left as it was made. Later the clerk deals with it. */
function trouble({ dice }: Stage, { sent, payday, next }: ReturnType<typeof somePayday>): Mishap[] {
  const tidied = dice.pick([sent, sent, addDays(payday, 3), addDays(next, -1), addDays(next, 4)]);
  return [
    { day: sent, kind: "sent", fate: dice.pick(["rejected", "rejected", "lost"]) },
    { day: tidied, kind: "tidied" },
  ];
}

/** Somebody leaves, and is back some months later, with the same email address. */
function comeBack(stage: Stage, method: "AN" | "AL" | null): Mishap[] {
  const { dice, newcomer } = stage;
  const [who, again] = [newcomer(), newcomer()];
  const { payday, month, made } = somePayday(stage);
  const back = firstOfMonth(month, dice.whole(1, 3));
  const person = personOf(dice, method ? { isDirector: true } : {});
  const recordFrom = (appointedOn: Day): Fields => ({
    email: `joan-${who}@example.com`,
    ...(method && { jobTitle: "Director", director: { code: method, appointedOn } }),
  });
  const second = { ...person, startedOn: back, declaration: "B" } as const;
  return [
    hire(who, person, { also: recordFrom("2021-09-01") }),
    { day: addDays(made, -2), kind: "left", who, lastDay: addDays(payday, -1) },
    {
      day: addDays(back, 2),
      kind: "hired",
      who: again,
      job: { human: who, person: second, also: recordFrom(back) },
    },
  ];
}

/** Typing errors of one value of a record. */
const TYPING_ERRORS = {
  nino: () => ({ nicNumber: "AB654321B" }),
  name: () => ({ lastName: "Bakre" }),
  birthday: () => ({ dateOfBirth: "1958-06-14" }),
  letter: ({ dice }) => ({ nicCategory: dice.pick(["J", "C", "M"]) }),
  loan: () => ({ studentLoan: "yes", studentLoanPlan: "01" }),
  box: ({ dice }) => (dice.chance(0.5) ? { pensionPayee: true } : { offPayrollWorker: true }),
} satisfies Record<string, (stage: Stage) => Fields>;

export const THEMES = {
  typingErrors: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, month, next, made, sent } = time;
    const typed =
      TYPING_ERRORS[dice.pick(Object.keys(TYPING_ERRORS) as (keyof typeof TYPING_ERRORS)[])](stage);
    const isStarter = dice.chance(0.5);
    const person = personOf(dice, isStarter ? { startedOn: month, declaration: "A" } : {});
    const begun: Mishap[] = isStarter
      ? [hire(who, person, { day: addDays(month, 3), typed })]
      : [hire(who, person), { day: addDays(made, -4), kind: "mistyped", who, typed }];
    const noticed = dice.pick([sent, addDays(payday, 1), addDays(next, 2)]);
    return [
      ...begun,
      bonusOn(stage, who, payday),
      { day: noticed, kind: "corrected", who },
      ...(dice.chance(0.6) ? trouble(stage, time) : []),
    ];
  },

  /** A digit too many or too few, seen before anybody is paid. */
  wrongSalaries: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { payday, made, sent } = somePayday(stage);
    const person = personOf(dice);
    const yearly = person.pay.type === "fixed" ? person.pay.yearly : 0;
    return [
      hire(who, person),
      {
        day: addDays(made, -4),
        kind: "mistyped",
        who,
        typed: { fixedSalary: dice.pick([yearly * 10, yearly - 6_000]) },
        isOverlooked: true,
      },
      bonusOn(stage, who, payday),
      { day: sent, kind: "corrected", who },
      { day: sent, kind: "tidied" },
    ];
  },

  wrongStarts: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, month, sent, next } = time;
    const person = personOf(dice, { startedOn: month, declaration: dice.pick(["A", "B"]) });
    const wrong = dice.pick([
      `${Number(month.slice(0, 4)) - 1}${month.slice(4)}`,
      addDays(month, 1),
      firstOfMonth(month, -1),
    ]);
    return [
      hire(who, person, { day: addDays(month, 3), typed: { dateStarted: wrong } }),
      bonusOn(stage, who, payday),
      { day: dice.pick([sent, addDays(payday, 1), addDays(next, 2)]), kind: "corrected", who },
      ...trouble(stage, time),
    ];
  },

  wrongP45s: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, month, sent, next } = time;
    const p45 = { lastDay: addDays(month, -9), pay: 5_000, tax: 600 };
    const person = personOf(dice, { startedOn: month, p45 });
    const starter = {
      source: "p45",
      p45: { leavingDate: p45.lastDay, taxCode: "1257L", payToDate: 50_000, taxToDate: 600 },
    };
    return [
      hire(who, person, { day: addDays(month, 3), typed: { starter } }),
      bonusOn(stage, who, payday),
      { day: dice.pick([sent, addDays(payday, 1), addDays(next, 2)]), kind: "corrected", who },
      ...(dice.chance(0.7) ? trouble(stage, time) : []),
    ];
  },

  /** HMRC's notice comes while a run isn't with HMRC yet. */
  newCodes: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, sent } = time;
    return [
      hire(who, personOf(dice)),
      bonusOn(stage, who, payday),
      {
        day: dice.pick([sent, addDays(payday, 1)]),
        kind: "changed",
        who,
        fields: { taxCode: "1100L" },
      },
      ...trouble(stage, time),
    ];
  },

  /** The employee's rate has a digit too many. The employer's pension isn't touched. */
  wrongPensions: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { made, next } = somePayday(stage);
    const pension = { employee: 5, employer: 3, relief: "relief_at_source" } as const;
    return [
      hire(who, personOf(dice, { pension })),
      { day: addDays(made, -4), kind: "mistyped", who, typed: { employeeRate: 50 } },
      { day: addDays(next, 2), kind: "corrected", who },
    ];
  },

  /** The payday of another month, week or year. */
  wrongPaydays: (stage) => {
    const who = stage.newcomer();
    const { payday, next, made } = somePayday(stage);
    const yearBefore = `${Number(payday.slice(0, 4)) - 1}${payday.slice(4)}`;
    const typed = stage.dice.pick([next, yearBefore, addDays(payday, 7)]);
    return [
      hire(who, personOf(stage.dice)),
      bonusOn(stage, who, payday),
      { day: made, kind: "made", payday, typed },
    ];
  },

  /** Paid on a day of its own, before the payday. */
  bonusRuns: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const day = addDays(time.payday, -dice.whole(8, 20));
    const fate = dice.pick(["accepted", "rejected", "lost"] as const);
    const director = { director: { code: dice.pick(["AN", "AL"]), appointedOn: "2021-09-01" } };
    const isDirector = dice.chance(0.4);
    return [
      hire(
        who,
        personOf(dice, isDirector ? { isDirector } : {}),
        isDirector ? { also: director } : {},
      ),
      { day, kind: "worked", who, payday: day, pounds: dice.whole(500, 600) },
      { day, kind: "sent", fate },
      ...(dice.chance(0.6)
        ? [{ day: addDays(day, dice.whole(1, 30)), kind: "tidied" } as const]
        : []),
      ...(dice.chance(0.4) ? trouble(stage, time) : []),
    ];
  },

  /** Nobody ticks somebody, who gets a run of their own a day later. */
  forgotten: (stage) => {
    const { dice, newcomer } = stage;
    const [who, other] = [newcomer(), newcomer()];
    const time = somePayday(stage);
    const { payday, made, sent } = time;
    return [
      hire(who, personOf(dice)),
      hire(other, personOf(dice)),
      bonusOn(stage, who, payday),
      { day: made, kind: "made", payday, without: who },
      { day: dice.pick([made, sent, addDays(payday, 2)]), kind: "added", who, payday },
      ...(dice.chance(0.7) ? trouble(stage, time) : []),
    ];
  },

  /** A run is to be made again, and then forgotten for a while. */
  interrupted: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { payday, sent, next } = somePayday(stage);
    return [
      hire(who, personOf(dice)),
      bonusOn(stage, who, payday),
      { day: sent, kind: "closed", payday },
      { day: dice.pick([payday, addDays(next, -2), addDays(next, 5)]), kind: "tidied" },
    ];
  },

  /** Holiday pay or a bonus for somebody who has left. */
  paidAfterLeaving: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { payday, made, next } = somePayday(stage);
    const day = addDays(next, dice.whole(-20, 20));
    return [
      hire(who, personOf(dice)),
      { day: addDays(made, -2), kind: "left", who, lastDay: addDays(payday, -1) },
      ...(dice.chance(0.3)
        ? [{ day: addDays(payday, -2), kind: "sent", fate: "rejected" } as const]
        : []),
      { day, kind: "worked", who, payday: day, pounds: dice.whole(300, 400) },
      { day, kind: "sent", fate: dice.pick(["accepted", "accepted", "rejected", "lost"]) },
      { day: addDays(day, 3), kind: "tidied" },
    ];
  },

  /** A rejected run stays as it is, or an unsent one is discarded. */
  typedAnew: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { payday, sent } = somePayday(stage);
    return [
      hire(who, personOf(dice)),
      bonusOn(stage, who, payday),
      ...(dice.chance(0.6) ? [{ day: sent, kind: "sent", fate: "rejected" } as const] : []),
      { day: dice.pick([sent, addDays(payday, 2)]), kind: "typedAnew", payday },
      { day: addDays(payday, 3), kind: "tidied" },
    ];
  },

  /** HMRC rejects some of their runs, and nobody looks at them before the next paydays. */
  weeklyStaff: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const first = addDays("2026-06-05", 7 * dice.whole(0, 20));
    const pay = dice.chance(0.5)
      ? ({ type: "hourly", rate: 14, hours: 37.5 } as const)
      : ({ type: "fixed", yearly: 26_000 } as const);
    const startedOn = addDays(first, -4);
    const person = personOf(dice, { group: "W1", pay, startedOn, declaration: "A" });
    const weeks = Array.from({ length: 8 }, (_, week) => addDays(first, 7 * week));
    return [
      hire(who, person, { day: startedOn }),
      bonusOn(stage, who, weeks[dice.whole(1, 6)] ?? first),
      ...weeks.flatMap((payday): Mishap[] => [
        { day: addDays(payday, -1), kind: "made", group: "W1", payday },
        { day: payday, kind: "sent", ...(dice.chance(0.3) && { fate: "rejected" }) },
      ]),
      { day: addDays(first, 7 * dice.whole(2, 9)), kind: "tidied" },
      { day: addDays(first, 50), kind: "left", who, lastDay: addDays(first, 49) },
    ];
  },

  /** Typed hours stay with a run that is made again. */
  hourlyStaff: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, made, sent } = time;
    const pay = { type: "hourly", rate: 14, hours: 130 } as const;
    return [
      hire(who, personOf(dice, { pay })),
      { day: addDays(made, -1), kind: "hours", who, payday, hours: dice.whole(60, 160) },
      bonusOn(stage, who, payday),
      ...(dice.chance(0.5)
        ? [{ day: sent, kind: "changed", who, fields: { taxCode: "1100L" } } as const]
        : []),
      ...trouble(stage, time),
    ];
  },

  /** The last day has the wrong month or year, which is seen before HMRC has it. */
  wrongLeavings: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, made, sent } = time;
    const lastDay = addDays(payday, -1);
    const yearBefore = `${Number(lastDay.slice(0, 4)) - 1}${lastDay.slice(4)}`;
    const typed = dice.pick([addDays(lastDay, -30), addDays(lastDay, 25), yearBefore]);
    return [
      hire(who, personOf(dice)),
      bonusOn(stage, who, payday),
      { day: addDays(made, -2), kind: "left", who, lastDay, typed },
      { day: sent, kind: "stayed", who },
      { day: sent, kind: "left", who, lastDay },
      ...(dice.chance(0.6) ? trouble(stage, time) : []),
    ];
  },

  /** HMRC rejects the final payment because of a typing error in the leaver's record. */
  wrongLeavers: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { payday, made, next } = somePayday(stage);
    return [
      hire(who, personOf(dice)),
      { day: addDays(made, -3), kind: "mistyped", who, typed: TYPING_ERRORS.nino() },
      { day: addDays(made, -2), kind: "left", who, lastDay: addDays(payday, -1) },
      { day: dice.pick([payday, addDays(next, 3)]), kind: "tidied" },
    ];
  },

  rejections: (stage) => {
    const who = stage.newcomer();
    const time = somePayday(stage);
    return [
      hire(who, personOf(stage.dice)),
      bonusOn(stage, who, time.payday),
      ...trouble(stage, time),
    ];
  },

  /** Somebody gives notice after the run was made. */
  lateLeavers: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, sent, month } = time;
    const lastDay = addDays(firstOfMonth(month, 1), -1);
    return [
      hire(who, personOf(dice)),
      bonusOn(stage, who, payday),
      { day: sent, kind: "left", who, lastDay: dice.pick([payday, addDays(payday, -1), lastDay]) },
      ...(dice.chance(0.3) ? [{ day: sent, kind: "stayed", who } as const] : []),
      ...(dice.chance(0.6) ? trouble(stage, time) : []),
    ];
  },

  /** The leaving date is in the final payment when it turns out to be wrong. */
  cancelledLeavings: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const time = somePayday(stage);
    const { payday, made, sent } = time;
    return [
      hire(who, personOf(dice)),
      bonusOn(stage, who, payday),
      { day: addDays(made, -2), kind: "left", who, lastDay: addDays(payday, -1) },
      { day: sent, kind: "stayed", who },
      ...trouble(stage, time),
    ];
  },

  comeBack: (stage) => comeBack(stage, stage.dice.chance(0.5) ? "AN" : null),

  /** Directors on the alternative method. */
  directorsComeBack: (stage) => comeBack(stage, "AL"),

  /** A few hours of casual work, and then a permanent job with a record of its own. */
  secondJobs: (stage) => {
    const { dice, newcomer } = stage;
    const [who, permanent] = [newcomer(), newcomer()];
    const { month } = somePayday(stage);
    const day = addDays(month, 8);
    const casual = personOf(dice, {
      startedOn: month,
      declaration: "B",
      pay: { type: "fixed", yearly: 0 },
    });
    return [
      { day: month, kind: "hired", who, job: { human: who, person: casual, frequency: "IR" } },
      { day, kind: "worked", who, payday: day, pounds: 400 },
      { day, kind: "sent" },
      { day: addDays(day, 1), kind: "left", who, lastDay: day },
      {
        day: addDays(day, 2),
        kind: "hired",
        who: permanent,
        job: {
          human: who,
          person: personOf(dice, { startedOn: addDays(day, 1), declaration: "B" }),
        },
      },
    ];
  },

  permanentJobs: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { month } = somePayday(stage);
    const day = addDays(month, 6);
    const casual = personOf(dice, {
      startedOn: month,
      declaration: "B",
      pay: { type: "fixed", yearly: 0 },
    });
    return [
      { day: month, kind: "hired", who, job: { human: who, person: casual, frequency: "IR" } },
      { day, kind: "worked", who, payday: day, pounds: 400 },
      { day, kind: "sent" },
      { day: addDays(day, 2), kind: "permanent", who, from: addDays(day, 3), yearly: 24_000 },
    ];
  },

  /** Appointed in mid-year, and the office enters it later. */
  lateAppointments: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const { month, payday } = somePayday(stage);
    const appointedOn = firstOfMonth(month, -dice.whole(0, 3));
    const fields = {
      jobTitle: "Director",
      director: { code: dice.pick(["AN", "AL"]), appointedOn },
    };
    return [
      hire(who, personOf(dice)),
      { day: addDays(month, 4), kind: "changed", who, fields },
      bonusOn(stage, who, payday),
    ];
  },

  /** A director's salary once a year, and a bonus beside it. */
  annualPay: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const person = personOf(dice, { isDirector: true, pay: { type: "fixed", yearly: 20_000 } });
    const { payday } = somePayday(stage);
    const first = addDays(payday, -dice.whole(8, 15));
    return [
      {
        day: FIRST_DAY,
        kind: "hired",
        who,
        job: {
          human: who,
          person,
          frequency: "MA",
          also: { director: { code: "AN", appointedOn: "2021-09-01" } },
        },
      },
      { day: first, kind: "worked", who, payday: first, pounds: 9_000 },
      { day: first, kind: "sent" },
      { day: addDays(first, 5), kind: "worked", who, payday: addDays(first, 5), pounds: 3_000 },
    ];
  },

  /** Former staff with a pension and medical cover. */
  pensioners: (stage) => {
    const who = stage.newcomer();
    const person = personOf(stage.dice, { born: "1950-02-11", letter: "C" });
    const also = { jobTitle: "Pensioner", pensionPayee: true };
    return [
      hire(who, person, { also }),
      { day: "2027-04-10", kind: "covered", who, pounds: stage.dice.whole(40, 100) },
    ];
  },

  /** A digit too many in the figures of earlier software. */
  wrongOpenings: (stage) => {
    const { dice, newcomer } = stage;
    const who = newcomer();
    const months = dice.whole(1, 4);
    const opening = {
      months,
      lastPayday: PAYDAYS[months - 1] ?? "",
      pay: 2_500 * months,
      tax: Math.round(29_020 * months) / 100,
      ni: Math.round(11_616 * months) / 100,
    };
    const person = personOf(dice, { opening });
    const first = PAYDAYS[months] ?? "";
    const typed = { ...opening, pay: opening.pay * 10 };
    const { starter } = formOf(who, { ...person, opening: typed });
    return [
      hire(who, person, { day: addDays(first, -10), typed: { starter } }),
      { day: addDays(first, dice.pick([-2, 2, 35])), kind: "corrected", who },
    ];
  },
} satisfies Record<string, Theme>;
export type MishapTheme = keyof typeof THEMES;

/**
 * Themes whose faults are known and not mended yet, each with the fault. Whoever mends one removes its line; until then, no story
 * has the theme unless it is asked for.
 */
const NOT_MENDED: Readonly<Partial<Record<MishapTheme, string>>> = {};

const ORDER: Readonly<Partial<Record<Mishap["kind"], number>>> = {
  made: 1,
  added: 2,
  typedAnew: 2,
  closed: 2,
  sent: 3,
  tidied: 4,
  yearEnd: 5,
};
const orderOf = (event: Mishap) =>
  event.kind === "sent" && event.fate ? 2 : (ORDER[event.kind] ?? 0);

export const inOrder = (events: readonly Mishap[]): Mishap[] =>
  events.toSorted((a, b) => a.day.localeCompare(b.day) || orderOf(a) - orderOf(b));

export interface PlotOptions {
  seed: number;
  /** Up to three at random if they aren't given. */
  themes?: readonly MishapTheme[];
}

export function plotOf({ seed, themes }: PlotOptions): Plot {
  const dice = diceOf(seed + 3_000_000_000);
  const all = Object.keys(THEMES) as MishapTheme[];
  const drawn = Array.from({ length: 3 }, () => dice.pick(all));
  const chosen = themes ?? drawn.filter((name) => !NOT_MENDED[name]);
  let next = 0;
  const stage = { dice, newcomer: () => next++ };
  const mishaps = chosen.flatMap((name): Mishap[] => THEMES[name](stage));
  const paydays = PAYDAYS.slice(0, RUNS);
  const runs = new Map<string, Mishap>(
    paydays.map((payday) => [payday, { day: addDays(payday, -3), kind: "made", payday }]),
  );
  // Each payday has one run, also if two themes want one of their own.
  for (const event of mishaps) {
    if (event.kind === "made") runs.set(`${event.payday}${event.group ?? ""}`, event);
  }
  const others = mishaps.filter(({ kind }) => kind !== "made");
  const sent = paydays.map((payday): Mishap => ({ day: addDays(payday, -2), kind: "sent" }));
  // Some offices look at last year's runs only after the tax year, or with the next payday.
  const end: Mishap[] = [
    { day: dice.pick(["2027-04-03", "2027-04-03", "2027-04-12", "2027-05-02"]), kind: "tidied" },
    { day: "2027-06-03", kind: "tidied" },
    { day: "2027-06-04", kind: "yearEnd", year: 2026 },
    { day: "2027-06-04", kind: "yearEnd", year: 2027 },
  ];
  return { seed, themes: chosen, events: inOrder([...others, ...runs.values(), ...sent, ...end]) };
}
