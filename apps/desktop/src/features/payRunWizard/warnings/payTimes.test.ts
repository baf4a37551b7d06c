/**
 * A payment is for the payday's own week or month, or for the one before. After a start, a leaving or a leave the review asks
 * once if that makes a difference, and otherwise it is silent.
 */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import {
  afterPayday,
  leaveFrom,
  settled,
  warningTexts,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import type { RunRow } from "../payment/runRow.ts";

const reviewOf = (facts: PayrollCreateRow, payday: Day, typed: Partial<RunRow> = {}) =>
  warningTexts(workedPayment(facts, payday, typed));

const WEEKLY = { payrollType: "W1", fixedSalary: 26_000 } as const;
const FOUR_WEEKLY = { payrollType: "W4", fixedSalary: 26_000 } as const;
const MONTHLY = { payrollType: "M1" } as const;
const HOURLY = { salaryType: "hourly", hourlyPrice: 14, hoursTotal: undefined } as const;

type Change = Partial<PayrollCreateRow>;
const startsOn = (dateStarted: Day): Change => ({
  dateStarted,
  starterType: { source: "checklist", declaration: "A" },
});
const leftOn = (dateOfLeaving: Day): Change => ({
  leavingDetails: { status: true, dateOfLeaving, reasonForLeaving: "RES" },
});
const onLeaveFrom = (start: Day): Change => ({ statutoryMaternityPay: leaveFrom(start, 39) });

const started = (date: string) => `Started on ${date}: check how much is owed.`;
const starts = (date: string) =>
  `Starts on ${date}, after this payday: remove this row, or enter what is owed.`;
const left = (date: string) => `Last day ${date}: check how much pay and holiday is still owed.`;
const lastPaid = (date: string, payday: string) =>
  `Last day ${date}, and the last basic pay was paid on ${payday}. Set the salary or hours to 0 unless more is owed, and add any holiday that is.`;
const laterDays = (date: string, payday: string) =>
  `If the payment of ${payday} was also for days after ${date}, take their pay off what is owed: see “Somebody is leaving” in the guide.`;
const payBeside = (days: string) =>
  `The basic pay is for ${days}, without the leave. If this payment is for other days, correct it.`;
const noPayBeside = (days: string) =>
  `There is no basic pay for ${days}, because of the leave. If this payment is for other days, enter their pay.`;

test.each<[employer: Change, startedOn: Day, hoursFrom: Day, payday: Day, said: boolean]>([
  [WEEKLY, "2026-04-28", "2026-05-04", "2026-05-15", true],
  [WEEKLY, "2026-05-04", "2026-05-04", "2026-05-15", false],
  [WEEKLY, "2026-05-06", "2026-05-04", "2026-05-15", false],
  // HMRC's weeks began on a Tuesday then.
  [WEEKLY, "2027-04-26", "2027-04-27", "2027-05-07", false],
  [MONTHLY, "2026-09-21", "2026-10-01", "2026-10-30", true],
  [MONTHLY, "2026-10-01", "2026-10-06", "2026-10-30", false],
  [MONTHLY, "2026-09-10", "2026-09-21", "2026-10-30", true],
  [MONTHLY, "2026-09-21", "2026-09-22", "2026-10-30", false],
])("a file's first hours may lack those before them: %o, %s, %s", (...row) => {
  const [employer, startedOn, start, payday, said] = row;
  const facts = payFacts({ ...employer, ...startsOn(startedOn), ...HOURLY });
  const hours = {
    hourLines: [{ kind: "normal", hours: 24, rate: 14, amount: 336 } as const],
    workingHours: 24,
    hoursPeriod: { start, end: addDays(start, 6) },
  };
  const isAsked = (typed = {}, before = facts) =>
    reviewOf(before, payday, { ...hours, ...typed })
      .join()
      .includes("check how much is owed");
  expect(isAsked()).toBe(said);
  expect(isAsked({ linesEdited: true })).toBe(false);
  expect(isAsked({}, paidBefore(facts, [addDays(payday, -7), 300]))).toBe(false);
});

test("beside a starter's typed salary, a file's bonus asks for no earlier pay", () => {
  const hourLines = [{ kind: "bonus", hours: null, rate: null, amount: 50 } as const];
  const hoursPeriod = { start: "2026-10-01", end: "2026-10-31" };
  const typed = { salary: 3333, bonus: 50, hourLines, hoursPeriod };
  const starter = payFacts({ ...MONTHLY, ...startsOn("2026-09-21") });
  expect(reviewOf(starter, "2026-10-30", typed)).toEqual([]);
});

test.each<[employer: Change, event: Change, payday: Day, said: string | null, typed?: number]>([
  [WEEKLY, startsOn("2026-09-07"), "2026-09-11", started("07/09/2026")],
  [WEEKLY, startsOn("2026-09-07"), "2026-09-18", null],
  [WEEKLY, startsOn("2026-09-07"), "2026-09-11", null, 0],
  [WEEKLY, startsOn("2026-09-09"), "2026-09-18", started("09/09/2026")],
  [WEEKLY, leftOn("2026-09-11"), "2026-09-11", left("11/09/2026")],
  [WEEKLY, onLeaveFrom("2026-10-05"), "2026-10-09", noPayBeside("05/10–11/10")],
  [WEEKLY, onLeaveFrom("2026-10-05"), "2026-10-09", null, 500],
  [WEEKLY, onLeaveFrom("2026-10-05"), "2026-10-16", null],
  // HMRC's weeks begin on a Tuesday then, and an employer's week before can still have the Monday.
  [WEEKLY, onLeaveFrom("2027-06-01"), "2027-06-11", noPayBeside("08/06–14/06")],
  [WEEKLY, onLeaveFrom("2027-06-01"), "2027-06-18", null],
  [WEEKLY, onLeaveFrom("2027-06-07"), "2027-06-18", null],
  [FOUR_WEEKLY, onLeaveFrom("2026-10-05"), "2026-10-23", noPayBeside("19/10–15/11")],
  // On the 28th.
  [MONTHLY, startsOn("2026-09-01"), "2026-09-28", null],
  [MONTHLY, startsOn("2026-09-14"), "2026-09-28", started("14/09/2026")],
  [MONTHLY, onLeaveFrom("2026-10-19"), "2026-10-28", null],
  // At the month's end.
  [MONTHLY, startsOn("2026-11-16"), "2026-10-30", starts("16/11/2026")],
  // On the 10th.
  [MONTHLY, onLeaveFrom("2026-10-19"), "2026-10-09", payBeside("01/10–31/10")],
  [MONTHLY, onLeaveFrom("2026-10-19"), "2026-11-10", noPayBeside("01/11–30/11")],
])("%o, %o, paid on %s: %s", (employer, event, payday, said, salary) => {
  const typed = salary === undefined ? {} : { salary };
  expect(reviewOf(payFacts({ ...employer, ...event }), payday, typed)).toEqual(said ? [said] : []);
});

test.each<[leave: Day, paydays: Day[], firstSalary: number | null, payday: Day, said: string[]]>([
  // Until 20 January, paid on the 10th for the month before.
  [
    "2026-10-29",
    ["2026-11-10", "2026-12-10", "2027-01-08"],
    2727.27,
    "2027-03-10",
    [payBeside("01/02–31/03")],
  ],
  // For the payday's own month: November's payment had nothing for October, and nobody changed that.
  ["2026-10-29", ["2026-11-10", "2026-12-10", "2027-01-08"], null, "2027-03-10", []],
  // Until 2 February, paid at the month's end.
  ["2026-11-11", ["2026-11-30", "2026-12-31", "2027-01-29"], null, "2027-03-31", []],
])(
  "a leave of 12 weeks from %s, paid on %o with %s typed first, and on %s for two months",
  (leave, paydays, firstSalary, payday, said) => {
    const father = payFacts({ statutoryNeonatalCarePay: leaveFrom(leave, 12) });
    const paid = paydays.reduce(
      (facts, day, index) =>
        afterPayday(facts, day, index === 0 && firstSalary ? { salary: firstSalary } : {}),
      father,
    );
    const { salary } = workedPayment(paid, payday, { periodsCovered: 2 }).usual;
    expect(reviewOf(paid, payday, { periodsCovered: 2, salary })).toEqual(said);
  },
);

test("what is typed for the week before a leave is paid beside the leave pay", () => {
  const mother = payFacts({ ...WEEKLY, ...onLeaveFrom("2026-10-05") });
  const grossOn = (payday: Day, typed = {}) =>
    workedPayment(mother, payday, typed).summary?.grossSalaryForTax;
  expect([grossOn("2026-10-09"), grossOn("2026-10-09", { salary: 500 })]).toEqual([
    623.08, 1123.08,
  ]);
});

const AFTER_LEAVE = "If it was too much, take it off the salary now, and the rest after the leave.";
const late = (type: string, from: string, payday: string) =>
  `${type} is due from ${from}: check what the payment of ${payday} has paid for the leave.`;

test.each<
  [what: string, employer: Change, paid: Day[], event: Change, payday: Day, said: string[]]
>([
  [
    "a leave within the last week that was paid",
    WEEKLY,
    ["2026-10-02", "2026-10-09"],
    onLeaveFrom("2026-10-05"),
    "2026-10-16",
    [`${late("Statutory Maternity Pay", "05/10/2026", "09/10/2026")} ${AFTER_LEAVE}`],
  ],
  [
    "a leave that is either too much in the last payment or too little in this one",
    MONTHLY,
    ["2026-09-10", "2026-10-09"],
    onLeaveFrom("2026-10-19"),
    "2026-11-10",
    [
      `${noPayBeside("01/11–30/11")} If not, check what the payment of 09/10/2026 has paid for the leave. ${AFTER_LEAVE}`,
    ],
  ],
  [
    "a last day before the last payday",
    MONTHLY,
    ["2026-08-28", "2026-09-30"],
    leftOn("2026-09-15"),
    "2026-10-30",
    [lastPaid("15/09/2026", "30/09/2026"), laterDays("15/09/2026", "30/09/2026")],
  ],
  [
    "the last day of the last month that was paid",
    MONTHLY,
    ["2026-08-28", "2026-09-28"],
    leftOn("2026-09-30"),
    "2026-10-28",
    [lastPaid("30/09/2026", "28/09/2026")],
  ],
  [
    "a last day before the last payday, which was for the month before",
    MONTHLY,
    ["2026-08-10", "2026-09-10"],
    leftOn("2026-09-04"),
    "2026-10-09",
    [left("04/09/2026")],
  ],
  [
    "a last day in a week that is paid in the next one",
    WEEKLY,
    ["2026-09-04", "2026-09-11"],
    leftOn("2026-09-09"),
    "2026-09-18",
    [left("09/09/2026")],
  ],
  [
    "a last day before two weekly paydays",
    WEEKLY,
    ["2026-09-11", "2026-09-18"],
    leftOn("2026-09-09"),
    "2026-09-25",
    [lastPaid("09/09/2026", "18/09/2026"), laterDays("09/09/2026", "18/09/2026")],
  ],
  [
    "a last day during a leave, after which two paydays were skipped",
    MONTHLY,
    ["2026-08-10", "2026-09-10"],
    { ...leftOn("2026-09-24"), statutoryNeonatalCarePay: leaveFrom("2026-09-19", 12) },
    "2026-12-10",
    [left("24/09/2026")],
  ],
])("what is entered late is asked once: %s", (_what, employer, paid, event, payday, said) => {
  const staff = payFacts(employer);
  const { salary } = usualPay(staff, 1);
  const before = paidBefore(staff, ...paid.map((day) => [day, salary] as [Day, number]));
  expect(reviewOf({ ...before, ...event }, payday)).toEqual(said);
});

test("a last day that is entered late: what is typed for days that were paid is questioned too", () => {
  const terms = payFacts({ fixedSalary: 22_800 });
  const ann = { ...paidBefore(terms, ["2026-09-25", 1900]), ...leftOn("2026-09-11") };
  const later = laterDays("11/09/2026", "25/09/2026");
  const asked = [lastPaid("11/09/2026", "25/09/2026"), later];
  expect(reviewOf(ann, "2026-10-23")).toEqual(asked);
  // 9 of September's 22 working days.
  expect(reviewOf(ann, "2026-10-23", { salary: 777.27 })).toEqual(asked);
  const holiday = "Last day 11/09/2026: add any holiday that is still owed.";
  expect(reviewOf(ann, "2026-10-23", { salary: 0 })).toEqual([holiday, later]);
  const paid = workedPayment(ann, "2026-10-23", { salary: 0, holidayPay: 400 });
  expect([warningTexts(paid), warningTexts(settled(paid))]).toEqual([[later], []]);
  // Somebody typed a part in September. Only they know which days it was for.
  const part = { ...afterPayday(terms, "2026-09-25", { salary: 777.27 }), ...leftOn("2026-09-11") };
  expect(reviewOf(part, "2026-10-23")).toEqual([left("11/09/2026")]);
});

test.each<[string, Change, typed: Partial<RunRow>, said: string[]]>([
  ["typed", {}, { workingHours: 30 }, []],
  ["the usual ones", { hoursTotal: 40 }, {}, [laterDays("25/09/2026", "02/10/2026")]],
])("hours can be for days after the last one only if nobody typed them: %s", (...row) => {
  const [, terms, typed, said] = row;
  const staff = payFacts({ ...WEEKLY, ...HOURLY, ...terms });
  const paydays: Day[] = ["2026-09-25", "2026-10-02"];
  const paid = paydays.reduce((facts, payday) => afterPayday(facts, payday, typed), staff);
  const holiday = { workingHours: null, holidayPay: 100 };
  expect(reviewOf({ ...paid, ...leftOn("2026-09-25") }, "2026-10-09", holiday)).toEqual(said);
});
