import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { paidBefore, payFacts } from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import {
  afterPayday,
  asSent,
  leaveFrom,
  sickOn,
  workedPayment,
} from "../../../../test/wizardPayments.ts";
import type { EnteredHours } from "../payment/phoneHours.ts";
import type { RunBasis } from "../payment/workRow.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { hoursTaken, leftToTick, opened, rowsPrepared, ticked } from "../run/runState.ts";
import { candidateOf, type ImportSource } from "../run/selection.ts";
import { texts } from "../texts.ts";
import { hoursNotPaid } from "./hoursNotPaid.ts";
import { notTicked } from "./notTicked.ts";

const PAYDAY = "2026-10-30";
const EARLIER = ["2026-07-31", "2026-08-28", "2026-09-30"];

function paidOn(facts: PayrollCreateRow, paydays: readonly string[], salary = 3000) {
  return paydays.reduce((paid, payday) => paidBefore(paid, [payday, salary]), facts);
}

const ada = paidOn(payFacts(), EARLIER);
const hourly = payFacts({ salaryType: "hourly", hourlyPrice: 13, hoursTotal: 160 });
const byTheHour = payFacts({ salaryType: "hourly", hourlyPrice: 13 });
const mother = (startDate: string) => payFacts({ statutoryMaternityPay: leaveFrom(startDate, 39) });

test.each<[string, "named" | "not named", PayrollCreateRow]>([
  ["paid with the others", "named", ada],
  ["paid by the hour, each time", "named", paidOn(hourly, EARLIER)],
  ["starting", "named", payFacts({ dateStarted: "2026-10-05" })],
  ["who is a director without an NI method", "named", payFacts({ jobTitle: "Director" })],
  ["who is a director with no usual hours", "not named", { ...byTheHour, jobTitle: "Director" }],
  ["left out the last time, too", "named", paidOn(payFacts(), EARLIER.slice(0, 2))],
  ["on paid leave", "named", paidOn(mother("2026-07-06"), EARLIER, 0)],
  ["on leave whose pay has ended", "not named", paidOn(mother("2025-12-01"), EARLIER, 0)],
  ["paid by the hour, now and then", "not named", paidOn(hourly, EARLIER.slice(1))],
  ["with no usual hours, each time", "named", paidOn(byTheHour, EARLIER)],
  ["with no usual hours, now and then", "not named", paidOn(byTheHour, EARLIER.slice(1))],
  ["with another payday", "not named", paidOn(payFacts(), ["2026-08-27", "2026-09-28"])],
  ["paid already", "not named", paidOn(ada, ["2026-10-16"])],
  ["paid weekly", "not named", paidOn(payFacts({ payrollType: "W1" }), ["2026-10-23"])],
])("the review of a monthly run, without somebody %s: %s", (_who, expected, facts) => {
  const worked = workedPayment(ada, PAYDAY);
  const ben = asSent({ ...facts, _id: "ben", firstName: "Ben" });
  const factsById = new Map([...worked.basis.factsById, [ben._id, ben]]);
  const inRun = { ...worked, basis: { ...worked.basis, factsById } };
  const run = { paymentDate: PAYDAY, frequencies: ["M1"] } as const;
  const starter = workedPayment(payFacts({ _id: "cy", dateStarted: "2026-10-05" }), PAYDAY);
  const found = notTicked([candidateOf(ben, PAYDAY)], [inRun, starter], run, texts.en);
  expect(found.map(({ name }) => name)).toEqual(expected === "named" ? ["Ben Low"] : []);
});

test("somebody without hours is missed in March, too, after a payday before Christmas", () => {
  const facts = paidOn(byTheHour, ["2026-12-18", "2027-01-29", "2027-02-26"]);
  const run = { paymentDate: "2027-03-31", frequencies: ["M1"] } as const;
  const ben = candidateOf(asSent({ ...facts, _id: "ben" }), run.paymentDate);
  const worked = workedPayment(facts, run.paymentDate, { workingHours: 100 });
  const factsById = new Map([...worked.basis.factsById, [ben.id, ben.facts]]);
  const inRun = { ...worked, basis: { ...worked.basis, factsById } };
  expect(notTicked([ben], [inRun], run, texts.en)).toMatchObject([{ id: "ben" }]);
});

describe("with hours from a file, the review also names", () => {
  const FRIDAYS = ["2026-10-02", "2026-10-09", "2026-10-16", "2026-10-23"];
  // Their hours come by file, so the record has none.
  const weekly = payFacts({ payrollType: "W1", salaryType: "hourly", hourlyPrice: 14 });
  const shift = (hours: number) => ({
    workingHours: hours,
    hourLines: [{ kind: "normal" as const, hours, rate: 14, amount: hours * 14 }],
  });
  const paidOnFridays = (facts: PayrollCreateRow, fridays = FRIDAYS) =>
    fridays.reduce((paid, payday) => afterPayday(paid, payday, shift(30)), facts);
  const person = (_id: string, facts: PayrollCreateRow) =>
    asSent({ ...facts, _id, firstName: _id, lastName: "" });
  const ann = person("ann", paidOnFridays(weekly));
  const FILE = { importId: "i", fileName: "rota.csv", isFromPhone: false, skipped: [] };
  const rowOf = (employeeId: string) => ({
    employeeId,
    timesheetImportId: "i",
    ...shift(30),
    additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
  });

  /** Ann is in the run. Ben isn't. */
  function named(
    ben: PayrollCreateRow,
    {
      entered,
      paidAfter,
      plans,
      office = [],
      ...source
    }: Partial<ImportSource> & {
      /** Others in the run, who aren't in the file. */
      office?: PayrollCreateRow[];
      plans?: RunBasis["plans"];
      entered?: EnteredHours;
      paidAfter?: number;
      inFile?: boolean;
    } = {},
  ) {
    const { inFile = false, ...file } = source;
    const others = office.map((facts, index) => person(`office ${index}`, facts));
    const staff = [ann, person("ben", ben), ...others];
    const rows = ["ann", ...(inFile ? ["ben"] : [])].map(rowOf);
    const taken = hoursTaken(opened(staff, "2026-10-30"), rows, { ...FILE, ...file });
    const withOthers = others.reduce((now, { _id }) => ticked(now, _id, "normal"), taken);
    const state = rowsPrepared(ticked(withOthers, "ben", null));
    const worked = workedRowsOf(state, {
      hoursWait: { W1: paidAfter },
      rates: config,
      today: "2026-10-30",
      t: texts.en,
      plans,
      ...(entered && { entered: new Map([["ben", [entered]]]) }),
    });
    const run = { paymentDate: "2026-10-30", frequencies: ["W1"] } as const;
    const left = state.candidates.filter(({ id }) => id === "ben");
    const withHours = hoursNotPaid(left, { imports: state.imports, worked }, run, texts.en);
    const found = withHours.length > 0 ? withHours : notTicked(left, worked, run, texts.en);
    return found.map(({ name, advice }) => `${name}: ${advice}`);
  }

  test("whoever was paid each time, unless the employer says that they had none", () => {
    const regular = paidOnFridays(weekly);
    const noHours = "ben: No hours came for them. If pay is owed, tick them and enter it.";
    const none = (start: string, end: string) => ({ importId: "phone", hours: 0, start, end });
    expect(named(regular)).toEqual([noHours]);
    expect(named(regular, { entered: none("2026-10-26", "2026-11-01") })).toEqual([]);
    // The 0 of an earlier week says nothing of this one.
    expect(named(regular, { entered: none("2026-10-12", "2026-10-18") })).toEqual([noHours]);
    expect(named(paidOnFridays(weekly, FRIDAYS.slice(0, 3)))).toEqual([]);
    expect(named(paidOnFridays(weekly, ["2026-10-02", "2026-10-16", "2026-10-23"]))).toEqual([]);
    // Whoever has usual hours is missed the first time, too.
    const contracted = { ...weekly, hoursTotal: 37.5, dateStarted: "2026-10-19" };
    expect(named(contracted)).toEqual([noHours]);
    expect(named(paidOnFridays(contracted, FRIDAYS.slice(3)))).toEqual([noHours]);
  });

  test("a starter, unless the hours are those of the week before", () => {
    const noHours = ["ben: No hours came for them. If pay is owed, tick them and enter it."];
    const starter = { ...weekly, hoursTotal: 37.5, dateStarted: "2026-10-26" };
    const weekBefore = { start: "2026-10-19", end: "2026-10-25" };
    expect(named(starter, { period: weekBefore })).toEqual([]);
    expect(named({ ...starter, dateStarted: "2026-10-25" }, { period: weekBefore })).toEqual(
      noHours,
    );
    expect(named(starter, { period: { start: "2026-10-26", end: "2026-11-01" } })).toEqual(noHours);
    expect(named(starter)).toEqual(noHours);
    // Ben may be paid for this week, as an office worker is. One who was in the last file says nothing.
    const clerk = afterPayday({ ...weekly, hoursTotal: 30 }, "2026-10-23");
    const inLastFile = clerk.recentPayrolls.map((one) => ({ ...one, timesheetImportId: "last" }));
    const missing = { ...clerk, recentPayrolls: inLastFile };
    expect(named(starter, { period: weekBefore, office: [clerk] })).toEqual(noHours);
    expect(named(starter, { period: weekBefore, office: [missing] })).toEqual([]);
    // SSP doesn't come with the hours.
    const ill = { ...starter, ...sickOn("2026-10-27", null) };
    expect(named(ill, { period: weekBefore })).toEqual(["ben: To pay them now, add them."]);
  });

  test("who is on leave, sick or on a planned holiday, also after a payday that left them out", () => {
    const toAdd = ["ben: To pay them now, add them."];
    const ill = sickOn("2026-10-26", null);
    const onLeave = { statutoryMaternityPay: leaveFrom("2026-06-08", 39) };
    // Also if they were paid alone the last time, on a Saturday, or before Ann joined, or never.
    const paidAlone = [...FRIDAYS.slice(0, 2), "2026-10-17"];
    for (const paydays of [FRIDAYS, FRIDAYS.slice(0, 1), paidAlone, ["2026-06-05"], []]) {
      expect(named({ ...paidOnFridays(weekly, paydays), ...onLeave })).toEqual(toAdd);
      expect(named({ ...paidOnFridays(weekly, paydays), ...ill })).toEqual(toAdd);
    }
    const inPeriod = { from: "2026-10-26", to: "2026-10-29", days: 4 };
    const period = { start: "2026-10-26", end: "2026-11-01" };
    const plans = { ben: { period, inPeriod, later: 0, plans: [] } };
    const casual = paidOnFridays(weekly, FRIDAYS.slice(0, 3));
    expect(named(casual, { plans })).toEqual(toAdd);
    // Nothing is due for the days off themselves.
    expect(named({ ...casual, holidayBasis: "rolledUp" }, { plans })).toEqual([]);
    // Another team is paid on Thursdays, and once was on a Friday.
    for (const paydays of [["2026-10-22"], ["2026-10-09", "2026-10-15", "2026-10-22"]])
      expect(named({ ...paidOnFridays(weekly, paydays), ...ill })).toEqual([]);
  });

  test("who has hours in the file", () => {
    const hasHours = "rota.csv has pay for them. To pay it, tick them in the list of employees.";
    expect(named(weekly, { inFile: true })).toEqual([`ben: ${hasHours}`]);
    const skipped = [{ employeeId: "ben", name: "", code: "EMPLOYEE_CHANGED", params: {} }];
    expect(named(weekly, { skipped })).toHaveLength(1);
    // Monthly staff aren't due in a weekly run, and whoever another run has paid isn't forgotten.
    expect(named({ ...weekly, payrollType: "M1" }, { skipped })).toEqual([]);
    expect(named(afterPayday(weekly, "2026-10-28", shift(30)), { inFile: true })).toEqual([]);
  });

  test("who has hours from the phone, unless they are for the next payday", () => {
    const onPhone = "The employer has entered hours for them on the phone.";
    const week = { start: "2026-10-26", end: "2026-11-01" };
    const entered = { importId: "p", hours: 12, ...week };
    expect(named(weekly, { entered })).toEqual([`ben: To pay them now, add them. ${onPhone}`]);
    expect(named(weekly, { entered: { ...entered, hours: 0 } })).toEqual([]);
    expect(named({ ...weekly, payrollType: "M1" }, { entered })).toEqual([]);
    expect(named(weekly, { entered, paidAfter: 11 })).toEqual([]);

    const params = { short: 12.6, rate: 12.71, band: "21+" };
    const skipped = [{ employeeId: "ben", name: "ben", code: "BELOW_NMW", params }];
    expect(named(weekly, { entered, skipped, isFromPhone: true })).toEqual([
      "ben: The pay for all these hours is £12.60 too low: the minimum wage is £12.71 an hour. If pay is owed, tick them and enter it.",
    ]);

    const palInfo = { leavingDateReported: true, leavingDate: "2026-10-23", finalAccepted: true };
    const left = { ...paidOnFridays(weekly), palInfo } as unknown as PayrollCreateRow;
    const owed = `ben: ${onPhone} If pay is owed, tick them and enter it.`;
    expect(named(left, { entered })).toEqual([owed]);
    // A correction of hours that were paid, which no later payment can settle.
    const paidWeek = { start: "2026-10-19", end: "2026-10-25" };
    expect(named(left, { entered: { ...entered, ...paidWeek, hours: 32 } })).toEqual([owed]);
    expect(named(left, { entered: { ...entered, ...paidWeek, hours: 28 } })).toEqual([]);
    // They can come on top.
    expect(named(left, { entered: { ...entered, ...paidWeek, hours: 8 } })).toEqual([owed]);
    // Ben has no new hours, and may get none for a long time.
    const casual = paidOnFridays(weekly, FRIDAYS.slice(3));
    for (const [hours, said] of [
      [32, [`ben: To pay them now, add them. ${onPhone}`]],
      [28, []],
    ] as const)
      expect(named(casual, { entered: { ...entered, ...paidWeek, hours } })).toEqual(said);
  });

  test("that somebody gets nothing, before what else the file has for them", () => {
    const params = { header: "Basic pay", number: 840 };
    const skipped = [{ employeeId: "ben", name: "ben", code: "COLUMN_NOT_IMPORTED", params }];
    expect(named(weekly, { skipped })).toEqual([
      expect.stringMatching(/^ben: To pay them now, add them\. .*“Basic pay” .* £840\.00\.$/u),
    ]);
    const state = opened([ann, person("ben", weekly)], "2026-10-30");
    const told = (source: Pick<ImportSource, "skipped" | "salaries">, from = state) =>
      leftToTick(from, source).map(({ employeeId, code }) => `${employeeId} ${code}`);
    expect(told({ skipped })).toEqual(["ben NOT_TICKED"]);
    expect(told({ skipped }, ticked(state, "ben", "normal"))).toEqual([]);
    expect(told({ skipped, salaries: ["ben"] })).toEqual([]);
    // An error says why.
    const [remark] = skipped;
    expect(told({ skipped: [...skipped, { ...remark!, code: "NO_RATE" }] })).toEqual([]);
  });

  test("who is in the file and has no record", () => {
    expect(named(weekly, { withoutRecord: ["Tom New"] })).toEqual([
      expect.stringMatching(/^Tom New: rota\.csv has pay for them, but no employee was found/u),
    ]);
  });
});
