import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { PaidHours } from "@quorvex/contracts/payroll";
import { addDays } from "@quorvex/rules/calendar/days";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import { afterPayday, asSent } from "../../../../test/wizardPayments.ts";
import { rowMarks } from "../details/rowMarks.ts";
import { contextOf, newPayRunOf } from "../run/newPayRun.ts";
import { daysNoteOf } from "../run/daysNote.ts";
import { hoursDaysChosen, opened } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { warningsOf } from "../warnings/warnings.ts";
import { withAdvice } from "./advice.ts";
import { daysChoices, daysPaidOn, importsDue } from "./daysPaid.ts";
import { changedRow, type Facts, newRow, type RunRow } from "./runRow.ts";
import { type RunBasis, workRow } from "./workRow.ts";

const PAYDAY = "2026-09-18";
const OWN = { start: "2026-09-14", end: "2026-09-20" };
const weeksLater = ({ start, end }: DayRange, weeks: number): DayRange => {
  return { start: addDays(start, weeks * 7), end: addDays(end, weeks * 7) };
};
const BEFORE = weeksLater(OWN, -1);
const OLDEST = weeksLater(OWN, -2);
const hourly = { payrollType: "W1", salaryType: "hourly", hourlyPrice: 14 } as const;
const cook = payFacts({ ...hourly, hoursTotal: 30 });
/** Paid 30 hours on the Friday before. */
const regular = asSent(afterPayday(cook, "2026-09-11"));
/** The company's record: paid on the Friday of the week, or a week later. */
const [IN_TIME, IN_ARREARS] = [4, 11];

type Entered = [days: DayRange, hours: number];

function basisWith(
  entered: readonly Entered[],
  { after, said, facts = regular }: { after?: number; said?: DayRange; facts?: Facts },
): RunBasis {
  const hours = entered.map(([days, one]) => ({ importId: days.start, hours: one, ...days }));
  const factsById = new Map([[facts._id, facts]]);
  const state = opened([facts], PAYDAY);
  return {
    factsById,
    paymentDate: PAYDAY,
    rates: config,
    today: PAYDAY,
    t: texts.en,
    entered: new Map(hours.length > 0 ? [[facts._id, hours]] : []),
    hoursWait: { W1: after },
    context: contextOf(said ? hoursDaysChosen(state, "W1", said) : state, factsById),
  };
}

/** The hours of each button, for the hours that are asked about. */
function asked(
  after: number | undefined,
  entered: readonly Entered[],
  change: Partial<RunRow> = {},
) {
  const row = changedRow(newRow(regular, PAYDAY), change);
  return warningsOf(workRow(row, basisWith(entered, { after })), "review", texts.en)
    .filter(({ name }) => name === "phoneHours")
    .map(({ advice }) => advice?.changes.map(({ workingHours }) => workingHours));
}

test.each<[string, number, Entered[], Partial<RunRow>, number[][]]>([
  ["as many as the usual ones", IN_TIME, [[OWN, 30]], {}, []],
  ["fewer", IN_TIME, [[OWN, 26]], {}, [[-4]]],
  ["none", IN_TIME, [[OWN, 0]], {}, [[-30]]],
  ["hours for an empty box", IN_TIME, [[OWN, 26]], { workingHours: null }, [[26]]],
  ["a correction of the week before", IN_TIME, [[BEFORE, 32]], {}, [[2]]],
  [
    "a few hours for the week before, which can come on top",
    IN_TIME,
    [[BEFORE, 5]],
    {},
    [[5, -25]],
  ],
  ["a week that nobody has paid", IN_TIME, [[OLDEST, 28]], {}, [[28]]],
  [
    "both weeks",
    IN_TIME,
    [
      [BEFORE, 26],
      [OWN, 31],
    ],
    {},
    [[1], [-4]],
  ],
  [
    "both weeks, typed together",
    IN_TIME,
    [
      [BEFORE, 32],
      [OWN, 31],
    ],
    { workingHours: 33 },
    [],
  ],
  [
    "as many typed as for the week before, which can be the payday's own",
    IN_TIME,
    [[OLDEST, 28]],
    { workingHours: 28 },
    [[28]],
  ],
  [
    "the week before, typed with the usual hours",
    IN_TIME,
    [[OLDEST, 28]],
    { workingHours: 58 },
    [],
  ],
  [
    "more to take off than there is",
    IN_TIME,
    [
      [BEFORE, 0],
      [OWN, 8],
    ],
    { workingHours: 8 },
    [[-8]],
  ],
  [
    "nothing to take it off",
    IN_TIME,
    [
      [BEFORE, 26],
      [OWN, 0],
    ],
    { workingHours: 0 },
    [],
  ],
  [
    "a few hours that can come on top, beside a week without work",
    IN_TIME,
    [
      [BEFORE, 5],
      [OWN, 0],
    ],
    { workingHours: 0 },
    [[5]],
  ],
  ["the next payday's, in arrears", IN_ARREARS, [[OWN, 12]], {}, []],
  [
    "this payday's, in arrears",
    IN_ARREARS,
    [
      [BEFORE, 26],
      [OWN, 12],
    ],
    {},
    [[-4]],
  ],
  ["none, in arrears", IN_ARREARS, [[BEFORE, 0]], {}, [[-30]]],
])("hours from the phone: %s", (_what, after, entered, change, buttons) => {
  expect(asked(after, entered, change)).toEqual(buttons);
});

describe("the payment says for which days its hours are", () => {
  /** After the first button beside each question, or “No change needed”. */
  function paidHours(
    after: number | undefined,
    entered: readonly Entered[],
    press: boolean,
    change = {},
  ) {
    const basis = basisWith(entered, { after });
    let worked = workRow(changedRow(newRow(regular, PAYDAY), change), basis);
    for (const { advice } of warningsOf(worked, "review", texts.en)) {
      if (!advice) continue;
      const [first] = press ? advice.changes : [];
      const settled = withAdvice(worked.row, regular, { about: advice.about, ...first });
      worked = workRow(changedRow(worked.row, settled), basis);
    }
    return worked.request?.paidHours;
  }

  test.each<[string, Entered[], boolean, Partial<RunRow>, PaidHours[]]>([
    ["usual ones", [], true, {}, [{ ...OWN, hours: 30 }]],
    ["typed ones", [], true, { workingHours: 22 }, [{ ...OWN, hours: 22 }]],
    [
      "with what buttons have added",
      [
        [BEFORE, 32],
        [OWN, 26],
      ],
      true,
      {},
      [
        { ...OWN, hours: 26, entered: 26 },
        { ...BEFORE, hours: 2, entered: 32 },
      ],
    ],
    [
      "an answer that they are right",
      [
        [BEFORE, 32],
        [OWN, 26],
      ],
      false,
      {},
      [
        { ...OWN, hours: 30, entered: 26 },
        { ...BEFORE, hours: 0, entered: 32 },
      ],
    ],
    [
      "an answer that typed hours are those of an earlier week",
      [[OLDEST, 28]],
      false,
      { workingHours: 28 },
      [
        { ...OWN, hours: 0 },
        { ...OLDEST, hours: 28, entered: 28, isTyped: true },
      ],
    ],
    [
      "a part of what has to be taken off",
      [
        [BEFORE, 0],
        [OWN, 8],
      ],
      true,
      { workingHours: 8 },
      [
        { ...OWN, hours: 8 },
        { ...BEFORE, hours: -8 },
      ],
    ],
  ])("%s", (_what, entered, press, change, expected) => {
    expect(paidHours(IN_TIME, entered, press, change)).toEqual(expected);
  });

  test("and so does its row, if they aren't those of the payday's own period", () => {
    const marks = (after: number) => {
      const worked = workRow(newRow(regular, PAYDAY), basisWith([[BEFORE, 30]], { after }));
      return rowMarks(worked, PAYDAY, texts.en).map(({ text }) => text);
    };
    expect([marks(IN_TIME), marks(IN_ARREARS)]).toEqual([[], ["Hours for 07/09–13/09"]]);
  });

  test("but not before the employer uses the phone", () => {
    expect(paidHours(undefined, [], true)).toEqual([]);
    expect(paidHours(undefined, [[OWN, 30]], true)).toEqual([{ ...OWN, hours: 30 }]);
  });
});

const BOTH: Entered[] = [
  [BEFORE, 26],
  [OWN, 31],
];

test.each<
  [string, Entered[], Parameters<typeof basisWith>[1], [ReturnType<typeof daysNoteOf>, DayRange?]]
>([
  ["hours of the earlier week can be late ones", [[BEFORE, 26]], {}, ["question"]],
  ["also beside newer ones", BOTH, {}, ["question"]],
  ["as long as nobody knows which payday has paid them", [[OLDEST, 26]], {}, ["question"]],
  ["in time, nothing is new", [[OWN, 26]], {}, [null, OWN]],
  ["old ones are named by the review", [[OLDEST, 26]], { after: IN_ARREARS }, [null, BEFORE]],
  ["the record says it", BOTH, { after: IN_TIME }, [null, OWN]],
  ["an answer can be taken back", BOTH, { said: BEFORE }, ["line", BEFORE]],
  ["or on a later payday, in arrears", BOTH, { after: IN_ARREARS }, ["line", BEFORE]],
  ["or in time", [[BEFORE, 26]], { after: IN_TIME }, ["line", OWN]],
])("which hours the payday pays, on step 1: %s", (_what, entered, known, [note, paid]) => {
  const basis = basisWith(entered, known);
  const [choice] = daysChoices(basis);
  const hoursWait = basis.context?.hoursWait;
  expect(choice?.paid ?? undefined).toEqual(paid);
  expect(choice && daysNoteOf(choice, { step: "employees", hoursWait, worked: [] })).toBe(note);
});

test("step 1 offers the hours of the days that are paid, and the review compares no others", () => {
  const imports = [BEFORE, OWN].map((days) => ({
    importId: days.start,
    period: { ...days, freq: "W1" as const },
    people: [{ employeeId: regular._id, name: "Ada Low", hours: 26, enteredAt: "" }],
    summary: {} as never,
  }));
  for (const said of [BEFORE, OWN])
    expect(importsDue(imports, basisWith([], { said }))).toMatchObject([{ importId: said.start }]);
  expect(importsDue(imports, basisWith(BOTH, {}))).toEqual([]);
  expect(asked(undefined, BOTH)).toEqual([]);
});

test.each<[string, Entered[], Parameters<typeof basisWith>[1], number | undefined]>([
  ["an answer", [[BEFORE, 26]], { said: BEFORE }, IN_ARREARS],
  ["the same hours as on the phone", [[OWN, 30]], {}, IN_TIME],
  ["other hours, which can be those of the week before", [[OWN, 26]], {}, undefined],
  ["an open question", [[BEFORE, 30]], {}, undefined],
  ["what the company's record says already", [[OWN, 30]], { after: IN_TIME }, undefined],
])("the run tells which hours are paid: %s", (_what, entered, known, wait) => {
  const basis = basisWith(entered, known);
  const worked = [workRow(newRow(regular, PAYDAY), basis)];
  const state = { ...opened([regular], PAYDAY), hoursWait: basis.context?.hoursWait };
  expect(newPayRunOf(state, worked, {}).hoursWait).toEqual(wait && { W1: wait });
});

test("typed hours can be those of the earlier period, so the review asks before it compares them", () => {
  const on = (hours: number, known: Parameters<typeof basisWith>[1] = {}) => {
    const basis = basisWith([[OWN, hours]], known);
    const worked = workRow(newRow(regular, PAYDAY), basis);
    const run = { hoursWait: basis.context?.hoursWait, worked: [worked] };
    const [choice] = daysChoices(basis);
    const noteOn = (step: "details" | "review") => choice && daysNoteOf(choice, { ...run, step });
    const named = warningsOf(worked, "review", texts.en).map(({ name }) => name);
    return [noteOn("details"), noteOn("review"), ...named];
  };
  expect(on(26)).toEqual([null, "question"]);
  expect(on(30)).toEqual([null, null]);
  expect(on(26, { said: OWN })).toEqual(["line", "line", "phoneHours"]);
  expect(on(26, { said: BEFORE })).toEqual(["line", "line"]);
  // A run that had the same hours by chance has told the record a wrong answer.
  expect(on(26, { after: IN_TIME })).toEqual(["line", "line", "phoneHours"]);
  expect(on(30, { after: IN_TIME })).toEqual([null, null]);
});

test("the review shows the days beside a whole period that nobody seems to have paid", () => {
  const on = (days: DayRange, facts = regular) => {
    const basis = basisWith([[days, 28]], { after: IN_TIME, facts });
    const worked = [workRow(newRow(facts, PAYDAY), basis)];
    const [choice] = daysChoices(basis);
    return choice && daysNoteOf(choice, { step: "review", hoursWait: undefined, worked });
  };
  const recentPayrolls = regular.recentPayrolls.map((one) => ({ ...one, workingHours: 0 }));
  expect([on(OLDEST), on(BEFORE)]).toEqual(["line", null]);
  expect(on(BEFORE, { ...regular, recentPayrolls })).toBe("line");
});

test("hours that were paid too much are taken off a later salary by hand", () => {
  const salaried = { ...regular, salaryType: "fixed", fixedSalary: 24_000 } as const;
  const basis = basisWith([[BEFORE, 26]], { after: IN_TIME, facts: salaried });
  const said = warningsOf(workRow(newRow(salaried, PAYDAY), basis), "review", texts.en);
  expect(said.find(({ name }) => name === "phoneHours")?.text).toContain("Take 4 hours off");
});

test("a typed salary doesn't pass for hours that were taken off", () => {
  const salaried = { ...regular, salaryType: "fixed", fixedSalary: 24_000 } as const;
  const basis = basisWith([[BEFORE, 0]], { after: IN_TIME, facts: salaried });
  const row = changedRow(newRow(salaried, PAYDAY), { salary: 500 });
  expect(workRow(row, basis).row.advice).toBeUndefined();
});

test("an empty box of somebody who has left doesn't pass for hours that were taken off", () => {
  const basis = basisWith([[BEFORE, 0]], { after: IN_TIME });
  const row = changedRow(newRow(regular, PAYDAY), { workingHours: null, pal: { type: "regular" } });
  expect(workRow(row, basis).row.advice).toBeUndefined();
});

test.each([
  ["the record says the days", IN_TIME],
  ["nobody has said them yet", undefined],
])("hours on the phone are offered for an empty box: %s", (_what, after) => {
  const basis = basisWith([[OWN, 26]], { after });
  const named = (change: Partial<RunRow>) =>
    warningsOf(workRow(changedRow(newRow(regular, PAYDAY), change), basis), "review", texts.en);
  const [offer, ...others] = named({ workingHours: null });
  expect([offer?.name, others]).toEqual(["phoneHours", []]);
  const advice = offer?.advice ? [{ about: offer.advice.about }] : [];
  expect(named({ workingHours: null, advice })).toMatchObject([{ name: "noBasicPay" }]);
  const added = advice.map((one) => ({ ...one, workingHours: 26 }));
  expect(named({ workingHours: 26, advice: added })).toEqual([]);
});

test("a payday near the end of a month pays the same hours when it moves over a weekend", () => {
  const monthly = { payrollType: "M1" } as const;
  const basis = { ...basisWith([], {}), hoursWait: { M1: 31 } };
  const paid = ["2026-11-06", "2026-12-04", "2027-01-06"].map((day) =>
    daysPaidOn(day, monthly, basis),
  );
  expect(paid.map((days) => days?.start)).toEqual(["2026-10-06", "2026-11-06", "2026-12-06"]);
});

describe("a wrong answer about the days is put right on a later payday", () => {
  const EARLIER = OLDEST;
  /** The last payday paid the week before, not its own one. */
  function corrected(paidHours: PaidHours, entered: Entered[], more: object = {}) {
    const recentPayrolls = regular.recentPayrolls.map((one) => {
      return { ...one, paidHours: [paidHours], ...more };
    });
    const facts = { ...regular, recentPayrolls };
    return workRow(
      newRow(facts, PAYDAY),
      basisWith(entered, { facts, after: IN_TIME, said: BEFORE }),
    );
  }

  test("also for the hours that were paid by it", () => {
    const { owedHours, request } = corrected({ ...BEFORE, hours: 30 }, [
      [EARLIER, 30],
      [BEFORE, 26],
    ]);
    expect(owedHours).toMatchObject([{ ...BEFORE, paid: undefined, owed: -4 }]);
    expect(request?.paidHours).toEqual([{ ...BEFORE, hours: 30 }]);
  });

  test("but “No change needed” was about the phone's hours of the other week", () => {
    const { owedHours } = corrected({ ...BEFORE, hours: 30, entered: 26 }, [
      [EARLIER, 26],
      [BEFORE, 26],
    ]);
    expect(owedHours).toMatchObject([
      { ...BEFORE, owed: -4 },
      { ...EARLIER, owed: -4 },
    ]);
  });

  test("and hours that were taken from the phone too early aren't paid again", () => {
    const worked = corrected({ ...BEFORE, hours: 26 }, [[BEFORE, 28]], { timesheetImportId: "i" });
    expect(warningsOf(worked, "review", texts.en).map(({ text }) => text)).toEqual([
      "The employer entered 28 hours on the phone for 07/09–13/09, and 26 were paid before. This payment has 30 more. Take 28 hours off this payment.",
    ]);
  });
});

test("whoever is paid monthly now can have open weeks within the first month", () => {
  const facts = asSent(payFacts({ ...hourly, payrollType: "M1" }));
  const month = { start: "2026-09-06", end: "2026-10-05" };
  const workedWith = (entered: Entered[], workingHours: number | null) =>
    workRow(changedRow(newRow(facts, PAYDAY), { workingHours }), basisWith(entered, { facts }));
  const both: Entered[] = [
    [OWN, 28],
    [month, 60],
  ];
  expect(workedWith(both, 60).owedHours).toMatchObject([{ ...OWN, isOwn: false, owed: 28 }]);
  const said = warningsOf(workedWith([[OWN, 0]], null), "review", texts.en);
  expect(said.map(({ name }) => name)).toContain("noBasicPay");
});

test("0 hours for another week don't answer for an empty box", () => {
  const isNamed = (days: DayRange) => {
    const row = changedRow(newRow(regular, PAYDAY), { workingHours: null });
    const worked = workRow(row, basisWith([[days, 0]], { after: IN_TIME }));
    return warningsOf(worked, "review", texts.en).some(({ name }) => name === "noBasicPay");
  };
  expect([OWN, BEFORE].map(isNamed)).toEqual([false, true]);
});

test("typed hours aren't taken for late ones before the days are said, and an extra payment assumes none", () => {
  const basis = basisWith([[OLDEST, 28]], {});
  const typed = workRow(changedRow(newRow(regular, PAYDAY), { workingHours: 28 }), basis);
  expect(typed.row.advice ?? []).toEqual([]);
  expect(warningsOf(typed, "review", texts.en).map(({ name }) => name)).not.toContain(
    "outdatedAdvice",
  );
  const extra = changedRow(newRow(regular, PAYDAY, true), { workingHours: 2 });
  expect(workRow(extra, basis).request?.paidHours ?? []).toEqual([]);
});

test("hours of a missed payday are owed beside a later salary", () => {
  const facts: Facts = { ...regular, salaryType: "fixed", fixedSalary: 24_000, recentPayrolls: [] };
  const basis = basisWith([[BEFORE, 26]], { after: IN_TIME, facts });
  expect(workRow(newRow(facts, PAYDAY), basis).owedHours).toMatchObject([{ ...BEFORE, owed: 26 }]);
});

test("on the first payday of a tax year, the period before is the last whole one", () => {
  const lastWeek = { start: "2027-03-29", end: "2027-04-04" };
  const entered = new Map([[regular._id, [{ importId: "i", hours: 26, ...lastWeek }]]]);
  const basis = { ...basisWith([], {}), paymentDate: "2027-04-09", entered };
  expect(daysChoices(basis)).toMatchObject([{ periods: [lastWeek, {}], paid: null }]);
});
