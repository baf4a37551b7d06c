/** What a payment replaces and for which days it has hours is written down when it is stored, and read from there. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { aboutLateHours } from "@quorvex/rules/hours/lateHours";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { savePhoneEntry } from "../../workforce/hoursImport/phoneEntries.ts";
import { isRunReplaced } from "../../workforce/payrollHistory/replacedPayrolls.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { payRunWizard, type Wizard, type WizardEntry } from "../../../test/payRunWizard.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";

const OCTOBER = "2026-10-30";
const NOVEMBER = "2026-11-27";
const DECEMBER = "2026-12-31";

let api: TestApi;
let office: SignedInOwner;
let wizard: Wizard;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  await office.company.set(EMPLOYER_REFERENCES).save();
  wizard = payRunWizard(api, office);
});

async function pay(payDay: Day, entry: WizardEntry = {}, run: object = {}): Promise<string> {
  const { status, body } = await wizard.pay(payDay, { [joan.id]: entry }, run);
  expect([payDay, status, body.message]).toEqual([payDay, 200, undefined]);
  return String(body.data.batch._id);
}

const call = (method: string, path: string) =>
  api.call(method, `/payroll/company/${office.company.id}/batch/${path}`, { token: office.token });
const reject = (run: string) =>
  PayrollBatches.updateOne({ _id: run }, { submissionStatus: "rejected" });

test("a payment names those that it pays again, also on another day", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", payrollType: "IR" });
  const isReplaced = (run: string) => isRunReplaced(office.company._id, run);
  const rejected = await pay("2026-10-23");
  await reject(rejected);
  // Work of another week.
  await pay("2026-10-16");
  expect(await isReplaced(rejected)).toBe(false);
  const sameDay = await pay("2026-10-23");
  expect(await isReplaced(rejected)).toBe(true);

  await call("POST", `${sameDay}/make-again`);
  expect(await isReplaced(rejected)).toBe(false);
  const moved = await pay(OCTOBER, {}, { madeAgainFrom: sameDay });
  expect(await isReplaced(rejected)).toBe(true);
  await call("DELETE", moved);
  expect(await isReplaced(rejected)).toBe(false);
});

test("only an extra payment that is made later for the same payday replaces a rejected one", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D" });
  await pay(OCTOBER);
  const first = await pay(OCTOBER, { supplementary: true, salary: 100 });
  await pay(OCTOBER, { supplementary: true, salary: 200 });
  await reject(first);
  expect(await isRunReplaced(office.company._id, first)).toBe(false);
  const again = await pay(OCTOBER, { supplementary: true, salary: 100 });
  expect(await isRunReplaced(office.company._id, first)).toBe(true);
  await call("DELETE", again);
  await pay("2026-11-04", { supplementary: true, salary: 100 });
  expect(await isRunReplaced(office.company._id, first)).toBe(false);
});

test("sick days wait for the next payment only if the desktop asks for it", async () => {
  const awe = { num: 69_231, den: 1, pounds: 692.31, eligible: true, method: "manual" };
  const absences = [{ start: "2026-10-07", end: "2026-10-08", awe }];
  const statutorySickPay = { status: true, qualifyingDays: [1, 2, 3, 4, 5], absences };
  const record: object = { hoursBand: "D", fixedSalary: 36_000, statutorySickPay };
  joan = await reportableEmployee(office.company, record);
  const sickPayOf = async (run: string) => {
    const paid = await Payrolls.findOne({ batchId: run }).lean();
    return paid?.payment.sspPeriod;
  };
  const older = await pay("2026-10-09");
  expect(await sickPayOf(older)).toBe(49.3);
  await call("DELETE", older);
  const waiting = await pay("2026-10-09", { sickDaysWait: true });
  expect(await sickPayOf(waiting)).toBeUndefined();
  const facts = (await wizard.rows()).get(joan.id);
  expect(facts?.recentPayrolls).toMatchObject([{ sickDaysWait: true, sickDays: [] }]);
  expect(await sickPayOf(await pay("2026-11-10", { sickDaysWait: true }))).toBe(49.3);
});

const HOURLY = { salaryType: "hourly", hourlyPrice: 15, hoursTotal: 160 } as const;
const hours = (workingHours: number, more: WizardEntry = {}): WizardEntry => ({
  salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice: 15 },
  ...more,
});

test("the next payment is told which sick hours are still to come off", async () => {
  const awe = { num: 69_231, den: 1, pounds: 692.31, eligible: true, method: "manual" };
  const absences = [{ start: "2026-10-12", end: "2026-10-13", awe }];
  const statutorySickPay = { status: true, qualifyingDays: [1, 2, 3, 4, 5], absences };
  const record: object = { hoursBand: "D", ...HOURLY, statutorySickPay };
  joan = await reportableEmployee(office.company, record);
  await pay(OCTOBER, hours(160));
  // Two of the 23 working days from 6 October to 5 November.
  const sickHoursLeft = { hours: 13.91, days: ["2026-10-12", "2026-10-13"] };
  expect((await wizard.rows()).get(joan.id)?.recentPayrolls).toMatchObject([{ sickHoursLeft }]);
});

/** The hours from the phone that the wizard offers, and those that its review only names. */
async function waitingHours(payDate: Day) {
  const path = `/timesheet-imports/company/${office.company.id}/mobile/pending?payDate=${payDate}`;
  const { data } = (await api.call("GET", path, { token: office.token })).body;
  const { items, earlier, notWorked }: Record<string, { people: { hours: number }[] }[]> = data;
  const hoursOf = (lists: { people: { hours: number }[] }[] = []) =>
    lists.flatMap(({ people }) => people.map((person) => person.hours));
  return { used: hoursOf([...(earlier ?? []), ...(items ?? [])]), named: hoursOf(notWorked) };
}

const enter = (period: { start: Day; end: Day; freq?: "W1" }, entered: number) =>
  savePhoneEntry(
    {
      companyId: office.company._id,
      uploadedBy: office.user._id,
      period: { freq: "M1", arrears: 0, ...period },
    },
    { employeeId: joan._id, name: "Joan", centi: entered * 100 },
  );

const OCTOBERS = { start: "2026-10-06", end: "2026-11-05" };
const NOVEMBERS = { start: "2026-11-06", end: "2026-12-05" };

test("hours from the phone wait until payments say that they have paid them", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter(OCTOBERS, 90);
  expect(await waitingHours(OCTOBER)).toEqual({ used: [90], named: [] });
  const paidHours = [{ ...OCTOBERS, hours: 85 }];
  const run = await pay(OCTOBER, hours(85, { paidHours }));
  // Older desktops read these.
  const settledHours = [{ periodStart: OCTOBERS.start, hours: 85 }];
  expect((await wizard.rows()).get(joan.id)?.recentPayrolls).toMatchObject([
    { paidHours, settledHours },
  ]);
  // The run isn't sent, so it can be made again with them.
  expect(await waitingHours(OCTOBER)).toEqual({ used: [90], named: [] });
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [90] });
  await pay(OCTOBER, hours(5, { supplementary: true, paidHours: [{ ...OCTOBERS, hours: 5 }] }));
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [] });

  await enter(OCTOBERS, 100);
  await enter(NOVEMBERS, 120);
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [120], named: [100] });
  const answered = { ...OCTOBERS, hours: 0, entered: 100 };
  await pay(NOVEMBER, hours(120, { paidHours: [{ ...NOVEMBERS, hours: 120 }, answered] }));
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
  await call("DELETE", run);
});

test.each<[string, Day, WizardEntry, number[]]>([
  ["the same hours", OCTOBER, hours(90), []],
  ["other hours, which can be those of September", OCTOBER, hours(85), [90]],
  ["a payday after their period", NOVEMBER, hours(160), []],
  [
    "other hours of a file for the same days",
    OCTOBER,
    hours(85, { hourLines: [{ kind: "normal", hours: 85, rate: 15, amount: 1_275 }] }),
    [],
  ],
  ["a bonus", NOVEMBER, { supplementary: true, salary: 100 }, [90]],
  ["no list", OCTOBER, hours(85, { paidHours: "?" as never }), [90]],
  [
    "days in the wrong order",
    OCTOBER,
    hours(85, { paidHours: [{ start: OCTOBERS.end, end: OCTOBERS.start, hours: 90 }] }),
    [90],
  ],
  [
    "more hours than there are",
    OCTOBER,
    hours(85, { paidHours: [{ ...OCTOBERS, hours: 1e300 }] }),
    [90],
  ],
])("older desktops don't say whose hours they pay: %s", async (_what, payday, entry, left) => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  if (entry.supplementary) await pay(payday, hours(160));
  await enter(OCTOBERS, 90);
  await pay(payday, entry);
  expect((await waitingHours(DECEMBER)).used).toEqual(left);
});

test("what an older desktop's button has added for a correction isn't owed again", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter(OCTOBERS, 100);
  await pay(OCTOBER, hours(100));
  await enter(OCTOBERS, 120);
  const about = aboutLateHours(OCTOBERS.start, 120);
  await pay(NOVEMBER, hours(180, { advice: [{ about, workingHours: 20 }] }));
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
  await enter(OCTOBERS, 125);
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [125] });
  const paid = (await wizard.rows()).get(joan.id)?.recentPayrolls.at(-1);
  expect(paid).toMatchObject({
    paidHours: [
      { ...NOVEMBERS, hours: 160 },
      { ...OCTOBERS, hours: 20, entered: 120 },
    ],
    settledHours: [
      { periodStart: NOVEMBERS.start, hours: 160 },
      { periodStart: OCTOBERS.start, hours: 120 },
    ],
  });
});

test("a run that is made again still knows that its late hours were typed", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  const about = aboutLateHours(OCTOBERS.start, 120);
  const advice = [{ about, workingHours: 20, isTyped: true }] as const;
  await pay(NOVEMBER, hours(180, { advice }));
  const stored = await Payrolls.findOne({ employee: joan._id }).lean();
  expect(stored?.payment.advice).toEqual(advice);
});

test("a month off that an older desktop has paid with 0 hours is settled", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter(OCTOBERS, 0);
  await pay(OCTOBER, hours(0));
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [] });
});

test("“No change needed” on an older desktop is an answer beside 0 hours, too, and if people are paid in arrears", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await pay(OCTOBER, hours(160));
  await enter(OCTOBERS, 120);
  await pay(NOVEMBER, hours(0, { advice: [{ about: aboutLateHours(OCTOBERS.start, 120) }] }));
  await office.company.set({ hoursWait: { M1: 55 } }).save();
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
});

const FORGOTTEN = aboutLateHours("2026-10-12", 30);

test.each<[string, WizardEntry, number[]]>([
  ["nobody was asked", {}, []],
  ["nobody has answered", { advice: [] }, [30]],
  ["no change was needed", { advice: [{ about: FORGOTTEN }] }, []],
])(
  "beside a week that an older desktop has imported, a forgotten one waits: %s",
  async (_what, answers, left) => {
    joan = await reportableEmployee(office.company, {
      hoursBand: "D",
      ...HOURLY,
      payrollType: "W1",
    });
    await enter({ start: "2026-10-12", end: "2026-10-18", freq: "W1" }, 30);
    await enter({ start: "2026-10-19", end: "2026-10-25", freq: "W1" }, 38);
    const phone = await TimesheetImports.findOne({ "period.start": "2026-10-19" })
      .where({ companyId: office.company._id })
      .orFail();
    const hourLines = [{ kind: "normal", hours: 38, rate: 15, amount: 570 }];
    await pay(OCTOBER, hours(38, { hourLines, timesheetImportId: phone.id, ...answers }));
    expect((await waitingHours("2026-11-06")).used).toEqual(left);
  },
);

test("hours that a run was sent without are only named to the next one, and the same hours not even that", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  const run = await pay(OCTOBER, hours(130, { paidHours: [{ ...OCTOBERS, hours: 130 }] }));
  const lateHours = async (payDay: Day) => {
    const path = `/timesheet-imports/company/${office.company.id}/mobile/pending?payDate=${payDay}`;
    const { items, earlier, notWorked } = (await api.call("GET", path, { token: office.token }))
      .body.data;
    const peopleOf = (imports: { people: { hours: number; enteredAt: string }[] }[]) =>
      imports.flatMap(({ people }) => people);
    for (const { importId } of notWorked) {
      const employees = `/timesheet-imports/company/${office.company.id}/${importId}/employees`;
      const preview = await api.call("GET", employees, { token: office.token });
      expect(preview.body.data.items).toEqual([]);
    }
    return { used: peopleOf([...earlier, ...items]), named: peopleOf(notWorked) };
  };
  const enterLate = async (entered: number) => {
    await enter(OCTOBERS, entered);
    const [late] = (await lateHours(OCTOBER)).used;
    return { employeeId: joan.id, periodStart: "2026-10-06", enteredAt: late?.enteredAt };
  };
  const send = (withoutHours: unknown) =>
    api.call("POST", `/payroll/company/${office.company.id}/batch/${run}/submit`, {
      token: office.token,
      body: { withoutHours },
    });

  const late = await enterLate(142);
  await send([null, { ...late, employeeId: { $ne: "" } }, { ...late, periodStart: "soon" }]);
  const without = async () =>
    (await Payrolls.findOne({ batchId: run }).lean())?.payment.withoutHours;
  expect(await without()).toBeUndefined();
  await send([late]);
  expect(await without()).toMatchObject([{ periodStart: "2026-10-06" }]);
  expect(await lateHours(NOVEMBER)).toMatchObject({ used: [], named: [{ hours: 142 }] });

  // A correction is new. These are the hours that the run pays.
  await send([await enterLate(130)]);
  expect(await lateHours(NOVEMBER)).toEqual({ used: [], named: [] });
});

test("hours from the phone are named beside a salary until a payment after their period", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", salaryType: "fixed" });
  await enter(OCTOBERS, 90);
  await pay(OCTOBER);
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [90] });
  await pay(NOVEMBER);
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
});

test("a file's weeks from Sunday to Saturday settle the phone's week that shares most of their days", async () => {
  joan = await reportableEmployee(office.company, {
    hoursBand: "D",
    ...HOURLY,
    payrollType: "W1",
  });
  await enter({ start: "2026-10-26", end: "2026-11-01", freq: "W1" }, 31);
  await enter({ start: "2026-11-02", end: "2026-11-08", freq: "W1" }, 38);
  const companyId = office.company._id;
  const imp = await TimesheetImports.create({
    companyId,
    uploadedBy: office.user._id,
    status: "previewed",
    period: { start: "2026-11-01", end: "2026-11-07", payDate: "2026-11-13", freq: "W1" },
  });
  await TimesheetImportEmployees.create({
    importId: imp._id,
    companyId,
    employeeId: joan._id,
    name: "Joan",
  });
  const hourLines = [{ kind: "normal", hours: 38, rate: 15, amount: 570 }];
  const run = await pay("2026-11-13", hours(38, { hourLines, timesheetImportId: imp.id }));
  expect((await waitingHours("2026-11-20")).used).toEqual([]);
  expect(await Payrolls.findOne({ batchId: run }).lean()).toMatchObject({
    payment: {
      hoursPeriod: { start: "2026-11-01", end: "2026-11-07" },
      timesheetImportId: imp.id,
      typedPay: { workingHours: 38, usualRate: 15 },
    },
  });
});

describe("the last hours of a leaver with a week in hand", () => {
  const LAST_DAY = "2026-10-21";
  const [BEFORE, LAST] = ["2026-10-23", "2026-10-30"];
  const mark = async (what: "mark" | "cancel") => {
    const body = what === "mark" ? { dateOfLeaving: LAST_DAY, reasonForLeaving: "resigned" } : {};
    const path = `/employees/${joan.id}/${what}-leaver`;
    const { status, body: answer } = await api.call("PUT", path, { token: office.token, body });
    expect([status, answer.message]).toEqual([200, expect.anything()]);
  };
  const paidIn = async (run: string) => (await Payrolls.findOne({ batchId: run }).lean())?.payment;

  beforeEach(async () => {
    const record = { hoursBand: "D", ...HOURLY, hourlyPrice: 14, payrollType: "W1" } as const;
    joan = await reportableEmployee(office.company, record);
    await mark("mark");
  });

  test("are paid on the own tax code if they are marked again just before that run", async () => {
    await mark("cancel");
    const before = await pay(BEFORE, hours(39));
    await PayrollBatches.updateOne({ _id: before }, { submissionStatus: "accepted" });
    await mark("mark");
    expect(await paidIn(await pay(LAST, hours(23.4)))).toMatchObject({ taxCode: "1257L" });
  });

  test("wait beside an older desktop's bonus after leaving", async () => {
    const final = await pay(BEFORE, hours(39));
    await PayrollBatches.updateOne({ _id: final }, { submissionStatus: "accepted" });
    await enter({ start: "2026-10-19", end: "2026-10-25", freq: "W1" }, 23.4);
    const paymentAfterLeaving = { type: "irregular" } as const;
    await pay(LAST, hours(0, { paymentAfterLeaving, additionalFields: { bonus: 50 } }));
    expect((await waitingHours("2026-11-06")).used).toEqual([23.4]);
    await pay("2026-11-06", { ...hours(23.4), paymentAfterLeaving });
    expect((await waitingHours("2026-11-13")).used).toEqual([]);
  });
});
