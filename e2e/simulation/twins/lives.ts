/** Ordinary lives, each told twice: as the office hears of it and enters it, and for a twin of whom everything is known in time. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import type { RunRow } from "../../../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import { texts } from "../../../apps/desktop/src/features/statutoryForms/texts.ts";
import { weekdaysOfRecord } from "../../../apps/desktop/src/shared/holiday/workingWeek.ts";
import { taxOn } from "../deductions.ts";
import { type Dice, diceOf } from "../dice.ts";
import { firstOfMonth } from "../employer.ts";
import { personOf } from "../mistakes/themes.ts";
import { changeOf, type SickRecord } from "../records.ts";
import { aweOf, type Event, MONDAY_TO_FRIDAY, type Person, type PreviousJob } from "../story.ts";

/** What the office sends. `:id` is the employee's. */
export interface Change {
  path: string;
  method?: "POST" | "PUT";
  body: object;
}
type EmployeeRecord = Parameters<typeof weekdaysOfRecord>[0];
type Step = readonly [Day, Change | ((record: EmployeeRecord) => Change)];

export interface Telling {
  person: Person;
  /** What the employee form has beside the values of `person`. */
  form?: object;
  /** What the office enters, each on its day. A form can show something of the record. */
  steps?: readonly Step[];
  /** What the clerk enters once the review has these words. */
  answer?: readonly [words: string, change: Change];
  /** What the clerk types on this payday. */
  typed?: (payday: Day) => Partial<RunRow>;
}
export interface Life {
  heard: Telling;
  known: Telling;
  /** The year's gross pay and tax if it isn't given. NI is that of each month, so late pay has another. */
  compared?: readonly ("gross" | "tax" | "ni")[];
}

/** What comes late is settled before the tax year ends. */
const someday = (dice: Dice) => addDays("2026-06-03", dice.whole(0, 180));

const changed = (event: Event, sickness: SickRecord = { qualifyingDays: [], absences: [] }) => {
  const change = changeOf(event, sickness);
  if (!change) throw new Error(`${event.kind} changes no record`);
  return { ...change, path: `/employees/:id${change.path}` };
};

const newCode = (isNonCumulative: boolean) =>
  changed({ day: "", kind: "newTaxCode", who: 0, code: "1257L", isNonCumulative });

const sick = (
  person: Person,
  absence?: { start: Day; end: Day | null },
  days = person.weekdays,
) => {
  const manualAwe = aweOf(person) / 100;
  const absences = absence ? [{ ...absence, manualAwe }] : [];
  const event = { day: "", kind: "sick", who: 0, start: "", end: null, awe: 0 } as const;
  return changed(event, { qualifyingDays: days ?? MONDAY_TO_FRIDAY, absences });
};

const maternity = (person: Person, start: Day, end?: Day) =>
  changed({
    day: "",
    kind: "leave",
    who: 0,
    type: "smp",
    start,
    awe: aweOf(person),
    ...(end && { end }),
  });

/** "End SMP", unless its question says what to do instead. */
const ended = (type: "SMP" | "SSP", instead: Change): Change =>
  texts.en("end.message").includes("last day")
    ? instead
    : { method: "POST", path: "/employees/:id/kill-progress", body: { type } };

/** Nobody knows at first how long it will take. */
function offSick(dice: Dice, back: (end: Day, closed: Change) => Step): Life {
  const person = personOf(dice);
  const start = someday(dice);
  const end = addDays(start, dice.whole(3, 40));
  const [open, closed] = [sick(person, { start, end: null }), sick(person, { start, end })];
  return {
    heard: { person, steps: [[start, open], back(end, closed)] },
    known: { person, steps: [[start, closed]] },
  };
}

const PART_TIME = { hoursBand: "B", holidayDays: 16.8 };
const partTimer = (dice: Dice) =>
  personOf(dice, {
    pay: { type: "fixed", yearly: 15_600 },
    weekdays: dice.pick([
      [1, 2, 3],
      [2, 4, 5],
    ]),
  });

const LIVES: Readonly<Record<string, (dice: Dice) => Life>> = {
  /** The clerk saves the days that the form has ticked. If it has none, the clerk asks. */
  partTimerIsIll: (dice) => {
    const person = partTimer(dice);
    const start = someday(dice);
    const absence = { start, end: addDays(start, dice.whole(1, 12)) };
    const noted = addDays(absence.end, 1);
    const asShown: Step = [
      noted,
      (record) => {
        const ticked = weekdaysOfRecord(record);
        return sick(person, absence, ticked.length > 0 ? ticked : person.weekdays);
      },
    ];
    return {
      heard: { person, form: PART_TIME, steps: [asShown] },
      known: { person, form: PART_TIME, steps: [[noted, sick(person, absence)]] },
    };
  },

  /** The last day is entered some days or weeks after it. */
  stillIll: (dice) => offSick(dice, (end, closed) => [addDays(end, dice.whole(1, 30)), closed]),

  wellAgain: (dice) => offSick(dice, (end, closed) => [addDays(end, 1), ended("SSP", closed)]),

  /** The sick note was another person's. */
  notIll: (dice) => {
    const person = personOf(dice);
    const start = someday(dice);
    const end = addDays(start, dice.whole(0, 14));
    const seen = addDays(end, dice.whole(5, 45));
    return {
      heard: {
        person,
        steps: [
          [end, sick(person, { start, end })],
          [seen, sick(person)],
        ],
      },
      known: { person },
    };
  },

  /** Back at work before the leave is over. */
  backFromLeave: (dice) => {
    const person = personOf(dice);
    const start = addDays("2026-05-04", dice.whole(0, 60));
    const end = addDays(start, 7 * dice.whole(8, 25) - 1);
    const [whole, short] = [maternity(person, start), maternity(person, start, end)];
    return {
      heard: {
        person,
        steps: [
          ["2026-04-20", whole],
          [addDays(end, 2), ended("SMP", short)],
        ],
      },
      known: { person, steps: [["2026-04-20", short]] },
    };
  },

  /** The leave goes on, and the office hears of the last weeks when a payday has paid them as salary. */
  longerLeave: (dice) => {
    const person = personOf(dice);
    const start = addDays("2026-05-04", dice.whole(0, 60));
    const [end, weeks] = [addDays(start, 7 * dice.whole(2, 12) - 1), dice.whole(1, 6)];
    const planned = maternity(person, start, end);
    const whole = maternity(person, start, addDays(end, 7 * weeks));
    return {
      heard: {
        person,
        steps: [
          ["2026-04-20", planned],
          [addDays(end, dice.whole(1, 40)), whole],
        ],
      },
      known: { person, steps: [["2026-04-20", whole]] },
    };
  },

  /** The baby comes some weeks before the day from which the leave was planned. */
  earlyBaby: (dice) => {
    const person = personOf(dice);
    const start = someday(dice);
    const later = addDays(start, dice.whole(45, 60));
    const [weeks, born] = [7 * dice.whole(8, 12), addDays(start, dice.whole(3, 12))];
    const planned = maternity(person, later, addDays(later, weeks - 1));
    const leave = maternity(person, start, addDays(start, weeks - 1));
    return {
      heard: {
        person,
        steps: [
          ["2026-05-20", planned],
          [born, leave],
        ],
      },
      known: { person, steps: [["2026-05-20", leave]] },
    };
  },

  /** Nobody has entered the working days when the leave begins. */
  partTimerOnLeave: (dice) => {
    const person = partTimer(dice);
    const start = someday(dice);
    const leave: Step = [
      addDays(start, -14),
      maternity(person, start, addDays(start, 7 * dice.whole(4, 9) - 1)),
    ];
    return {
      heard: {
        person,
        form: PART_TIME,
        steps: [leave],
        answer: ["Days normally worked", sick(person)],
      },
      known: { person, form: PART_TIME, steps: [["2026-04-20", sick(person)], leave] },
    };
  },

  /** HMRC's notice has a new code, with the pay and tax of an earlier job. */
  notice: (dice) => {
    const startedOn = firstOfMonth(someday(dice));
    const pay = dice.whole(4_000, 9_000);
    const previous: PreviousJob = {
      lastDay: addDays(startedOn, -1),
      pay,
      tax: Math.round(pay * 12) / 100,
    };
    // HMRC hears of the job from the first payday.
    const day = addDays(startedOn, dice.whole(35, 90));
    const figures = changed({ day, kind: "codingNotice", who: 0, code: "1257L", previous });
    const person = personOf(dice, { startedOn });
    return {
      heard: {
        person: { ...person, declaration: "B" },
        steps: [[day, newCode(false)]],
        answer: ["previous pay", figures],
      },
      known: { person: { ...person, p45: previous } },
    };
  },

  /** In February, HMRC sends the codes for the next tax year. */
  nextYearsCode: (dice) => {
    const person = personOf(dice, { startedOn: "2026-11-02", declaration: "B" });
    const answer = ["is its notice for", newCode(true)] as const;
    const heard = { person, steps: [["2027-02-15", newCode(false)]], answer } as const;
    return { heard, known: { person } };
  },

  /** Other software has paid the first months of this job, and knew of the one before it. */
  movedAfterP45: (dice) => {
    const pay = dice.whole(4_000, 9_000);
    const tax = Math.round(pay * 12) / 100;
    const job = { months: 3, lastPayday: "2026-09-28", pay: 7_500, ni: 348.48 };
    const taxHere = taxOn((job.pay + pay) * 100, "1257L", "M1", 6) / 100 - tax;
    const person = personOf(dice, { startedOn: "2026-07-01" });
    const p45 = { payToDate: pay, taxToDate: tax };
    return {
      heard: {
        person: { ...person, opening: { ...job, tax: Math.round(taxHere * 100) / 100 } },
        answer: [
          "earlier job",
          { path: "/employees/:id", body: { starter: { source: "existing", p45 } } },
        ],
      },
      known: {
        person: {
          ...person,
          opening: { ...job, pay: job.pay + pay, tax: Math.round((taxHere + tax) * 100) / 100 },
        },
      },
    };
  },

  /** Medical cover that goes through the payroll is taxed like as much salary. */
  cover: (dice) => {
    const [person, amount] = [personOf(dice), dice.whole(40, 100)];
    const yearly = person.pay.type === "fixed" ? person.pay.yearly + 12 * amount : 0;
    const benefit = {
      category: "medical_insurance",
      paymentFrequency: "monthly",
      includeInPayroll: true,
    };
    const body = { ...benefit, amount, effectiveDate: "2026-04-06" };
    return {
      heard: {
        person,
        steps: [["2026-04-08", { method: "POST", path: "/api/benefits/:id", body }]],
      },
      known: { person: { ...person, pay: { type: "fixed", yearly } } },
    };
  },

  /** A bonus makes one month's NI another than its part of the year's. Both methods end with the year's. */
  directors: (dice) => {
    const person = personOf(dice, { isDirector: true });
    const [month, bonus] = [someday(dice).slice(0, 7), dice.whole(3_000, 9_000)];
    const typed = (payday: Day) => (payday.startsWith(month) ? { bonus } : {});
    const form = { director: { code: "AL", appointedOn: "2021-09-01" } };
    return { heard: { person, form, typed }, known: { person, typed }, compared: ["ni"] };
  },

  courtOrder: (dice) => {
    const person = personOf(dice);
    const fromNetPay = [{ key: 1, label: "Court order", amount: dice.whole(10, 90) }];
    const typed = () => ({ adjustments: { nonTaxOrNIC: [], fromNetPay, payrollGiving: null } });
    return { heard: { person, typed }, known: { person } };
  },
};

/** Lives whose faults are known and not mended yet, each with the fault. Whoever mends one removes its line. */
const NOT_MENDED: Readonly<Record<string, string>> = {};

/** Each life has dice of its own, so that a new one changes none of the others. */
export const livesOf = (seed: number): Readonly<Record<string, Life>> =>
  Object.fromEntries(
    Object.entries(LIVES).flatMap(([name, draw]) =>
      NOT_MENDED[name] ? [] : [[name, draw(diceOf(seed))] as const],
    ),
  );
