import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  leaveFrom,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";

const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: 160 } as const;
const reviewOf = (facts: PayrollCreateRow, payday: Day, typed: Partial<RunRow> = {}) =>
  warningTexts(workedPayment(facts, payday, typed));
const left = (dateOfLeaving: Day) => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" } as const,
});

test("a first payment with the full pay of a part of its time is questioned", () => {
  const starterType = { source: "checklist", declaration: "A" } as const;
  const starter = (dateStarted: Day, change: Partial<PayrollCreateRow> = {}) =>
    payFacts({ starterType, dateStarted, ...change });
  const asked = [expect.stringMatching(/^Started on .* check how much is owed/u)];
  const middle = starter("2026-10-19");
  expect(reviewOf(middle, "2026-10-30")).toEqual(asked);
  expect(reviewOf(starter("2026-10-19", HOURLY), "2026-10-30")).toEqual(asked);
  // The payday may be for the month before, when nobody worked here yet.
  expect(reviewOf(starter("2026-11-02"), "2026-11-10")).toEqual(asked);
  expect(reviewOf(starter("2026-11-02"), "2026-11-30")).toEqual([]);
  // Moved here from other software.
  const source = { starterType: { source: "existing" } } as const;
  expect(reviewOf(starter("2026-03-02", source), "2026-10-30").join()).not.toMatch(/Started on/u);
  expect(reviewOf(middle, "2026-10-30", { salary: 1300 })).toEqual([]);
  expect(reviewOf(paidBefore(middle, ["2026-10-30", 1300]), "2026-11-30")).toEqual([]);
});

test("a new starter who was never paid here is asked about a start long ago", () => {
  const NEW = { starterType: { source: "checklist", declaration: "A" } } as const;
  const starter = (change: Partial<PayrollCreateRow> = {}) =>
    payFacts({ ...NEW, dateStarted: "2026-01-11", ...change });
  const asked =
    "Started on 11/01/2026, but never paid here: check the date. If earlier payroll software has paid them, choose “Existing employee” in the starter information, and enter the payroll ID that they had there.";
  const payday = "2027-01-29";
  expect(reviewOf(starter(), payday)).toEqual([asked]);
  expect(reviewOf(starter(HOURLY), payday, { workingHours: 120 })).toEqual([asked]);
  expect(reviewOf(starter({ dateStarted: "2027-01-11" }), payday)).toEqual([
    expect.stringMatching(/^Started on 11\/01\/2027: check how much/u),
  ]);
  const silent = [
    starter({ starterType: { source: "existing" } }),
    starter({ starterType: { ...NEW.starterType, isSended: true } }),
    starter({ rejectedPayments: [{ paymentDate: "2026-12-31", range: null }] }),
    afterPayday(starter(), "2026-12-31"),
    starter({ payrollType: "MA", dateStarted: "2026-04-13" }),
  ];
  for (const facts of silent) expect(reviewOf(facts, payday).join()).not.toMatch(/never paid/u);
});

const LAST_DAY = /^Last day .* check how much pay and holiday is still owed/u;
const HOLIDAY = /^Last day .* add any holiday/u;
const TICK = /^If no other payment follows, .* tick “This is the final payment before .*holiday/u;

test.each<[string, Partial<PayrollCreateRow>, Partial<RunRow>, RegExp[]]>([
  ["before the payday", left("2026-10-16"), {}, [LAST_DAY]],
  ["on the payday", left("2026-10-30"), {}, [HOLIDAY]],
  ["before the payday, with a typed salary", left("2026-10-16"), { salary: 1500 }, [HOLIDAY]],
  ["soon after it", left("2026-11-02"), {}, [TICK]],
  ["soon after it, with the box ticked", left("2026-11-02"), { finalPayment: true }, [LAST_DAY]],
  ["in the next period", left("2026-11-20"), {}, []],
  ["on the payday, with holiday pay", left("2026-10-30"), { holidayPay: 200 }, []],
  ["before the payday, with holiday pay", left("2026-10-16"), { holidayPay: 200 }, [LAST_DAY]],
  [
    "before the payday, with a typed salary and holiday pay",
    left("2026-10-16"),
    { salary: 1500, holidayPay: 200 },
    [],
  ],
  [
    "on the payday, with holiday pay in each payment",
    { ...left("2026-10-30"), salaryType: "hourly", hourlyPrice: 14, holidayBasis: "rolledUp" },
    { workingHours: 160 },
    [],
  ],
  [
    "on the payday, with a salary after rolled-up hourly pay",
    { ...left("2026-10-30"), holidayBasis: "rolledUp" },
    {},
    [HOLIDAY],
  ],
])("whoever leaves is named once: %s", (_when, record, typed, said) => {
  const facts = paidBefore(payFacts(record), ["2026-09-30", 3000]);
  expect(reviewOf(facts, "2026-10-30", typed)).toEqual(
    said.map((one) => expect.stringMatching(one)),
  );
});

test.each<[string, Day, Partial<PayrollCreateRow>, Partial<RunRow>, RegExp]>([
  ["a part of the salary", "2026-10-23", {}, { salary: 2000 }, HOLIDAY],
  // The last day was entered after the usual pay had been typed.
  ["the usual salary", "2026-10-23", {}, { salary: 3000 }, LAST_DAY],
  ["the usual hours", "2026-10-23", HOURLY, { workingHours: 160 }, LAST_DAY],
  ["the salary of a whole month", "2026-10-30", {}, { salary: 3000 }, HOLIDAY],
])(
  "whoever leaves with an extra payment is asked too: %s",
  (_what, lastDay, record, typed, said) => {
    const facts = afterPayday(payFacts(record), "2026-10-20", {
      salary: 0,
      workingHours: 0,
      bonus: 300,
    });
    const leaver = { ...facts, ...left(lastDay) };
    expect(reviewOf(leaver, "2026-10-30", { supplementary: true, ...typed })).toEqual([
      expect.stringMatching(said),
    ]);
  },
);

test("somebody who has had the final payment gets a salary only if it is entered, and it is questioned", () => {
  const leaver = {
    ...paidBefore(payFacts(left("2026-09-30")), ["2026-09-30", 3000]),
    palInfo: {
      leavingDate: "2026-09-30",
      finalPayDate: "2026-09-30",
      finalAccepted: true,
      leavingDateReported: true,
      leaverFpsAvailable: true,
    },
  } as const satisfies PayrollCreateRow;
  const questioned = expect.stringMatching(/^Left on .* to 0 unless they are still owed\.$/u);
  const withChoice = expect.stringMatching(/^Left on .* choose Regular payment\.$/u);
  const rowOf = (typed: Partial<RunRow> = {}, facts: PayrollCreateRow = leaver) => {
    const worked = workedPayment(facts, "2026-10-30", { salary: 2500, ...typed });
    return [worked.payment?.figures.deductionDetails.nino, ...warningTexts(worked)];
  };
  // The thresholds of a week: 58.00 up to £967, and 2 % of the rest. Those of a month: 8 % above £1,048.
  expect(rowOf()).toEqual([88.66, withChoice]);
  expect(rowOf({ pal: { type: "regular" } })).toEqual([116.16, questioned]);
  expect(rowOf({}, { ...leaver, pensionPayee: true })).toEqual([0, questioned]);
  const opened = workedPayment(leaver, "2026-10-30");
  expect([opened.row.salary, ...warningTexts(opened)]).toEqual([
    0,
    expect.stringMatching(/^Left on .* Enter what is still owed, or remove this row\.$/u),
  ]);
  expect(reviewOf(leaver, "2026-10-30", { bonus: 300 })).toEqual([]);
});

test("whoever left during a leave isn't asked about pay", () => {
  const mother = payFacts({
    ...left("2026-11-20"),
    statutoryMaternityPay: leaveFrom("2026-11-09", 39),
  });
  const paid = paidBefore(mother, ["2026-10-30", 3000], ["2026-11-30", 714.29]);
  expect(reviewOf(paid, "2026-12-30")).toEqual([expect.stringMatching(HOLIDAY)]);
});
