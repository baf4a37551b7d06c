/** What a payment replaces and which hours it settles is written down when it is stored, and read from there. */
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

/** The hours from the phone that the wizard still offers, or names beside a salary. */
async function offered(payDate: Day) {
  const path = `/timesheet-imports/company/${office.company.id}/mobile/pending?payDate=${payDate}`;
  const { items, earlier, notWorked } = (await api.call("GET", path, { token: office.token })).body
    .data;
  const lists: { people: { hours: number }[] }[] =
    joan.salaryType === "fixed" ? notWorked : [...earlier, ...items];
  return lists.flatMap(({ people }) => people.map((person) => person.hours));
}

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

test("hours from the phone are settled by a payment of other hours, or by one after their period", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  const reduced = {
    salaryType: "hourly",
    workingHours: 144,
    hoursBeforeReduce: 160,
    hourlyPrice: 15,
  };
  for (const entry of [hours(160), { salaryDetails: reduced }]) {
    const usual = await pay(OCTOBER, entry);
    expect(await offered(NOVEMBER)).toEqual([90]);
    // Its review names them for the last time.
    const next = await pay(NOVEMBER, entry);
    expect(await offered(DECEMBER)).toEqual([]);
    await call("DELETE", next);
    await call("DELETE", usual);
  }
  const typed = await pay(OCTOBER, hours(85));
  expect(await offered(NOVEMBER)).toEqual([]);
  expect(await Payrolls.findOne({ employee: joan._id }).lean()).toMatchObject({
    payment: {
      typedPay: { workingHours: 85 },
      settledHours: [{ periodStart: "2026-10-06", hours: 90 }],
    },
  });

  await call("DELETE", typed);
  expect(await offered(NOVEMBER)).toEqual([90]);
});

test.each([
  ["typed", {}],
  ["imported", { hourLines: [{ kind: "normal", hours: 142.5, rate: 15, amount: 2_137.5 }] }],
])("a correction of paid hours is named once, and never offered whole: %s", async (how, more) => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  const october = { start: "2026-10-06", end: "2026-11-05" };
  const november = { start: "2026-11-06", end: "2026-12-05" };
  if (how === "typed") await enter(october, 142.5);
  await pay(OCTOBER, hours(142.5, more));
  // The run isn't sent, so it can be made again with them.
  await enter(october, 150);
  expect(await waitingHours(OCTOBER)).toEqual({ used: [150], named: [] });
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [150] });
  await enter(october, 142.5);
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [] });

  await enter(october, 150);
  await enter(november, 120);
  // November's own hours, and 7.5 of October.
  const next = await pay(NOVEMBER, hours(127.5));
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
  await call("DELETE", next);
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [120], named: [150] });
  const lines = [{ kind: "normal", hours: 127.5, rate: 15, amount: 1_912.5 }];
  await pay(NOVEMBER, hours(127.5, { hourLines: lines }));
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
});

test.each([
  ["the phone", []],
  // Nobody knows how many of the payment's hours were November's.
  ["the phone, paid by an earlier release", [100]],
  ["files", [100]],
])(
  "hours that are added after payday each month are named each month: %s",
  async (source, same) => {
    joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
    const october = { start: "2026-10-06", end: "2026-11-05" };
    const november = { start: "2026-11-06", end: "2026-12-05" };
    const isFile = source === "files";
    const paid = (total: number) => {
      const line = { kind: "normal", hours: total, rate: 15, amount: total * 15 };
      return hours(total, isFile ? { hourLines: [line] } : {});
    };
    if (!isFile) await enter(october, 100);
    await pay(OCTOBER, paid(100));
    await enter(october, 120);
    if (!isFile) await enter(november, 100);
    // November's own hours, and 20 of October: as many as November has in the end.
    await pay(NOVEMBER, paid(120));
    if (source.endsWith("earlier release")) {
      const older = { $unset: { "payment.settledHours.$[].hours": 1 } } as const;
      await Payrolls.updateMany({ employee: joan._id }, older);
    }
    await enter(november, 120);
    expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [120] });
    await enter(november, 100);
    expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: same });
  },
);

test("added hours that an extra payment has had aren't named again", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  const october = { start: "2026-10-06", end: "2026-11-05" };
  await enter(october, 100);
  await pay(OCTOBER, hours(100));
  await enter(october, 120);
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [120] });
  await pay(OCTOBER, hours(20, { supplementary: true }));
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [] });
  await enter(october, 130);
  expect(await waitingHours(NOVEMBER)).toEqual({ used: [], named: [130] });
});

test("hours that the clerk corrects each month aren't offered to the month after", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  await pay(OCTOBER, hours(85));
  await enter({ start: "2026-11-06", end: "2026-12-05" }, 100);
  await pay(NOVEMBER, hours(95));
  expect(await waitingHours(DECEMBER)).toEqual({ used: [], named: [] });
});

test("hours that a run was sent without are only named to the next one, and the same hours not even that", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  const run = await pay(OCTOBER, hours(130));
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
    await enter({ start: "2026-10-06", end: "2026-11-05" }, entered);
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
  expect((await lateHours(NOVEMBER)).used).toMatchObject([{ hours: 142 }]);
  await send([late]);
  expect(await lateHours(NOVEMBER)).toMatchObject({ used: [], named: [{ hours: 142 }] });

  // A correction is new. These are the hours that the run pays.
  await send([await enterLate(130)]);
  expect(await lateHours(NOVEMBER)).toEqual({ used: [], named: [] });
});

test("hours from the phone are named beside a salary until a payment after their period", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", salaryType: "fixed" });
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  await pay(OCTOBER);
  expect(await offered(NOVEMBER)).toEqual([90]);
  await pay(NOVEMBER);
  expect(await offered(DECEMBER)).toEqual([]);
});

test("an extra payment leaves the hours from the phone to the next ordinary one", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await pay(NOVEMBER, hours(160));
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  await pay(NOVEMBER, { supplementary: true, salary: 100 });
  expect(await offered(DECEMBER)).toEqual([90]);
});

test.each([
  ["other hours are for the earlier period", 81, [90]],
  ["the hours of one period settle that one", 90, [80]],
  ["the hours of both settle both", 170, []],
])("hours from the phone for two periods: %s", async (_what, typed, left) => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter({ start: "2026-09-06", end: "2026-10-05" }, 80);
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  await pay(OCTOBER, hours(typed));
  expect(await offered(NOVEMBER)).toEqual(left);
});

const EARLIER = aboutLateHours("2026-09-06", 80);
const AS_OVERTIME = { additionalFields: { overtimePay: 1_200 }, overtimeHours: 80 };

test.each([
  ["and nothing else", 90, [80]],
  ["and those of the earlier period were added", 170, []],
  ["and those of the earlier period were typed as overtime", 90, [], AS_OVERTIME],
  // The desktop tells, and no figure does.
  ["and the review's button has added the others", 170, [], { advice: [{ about: EARLIER }] }],
  ["and as many hours of its own", 170, [80], { advice: [] }],
  ["whatever else the desktop sends", 170, [], { advice: "?" }],
])("a payment takes one period's hours from the phone, %s", async (...row) => {
  const [_what, paid, left, more = {}] = row;
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter({ start: "2026-09-06", end: "2026-10-05" }, 80);
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  const phone = await TimesheetImports.findOne({ "period.start": "2026-10-06" })
    .where({ companyId: office.company._id })
    .orFail();
  const hourLines = [{ kind: "normal", hours: paid, rate: 15, amount: paid * 15 }];
  await pay(OCTOBER, hours(paid, { hourLines, timesheetImportId: phone.id, ...more }));
  expect(await offered(NOVEMBER)).toEqual(left);
});

test("hours from a file settle those from the phone for the same weeks, and no others", async () => {
  joan = await reportableEmployee(office.company, { hoursBand: "D", ...HOURLY });
  await enter({ start: "2026-09-06", end: "2026-10-05" }, 80);
  await enter({ start: "2026-10-06", end: "2026-11-05" }, 90);
  const hourLines = [{ kind: "normal", hours: 95, rate: 15, amount: 1_425 }];
  const fromFile = await pay(OCTOBER, hours(95, { hourLines }));
  expect(await offered(NOVEMBER)).toEqual([80]);
  await reject(fromFile);
  expect(await offered(NOVEMBER)).toEqual([90, 80]);
  await pay(OCTOBER, hours(95, { hourLines, ...AS_OVERTIME }));
  expect(await offered(NOVEMBER)).toEqual([]);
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
  expect(await offered("2026-11-20")).toEqual([31]);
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
  const hourLines = [{ kind: "normal", hours: 23.4, rate: 14, amount: 327.6 }];
  const rest: WizardEntry = {
    salaryDetails: { salaryType: "hourly", workingHours: 23.4, hourlyPrice: 14 },
    hourLines,
  };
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
    expect(await paidIn(await pay(LAST, rest))).toMatchObject({ taxCode: "1257L" });
  });

  test("settle those from the phone, also in a payment after leaving", async () => {
    const final = await pay(BEFORE, hours(39));
    await PayrollBatches.updateOne({ _id: final }, { submissionStatus: "accepted" });
    await enter({ start: "2026-10-19", end: "2026-10-25", freq: "W1" }, 23.4);
    const phone = await TimesheetImports.findOne({ companyId: office.company._id });
    const taken = { ...rest, timesheetImportId: phone?.id as string };
    const run = await pay(LAST, { ...taken, paymentAfterLeaving: { type: "irregular" } });
    expect(await paidIn(run)).toMatchObject({
      taxCode: "0T",
      settledHours: [{ periodStart: "2026-10-19" }],
    });
  });

  test("are settled by a payment after leaving that has them typed, as the review advises", async () => {
    const final = await pay(BEFORE, hours(39));
    await PayrollBatches.updateOne({ _id: final }, { submissionStatus: "accepted" });
    const lastWeek = { start: "2026-10-19", end: "2026-10-25", freq: "W1" } as const;
    await enter(lastWeek, 23.4);
    const paymentAfterLeaving = { type: "irregular" } as const;
    await pay(LAST, hours(0, { paymentAfterLeaving, additionalFields: { bonus: 50 } }));
    expect(await waitingHours("2026-11-06")).toEqual({ used: [23.4], named: [] });
    await pay("2026-11-06", { ...hours(23.4), paymentAfterLeaving });
    expect(await waitingHours("2026-11-13")).toEqual({ used: [], named: [] });
    await enter(lastWeek, 25);
    expect(await waitingHours("2026-11-13")).toEqual({ used: [], named: [25] });
    await pay("2026-11-13", { ...hours(1.6), paymentAfterLeaving });
    expect(await waitingHours("2026-11-20")).toEqual({ used: [], named: [] });
  });
});
