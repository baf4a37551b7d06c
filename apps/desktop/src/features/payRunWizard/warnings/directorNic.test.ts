import type { Employee } from "@quorvex/contracts/employee";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";

const director = (
  change: NonNullable<Employee["director"]>,
  facts: Partial<PayrollCreateRow> = {},
) => payFacts({ jobTitle: "Director", director: change, ...facts });
const AL = director({ code: "AL" });

const PAYDAYS: readonly Day[] = [
  ..."04-28 05-28 06-26 07-28 08-28 09-28 10-28 11-27 12-24".split(" ").map((day) => `2026-${day}`),
  "2027-01-28",
  "2027-02-26",
];
/** Paid on every payday before March, except where `salaryOn` gives 0. */
const toFebruary = (facts: PayrollCreateRow, salaryOn: (month: string) => number) =>
  paidBefore(
    facts,
    ...PAYDAYS.map((day): [Day, number] => [day, salaryOn(day.slice(5, 7))]).filter(
      ([, salary]) => salary,
    ),
  );
const bonusInJune = (month: string) => (month === "06" ? 22_500 : 2_500);
const sinceJanuary = (month: string) => (month < "03" ? 3_500 : 0);

const said = (facts: PayrollCreateRow, payday: Day, salary: number) =>
  warningTexts(workedPayment(facts, payday, { salary })).filter((text) =>
    text.includes("National Insurance"),
  );

const SETTLES = "This payment settles the director's National Insurance for the tax year so far: ";
const UNKNOWN =
  "The director's National Insurance for the year isn't settled: pay from 6 April until 28/01/2027 isn't known.";

const employee = paidBefore(
  payFacts(),
  ...PAYDAYS.slice(0, 6).map((day): [Day, number] => [day, 4_000]),
);
const appointed = {
  jobTitle: "Director",
  director: { code: "AN", appointedOn: "2026-08-01" },
} as const;
const startedInJune = { dateStarted: "2026-06-01", starterType: { source: "existing" } } as const;

test.each<[string, PayrollCreateRow, Day, salary: number, said: string[]]>([
  [
    "March settles a bonus",
    toFebruary(AL, bonusInJune),
    "2027-03-26",
    2_500,
    [`${SETTLES}£1,215.30. On this payment alone it would be £116.16.`],
  ],
  ["an even year", toFebruary(AL, () => 2_500), "2027-03-26", 2_500, []],
  ["February, after a bonus", toFebruary(AL, bonusInJune), "2027-02-26", 2_500, []],
  [
    "the annual method, March after a bonus",
    toFebruary(director({ code: "AN" }), bonusInJune),
    "2027-03-26",
    2_500,
    [],
  ],
  [
    "the annual method, after a late appointment",
    { ...employee, ...appointed },
    "2026-10-28",
    4_000,
    [`${SETTLES}-£208.56. On this payment alone it would be £236.16.`],
  ],
  ["annual pay", director({ code: "AL" }, { payrollType: "MA" }), "2027-03-26", 30_000, []],
  ["irregular pay", director({ code: "AL" }, { payrollType: "IR" }), "2027-03-26", 5_000, []],
  [
    "a year that isn't known",
    toFebruary(AL, sinceJanuary),
    "2027-03-26",
    3_500,
    [`${UNKNOWN} If there was none, tick so in the starter information.`],
  ],
  [
    "a year of which this is the only payment here",
    AL,
    "2027-03-26",
    3_500,
    [`${UNKNOWN.replace("28/01", "26/03")} If there was none, tick so in the starter information.`],
  ],
  [
    "of a job that began in it",
    toFebruary({ ...AL, ...startedInJune }, sinceJanuary),
    "2027-03-26",
    3_500,
    [UNKNOWN],
  ],
  ["a month before its end", toFebruary(AL, sinceJanuary), "2027-02-26", 3_500, []],
  [
    "nobody else paid",
    { ...toFebruary(AL, sinceJanuary), noEarlierPayIn: [2026] },
    "2027-03-26",
    800,
    [`${SETTLES}-£392.32. On this payment alone it would be £0.00.`],
  ],
])("a director's NI that looks wrong is explained: %s", (_case, facts, payday, salary, texts) => {
  const before = facts.recentPayrolls.filter(({ paymentDate }) => paymentDate < payday);
  expect(said({ ...facts, recentPayrolls: before }, payday, salary)).toEqual(texts);
});
