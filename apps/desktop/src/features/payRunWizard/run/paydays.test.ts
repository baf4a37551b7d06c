import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { currentPeriod, nextRunDate } from "@quorvex/rules/calendar/payPeriodDue";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { afterPayday, asSent } from "../../../../test/wizardPayments.ts";
import type { Facts } from "../payment/runRow.ts";
import { payByBefore } from "./closedBanks.ts";
import { betterPayday, farPayday, openingPayday, paydayAfter } from "./paydays.ts";

const paidOn = (paydays: string, change: Partial<PayrollCreateRow> = {}) =>
  asSent(
    paidBefore(
      payFacts(change),
      ...paydays.split(" ").map((day) => [day, 100] as [string, number]),
    ),
  );
const atMonthsEnd = paidOn("2026-07-31 2026-08-28 2026-09-30");
const OPENING = { taxYearStart: 2026, lastPayDate: "2026-10-30" } as OpeningYtd;
const withoutPeriods = {
  ...atMonthsEnd,
  recentPayrolls: atMonthsEnd.recentPayrolls.map((paid) => ({ ...paid, period: null })),
};
const weekly = paidOn("2026-10-16 2026-10-23", { _id: "ben", payrollType: "W1" });
const fridays = paidOn("2026-10-23 2026-10-30", { payrollType: "W1" });
const leaver = paidOn("2026-09-28", {
  _id: "cal",
  leavingDetails: { status: true, dateOfLeaving: "2026-10-02", reasonForLeaving: "RES" },
});

test.each([
  ["the month's end, on the Friday before a weekend", [atMonthsEnd], "2026-10-26", "2026-10-30"],
  ["legacy payrolls", [withoutPeriods], "2026-10-26", "2026-10-30"],
  ["nearer than the last one", [atMonthsEnd, leaver], "2026-10-16", "2026-10-30"],
  ["today, if the last one is nearer", [atMonthsEnd], "2026-10-15", "2026-10-15"],
  [
    "today, if others were never paid here",
    [atMonthsEnd, asSent(payFacts({ payrollType: "W1" }))],
    "2026-10-16",
    "2026-10-16",
  ],
  [
    "this week's, before a later one of more people",
    [weekly, paidOn("2026-10-10"), paidOn("2026-10-10")],
    "2026-10-28",
    "2026-10-30",
  ],
  ["the payday has passed", [atMonthsEnd], "2026-10-31", "2026-10-31"],
  [
    "after a payday before Christmas",
    [paidOn("2026-10-30 2026-11-30 2026-12-23")],
    "2027-01-27",
    "2027-01-29",
  ],
  ["a short month", [paidOn("2026-12-31 2027-01-29")], "2027-02-22", "2027-02-26"],
  [
    "always the month's end",
    [paidOn("2026-04-30 2026-05-29 2026-06-30")],
    "2026-07-27",
    "2026-07-31",
  ],
  [
    "a weekend, as the employer reports it",
    [paidOn("2026-08-10 2026-09-10 2026-10-10 2026-11-10 2026-12-10")],
    "2027-01-08",
    "2027-01-10",
  ],
  ["weekly pay", [weekly], "2026-10-26", "2026-10-30"],
  [
    "weekly pay on Fridays, after New Year",
    [paidOn("2026-12-11 2026-12-18 2026-12-24 2026-12-31", { payrollType: "W1" })],
    "2027-01-05",
    "2027-01-08",
  ],
  [
    "a bonus by itself is no payday",
    [asSent(afterPayday(paidOn("2026-09-28"), "2026-10-26", { salary: 0, bonus: 100 }))],
    "2026-10-26",
    "2026-10-28",
  ],
  ["most people decide", [paidOn("2026-09-28"), weekly, atMonthsEnd], "2026-10-26", "2026-10-30"],
  ["the earlier day in a tie", [paidOn("2026-09-28"), weekly], "2026-10-26", "2026-10-28"],
  ["leavers don't count", [leaver], "2026-10-26", "2026-10-26"],
  ["nobody was paid yet", [asSent(payFacts())], "2026-10-26", "2026-10-26"],
  ["a year without rates", [paidOn("2028-03-10")], "2028-04-06", "2028-04-06"],
])("a new run opens on the next payday: %s", (_, staff, today, payday) => {
  expect(openingPayday(staff, config, today)).toBe(payday);
});

test("a run for one person opens on their own payday", () => {
  const staff = [atMonthsEnd, weekly, paidOn("2026-09-28", { _id: "dee" })];
  expect(openingPayday(staff, config, "2026-10-26", { employeeId: "dee" })).toBe("2026-10-28");
});

test("a starter's second payday comes early for a weekend, as their colleagues have had it", () => {
  const on28th = paidOn("2026-05-28 2026-06-26 2026-07-28 2026-08-28 2026-09-28 2026-10-28");
  const starter = paidOn("2026-10-28", { _id: "eve" });
  const staff = [on28th, starter, paidOn("2026-10-28", { _id: "fay" })];
  expect(openingPayday(staff, config, "2026-11-16")).toBe("2026-11-28");
  expect(openingPayday(staff, config, "2026-11-24", { employeeId: "eve" })).toBe("2026-11-28");
});

test.each([
  ["2026-07-31 2026-08-28 2026-09-30", "2026-10-12"],
  ["2026-10-07", "2026-11-06"],
  ["2026-10-15", "2026-10-26"],
  ["2026-12-31", "2027-01-08"],
  ["2026-08-28", "2026-09-07"],
  ["2026-08-28", "2026-10-02"],
])("after %s, a run opens on the payday of its card, also on %s", (paydays, today) => {
  const period = currentPeriod(today, "M1");
  const named = period ? nextRunDate(period, paydays.split(" "), today) : undefined;
  expect(openingPayday([paidOn(paydays)], config, today, { named })).toBe(named);
});

test("the second payday is the last working day, if nobody was paid on the date of the first", () => {
  const staff = [paidOn("2026-08-28")];
  const opened = openingPayday(staff, config, "2026-09-29", { withoutRun: ["2026-09-30"] });
  expect(opened).toBe("2026-09-30");
  expect(betterPayday(staff, [], opened, "2026-09-29")).toBeNull();
  // Nobody was paid then, and the payday after it comes.
  expect(betterPayday(staff, [], opened, "2026-10-26")).toMatchObject({ day: "2026-10-30" });
});

test("a run opens on the date that HMRC wants, not on the working day before it", () => {
  // 25 October is a Sunday.
  const staff = [paidOn("2026-07-24 2026-08-25 2026-09-25"), fridays];
  const opened = [
    openingPayday(staff.slice(0, 1), config, "2026-10-20"),
    openingPayday(staff, config, "2026-10-20", { withoutRun: ["2026-10-23"] }),
    openingPayday(staff, config, "2026-10-06", { named: "2026-10-23" }),
    openingPayday(staff, config, "2026-10-27", { named: "2026-10-23" }),
    openingPayday(staff, config, "2026-10-20", { employeeId: "ada" }),
    openingPayday(staff, config, "2026-10-24", { employeeId: "ada", withoutRun: null }),
    openingPayday(staff, config, "2026-11-24", { named: "2026-11-25", withoutRun: [] }),
  ];
  expect(opened).toEqual([...Array<Day>(6).fill("2026-10-25"), "2026-11-25"]);
  expect(betterPayday(staff, staff.slice(0, 1), "2026-10-25", "2026-10-20")).toBeNull();
  expect(payByBefore(staff, staff.slice(0, 1), "2026-10-25", "2026-10-20")).toBe("2026-10-23");
});

test("once everybody is paid ahead, the next payday is the first that comes for anybody still employed", () => {
  const staff = [paidOn("2026-09-28 2026-10-28 2026-11-28"), leaver];
  expect(paydayAfter(staff, config, "2026-11-20")).toBe("2026-12-28");
  expect(paydayAfter([...staff, fridays], config, "2026-10-28")).toBe("2026-11-06");
  // Theirs would be missed.
  expect(paydayAfter([...staff, fridays], config, "2026-11-20")).toBeUndefined();
});

test.each<[Day, Day, ReturnType<typeof farPayday>]>([
  ["2026-01-29", "2027-01-29", "past"],
  ["2027-03-15", "2027-01-29", "future"],
  ["2027-03-14", "2027-01-29", null],
  // Months of this tax year that are entered late, and March's run in April.
  ["2026-04-30", "2027-01-29", null],
  ["2026-03-31", "2026-04-20", null],
  ["2026-03-31", "2026-05-14", null],
  ["2026-03-31", "2026-05-15", "past"],
])("a payday of %s, typed on %s, is far away: %s", (day, today, far) => {
  expect(farPayday(day, today)).toBe(far);
});

test.each<[string, string, Day, Day, ReturnType<typeof betterPayday>]>([
  ["an ordinary month", "2026-08-28 2026-09-28", "2026-10-28", "2026-10-23", null],
  [
    "a payday before Christmas",
    "2026-10-30 2026-11-30",
    "2026-12-23",
    "2026-12-14",
    { reason: "early", day: "2026-12-31" },
  ],
  [
    "March's payday in April",
    "2027-01-25 2027-02-25",
    "2027-03-25",
    "2027-04-12",
    { reason: "late", day: "2027-03-25" },
  ],
])("%s isn't taken for a mistake", (_, paydays, payday, today, better) => {
  const staff = [paidOn(paydays)];
  expect(farPayday(payday, today)).toBeNull();
  expect(betterPayday(staff, staff, payday, today)).toEqual(better);
  expect(payByBefore(staff, staff, payday, today)).toBeNull();
});

const MISSED = ["2026-10-16", "2026-10-28"];
test.each<[string, string | undefined, string[] | null, string]>([
  ["a missed payday that a card or notice names", "2026-10-16", MISSED, "2026-10-16"],
  ["the first missed payday, if none is named", undefined, MISSED, "2026-10-16"],
  ["another payday than that of most people", "2026-10-28", ["2026-10-28"], "2026-10-28"],
  [
    "the first payday, though more people are due later",
    undefined,
    ["2026-10-28", "2026-10-30"],
    "2026-10-28",
  ],
  ["a named payday that has its run by now", "2026-10-16", ["2026-10-30"], "2026-10-30"],
  ["a day on which nobody is due", "2026-10-29", null, "2026-10-30"],
  ["a missed payday, from an older server", "2026-10-16", null, "2026-10-16"],
  ["the payday that a notice names after a missed one", "2026-11-06", MISSED, "2026-11-06"],
])("a new run opens on %s", (_, named, withoutRun, payday) => {
  const staff = [atMonthsEnd, weekly, paidOn("2026-09-28")];
  expect(openingPayday(staff, config, "2026-10-26", { named, withoutRun })).toBe(payday);
});

const on28th = paidOn("2026-09-28 2026-10-28");
test.each<[string, Facts[], string, object | null, today?: string]>([
  [
    "a Friday before the usual Saturday",
    [on28th],
    "2026-11-27",
    { reason: "early", day: "2026-11-28" },
  ],
  [
    "a Friday before the usual Sunday, also after another one",
    [paidOn("2026-10-28 2026-11-27 2026-12-24 2027-01-28")],
    "2027-02-26",
    { reason: "early", day: "2027-02-28" },
  ],
  [
    "Christmas Eve, before a bank holiday on the 28th",
    [paidOn("2026-08-28 2026-09-28 2026-10-28 2026-11-27")],
    "2026-12-24",
    { reason: "early", day: "2026-12-28" },
  ],
  [
    "Christmas Eve, after a payday that was forgotten until the 4th",
    [paidOn("2026-08-28 2026-09-28 2026-11-04 2026-11-27")],
    "2026-12-24",
    { reason: "early", day: "2026-12-28" },
  ],
  [
    "a Friday, though the employer has reported a Saturday",
    [paidOn("2026-10-28 2026-11-28 2026-12-28 2027-01-28")],
    "2027-02-26",
    { reason: "early", day: "2027-02-28" },
  ],
  [
    "a second run on a Friday before the usual Saturday",
    [paidOn("2026-09-28 2026-10-28 2026-11-27")],
    "2026-11-27",
    null,
  ],
  ["the month's last working day, as before", [atMonthsEnd], "2026-10-30", null],
  ["the usual date, a Friday", [paidOn("2026-07-28")], "2026-08-28", null],
  [
    "December's pay before Christmas",
    [paidOn("2026-10-30 2026-11-30")],
    "2026-12-23",
    { reason: "early", day: "2026-12-31" },
  ],
  ["the 20th of another month", [paidOn("2026-09-30 2026-10-30")], "2026-11-20", null],
  [
    "weekly pay before Christmas",
    [paidOn("2026-12-11 2026-12-18", { payrollType: "W1" })],
    "2026-12-23",
    null,
  ],
  ["a new client", [asSent(payFacts())], "2026-10-30", null],
  ["the month's end after a single payday on the 30th", [paidOn("2026-04-30")], "2026-05-29", null],
  [
    "the month's end, with two people who started last month",
    [paidOn("2026-03-31 2026-04-30"), paidOn("2026-04-30"), paidOn("2026-04-30")],
    "2026-05-29",
    { reason: "early", day: "2026-05-31" },
  ],
  ["weekly pay on a Friday", [fridays], "2026-11-06", null],
  ["weekly staff beside the monthly", [fridays, on28th], "2026-11-27", null],
  [
    "a missed Friday, on the Monday after",
    [fridays],
    "2026-11-09",
    { reason: "missed", day: "2026-11-06", next: "2026-11-13" },
  ],
  [
    "two missed Fridays, on the Monday after",
    [fridays],
    "2026-11-16",
    { reason: "missed", day: "2026-11-13", next: "2026-11-20" },
  ],
  ["a missed Friday, on the next one", [fridays], "2026-11-13", null],
  ["a missed Friday, on the Sunday of its tax week", [fridays], "2026-11-08", null],
  [
    "a missed month's end, in the next tax month",
    [atMonthsEnd],
    "2026-11-09",
    { reason: "missed", day: "2026-10-30", next: "2026-11-30" },
  ],
  [
    "a missed Friday itself, before the next one",
    [fridays],
    "2026-11-06",
    { reason: "unpaid", day: "2026-11-13" },
    "2026-11-11",
  ],
  [
    "a missed Friday itself, though the next one has its run",
    [paidOn("2026-10-23 2026-10-30 2026-11-13", { payrollType: "W1" })],
    "2026-11-06",
    null,
    "2026-11-14",
  ],
  [
    "a missed Friday before the usual Saturday",
    [on28th],
    "2026-11-27",
    { reason: "early", day: "2026-11-28" },
    "2026-11-30",
  ],
  [
    "a missed payday, if people get the money only now",
    [paidOn("2026-08-28 2026-09-28")],
    "2026-10-28",
    { reason: "late", day: "2026-10-28" },
    "2026-11-04",
  ],
  [
    "a missed month's end itself, in the next tax month",
    [atMonthsEnd],
    "2026-10-30",
    { reason: "late", day: "2026-10-30" },
    "2026-11-09",
  ],
  [
    "the next Friday, on this one",
    [fridays],
    "2026-11-13",
    { reason: "skipped", day: "2026-11-06" },
    "2026-11-06",
  ],
  [
    "the next month's end, on this one",
    [paidOn("2026-07-31 2026-08-28 2026-09-30")],
    "2026-11-30",
    { reason: "skipped", day: "2026-10-30" },
    "2026-10-30",
  ],
  [
    "a date of the next month that falls on a Sunday",
    [paidOn("2026-07-24 2026-08-25 2026-09-25")],
    "2026-11-25",
    { reason: "skipped", day: "2026-10-25" },
    "2026-10-20",
  ],
  [
    "the next Friday, after a move from other software",
    [asSent(payFacts({ payrollType: "W1", openingYtd: OPENING }))],
    "2026-11-13",
    { reason: "skipped", day: "2026-11-06" },
    "2026-11-05",
  ],
  ["the Monday after a Saturday", [on28th], "2026-11-30", null, "2026-11-25"],
  [
    "April's payday before March's",
    [paidOn("2027-01-28 2027-02-26")],
    "2027-04-28",
    null,
    "2027-03-25",
  ],
  [
    "a month's end, once a later one is paid",
    [paidOn("2026-09-30 2026-11-30")],
    "2026-11-09",
    null,
  ],
  [
    "a missed month's end, once a bonus has a later date",
    [asSent(afterPayday(atMonthsEnd, "2026-11-06", { salary: 0, bonus: 100 }))],
    "2026-11-09",
    null,
  ],
])("another payday is offered, or a missed one kept: %s", (_, staff, chosen, better, today) => {
  expect(betterPayday(staff, [], chosen, today)).toEqual(better);
});

test("the payday of a run that waits to be made again isn't offered for a new one", () => {
  const october = { ...atMonthsEnd, keptPaydays: ["2026-10-30"] };
  const offered = (staff: Facts[], chosen: Facts[] = []) =>
    betterPayday(staff, chosen, "2026-11-30", "2026-10-30")?.day;
  expect([offered([atMonthsEnd]), offered([october])]).toEqual(["2026-10-30", undefined]);
  // It was moved to November while it was made again.
  expect(offered([october], [october])).toBe("2026-10-30");
});

test("whoever is in the run is owed pay for the missed payday", () => {
  expect(betterPayday([fridays], [fridays], "2026-11-06", "2026-11-11")).toEqual({
    reason: "late",
    day: "2026-11-06",
  });
});
