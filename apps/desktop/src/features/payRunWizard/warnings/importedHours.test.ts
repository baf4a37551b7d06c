import type { HourLine } from "@quorvex/contracts/hourLine";
import type { ImportedPayRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { payFacts, recentPayrollOf } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { asSent, sickOn, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import type { EnteredHours } from "../payment/phoneHours.ts";
import type { RunRow } from "../payment/runRow.ts";
import { workedRowsOf } from "../run/newPayRun.ts";
import { hoursTaken, opened, rowsPrepared, ticked, typed } from "../run/runState.ts";
import type { ImportSource } from "../run/selection.ts";
import { texts } from "../texts.ts";

const ID = "ada";
const WORKER = payFacts({
  _id: ID,
  salaryType: "hourly",
  hourlyPrice: 14,
  hoursTotal: 40,
  payrollType: "W1",
});
/** Paid on Fridays for the week before: a week in hand. */
const [LAST_PAYDAY, PAYDAY] = ["2026-11-06", "2026-11-13"];
const LAST_WEEK = { start: "2026-10-26", end: "2026-11-01" };
const WEEK = { start: "2026-11-02", end: "2026-11-08" };

const normal = (hours: number, rate = 14): HourLine => ({
  kind: "normal",
  hours,
  rate,
  amount: Math.round(hours * rate * 100) / 100,
});
const holiday = (hours: number): HourLine => ({ ...normal(hours), kind: "holiday" });

/** Paid the week before last, from a file too. */
function paidBefore(facts: PayrollCreateRow, hours = 31, hoursPeriod: DayRange = LAST_WEEK) {
  const imported = { hourLines: [normal(hours, facts.hourlyPrice)], workingHours: hours };
  const { payment } = workedPayment(facts, LAST_PAYDAY, imported);
  const recentPayrolls = payment ? [recentPayrollOf(payment, { hoursPeriod })] : [];
  return { ...facts, recentPayrolls };
}

interface File {
  lines?: HourLine[];
  period?: DayRange;
  skipped?: ImportSource["skipped"];
  doubts?: ImportIssue[];
  entered?: Pick<EnteredHours, "hours" | "start" | "end">[];
  typed?: Partial<RunRow>;
  plans?: object;
}

/** What the review says of a payment that has its hours from a file. */
function saidOf(facts: PayrollCreateRow, file: File): string[] {
  const { lines = [normal(40)], period = WEEK, skipped = [], doubts, entered = [] } = file;
  const rows: ImportedPayRow[] = [
    {
      employeeId: ID,
      timesheetImportId: "i",
      hourLines: lines,
      additions: { overtimePay: 0, holidayPay: 0, bonus: 0, commission: 0 },
      ...(doubts && { doubts }),
    },
  ];
  const source = { importId: "i", fileName: "hours.csv", isFromPhone: false, period, skipped };
  const taken = hoursTaken(opened([asSent(facts)], PAYDAY), lines.length > 0 ? rows : [], source);
  const state = rowsPrepared(ticked(taken, ID, "normal"));
  const [worked] = workedRowsOf(file.typed ? typed(state, ID, file.typed) : state, {
    rates: config,
    today: PAYDAY,
    t: texts.en,
    entered: new Map([[ID, entered.map((one) => ({ ...one, importId: "phone" }))]]),
    plans: file.plans as never,
  });
  return worked ? warningTexts(worked) : [];
}

const inPhone = (hours: number, { start, end }: DayRange) => ({ hours, start, end });
/** One day earlier than HMRC's weeks. */
const fromSunday = { start: "2026-11-01", end: "2026-11-07" };

test.each<[string, File, string[]]>([
  ["the same hours", { entered: [inPhone(40, WEEK)] }, []],
  [
    "the same hours, with overtime among them",
    { lines: [normal(36), { ...normal(4), kind: "overtime" }], entered: [inPhone(40, WEEK)] },
    [],
  ],
  [
    "other hours",
    { entered: [inPhone(33, WEEK)] },
    ["The employer entered 33 hours on the phone for 02/11–08/11, but this payment has 40."],
  ],
  ["the week before, which was paid", { entered: [inPhone(31, LAST_WEEK)] }, []],
  [
    "the week before, of which less was paid",
    { entered: [inPhone(35, LAST_WEEK)] },
    ["for the earlier period 26/10–01/11, and 31 were paid. Add 4 hours"],
  ],
  [
    "a week that nobody paid",
    { entered: [inPhone(31, { start: "2026-10-19", end: "2026-10-25" })] },
    ["for the earlier period 19/10–25/10. If some of them haven't been paid yet"],
  ],
  ["the next week", { entered: [inPhone(38, { start: "2026-11-09", end: "2026-11-15" })] }, []],
  [
    "weeks from Sunday to Saturday",
    { period: fromSunday, entered: [inPhone(31, LAST_WEEK), inPhone(40, WEEK)] },
    [],
  ],
])("hours from the phone are compared with the payment of the same days: %s", (...row) => {
  const [_case, file, said] = row;
  expect(saidOf(paidBefore(WORKER), file)).toEqual(
    said.map((text) => expect.stringContaining(text)),
  );
});

test("a missing rate is named until the pay is entered", () => {
  const facts = { ...paidBefore(WORKER), hourlyPrice: 0 };
  const skipped = [{ employeeId: ID, name: "", code: "NO_RATE", params: { kind: "normal" } }];
  const isNamed = (change?: Partial<RunRow>) =>
    saidOf(facts, { lines: [], skipped, ...(change && { typed: change }) }).some((text) =>
      text.startsWith("There is no hourly rate"),
    );
  expect(isNamed()).toBe(true);
  expect(isNamed({ hourlyPrice: 14 })).toBe(false);
  expect(isNamed({ bonus: 200 })).toBe(false);
});

test("overtime of a file that isn't paid beside a salary is named until it is entered", () => {
  const facts = { ...WORKER, salaryType: "fixed", fixedSalary: 28_000, hourlyPrice: 0 } as const;
  const skipped = [{ employeeId: ID, name: "", code: "NO_RATE", params: { kind: "overtime" } }];
  const said = (change?: Partial<RunRow>) =>
    saidOf(facts, { lines: [], skipped, ...(change && { typed: change }) });
  expect(said()).toContainEqual(
    expect.stringContaining("no hourly rate for these hours (Overtime)"),
  );
  expect(said({ overtimePay: 60 })).not.toContainEqual(expect.stringContaining("no hourly rate"));
});

test("hours that were paid before are named until the run that paid them is discarded", () => {
  const facts = paidBefore(WORKER);
  const [{ batchId: run } = { batchId: "" }] = facts.recentPayrolls;
  const paidIn = (runs: string[], more = {}): File => ({
    doubts: [{ code: "OPEN_PAYROLL", level: "warning", params: { runs, ...more } }],
  });
  expect(saidOf(facts, paidIn([run]))).toEqual([
    "Hours of these days have been paid before: pay only what is new.",
  ]);
  expect(saidOf(facts, paidIn([run], { isSameFile: true }))).toEqual([
    "The same file has been paid before.",
  ]);
  expect(saidOf(facts, paidIn(["discarded"]))).toEqual([]);
});

test("a planned holiday isn't missing if the file pays holiday", () => {
  const inPeriod = { from: "2026-11-09", to: "2026-11-09", days: 1 };
  const plans = { [ID]: { inPeriod, later: 0 } };
  const facts = paidBefore(WORKER);
  expect(saidOf(facts, { plans })).toEqual([expect.stringMatching(/^A holiday is planned/u)]);
  expect(saidOf(facts, { plans, lines: [normal(32), holiday(8)] })).toEqual([]);
});

test("hours of sick days are to be taken off only if the file can have them", () => {
  const facts = { ...paidBefore(WORKER), ...sickOn("2026-11-02", "2026-11-05") };
  expect(saidOf(facts, { lines: [normal(8)] })).toEqual([]);
  expect(saidOf(facts, { lines: [normal(24)] })).toEqual([
    expect.stringMatching(/If hours were paid for those days too, take them off\.$/u),
  ]);
});

test("a rise is named beside hours that can be older, unless the file has its own rates", () => {
  const facts = { ...paidBefore({ ...WORKER, hourlyPrice: 13.5 }), hourlyPrice: 14.5 };
  const rise = "Hourly rate: £13.50 before, £14.50 now.";
  expect(saidOf(facts, { lines: [normal(40, 14.5)] })).toEqual([rise]);
  expect(saidOf(facts, { lines: [normal(40, 13.5)] })).toEqual([]);
  expect(saidOf(paidBefore(WORKER), {})).toEqual([]);
});

test("a leaver's last days after those of the file are asked about", () => {
  const leaving = (dateOfLeaving: string) => ({
    ...paidBefore(WORKER),
    leavingDetails: { status: true, dateOfLeaving },
  });
  expect(saidOf(leaving("2026-11-11"), {})).toEqual([
    "Last day 11/11/2026: add any holiday that is still owed.",
    "These hours are up to 08/11, and the last day is 11/11. If the rest is paid later, cancel the leaver now, and mark them again just before that pay run.",
  ]);
  // Only the weekend is left.
  expect(
    saidOf(leaving("2026-11-08"), { period: { start: "2026-10-31", end: "2026-11-06" } }),
  ).toHaveLength(1);
});
