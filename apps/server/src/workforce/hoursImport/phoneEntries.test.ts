import type { DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { markApplied } from "./apply/usedImports.ts";
import { noteEntriesRead, reopenPhoneImports, savePhoneEntry } from "./phoneEntries.ts";

const OCTOBER = { freq: "M1", start: "2026-10-06", end: "2026-11-05", arrears: 0 } as const;
const DAYS = { start: OCTOBER.start, end: OCTOBER.end };

let api: TestApi;
let owner: SignedInOwner;
let staff: EmployeeRecord[];
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  owner = await signedIn("agent");
  const names = ["Ann", "Ben", "Cal"];
  const worker = { salaryType: "hourly", hourlyPrice: 15 } as const;
  staff = await Promise.all(
    names.map((firstName) => makeEmployee(owner.company, { ...worker, firstName })),
  );
});

const at = (path: string) => `/timesheet-imports/company/${owner.company.id}${path}`;

async function enter(firstName: string, hours: number) {
  const employee = staff.find((one) => one.firstName === firstName);
  if (!employee) throw new Error(firstName);
  const target = { companyId: owner.company._id, uploadedBy: owner.user._id, period: OCTOBER };
  const entry = { employeeId: employee._id, name: firstName, centi: hours * 100 };
  await savePhoneEntry(target, entry);
}

async function waiting(payDate = "2026-10-30", said = "") {
  const path = at(`/mobile/pending?payDate=${payDate}&hoursWait=${encodeURIComponent(said)}`);
  const { body } = await api.call("GET", path, { token: owner.token });
  const { items, earlier } = body.data;
  const listed = items.length > 0 ? items : earlier;
  const people = listed.flatMap((item: { people: { name: string; hours: number }[] }) =>
    item.people.map(({ name, hours }) => `${name} ${hours}`),
  );
  return { importId: listed[0]?.importId as string, people };
}

/** What the review compares, though nothing is left to import. */
async function named(payDate: string, wait: number) {
  const said = encodeURIComponent(JSON.stringify({ M1: wait, W1: 11 }));
  const path = at(`/mobile/pending?payDate=${payDate}&hoursWait=${said}`);
  const { items, earlier, notWorked } = (await api.call("GET", path, { token: owner.token })).body
    .data;
  expect([...items, ...earlier].flatMap(({ people }) => people)).toEqual([]);
  return notWorked;
}

/** As a stored pay run does, which read the hours a minute ago. */
async function use(importId: string, firstNames: string[]) {
  const batchId = new Types.ObjectId();
  const used = staff
    .filter(({ firstName }) => firstNames.includes(firstName))
    .map(({ _id }) => ({ employeeId: _id, timesheetImportId: importId }));
  await markApplied(owner.company._id, used, batchId);
  return batchId;
}

test("hours that a run left out keep waiting, and a discarded run gives its hours back", async () => {
  await enter("Ann", 90);
  await enter("Ben", 80);
  await enter("Cal", 70);
  const { importId } = await waiting();
  await noteEntriesRead(new Types.ObjectId(importId));
  await enter("Ann", 95);
  const batchId = await use(importId, ["Ann", "Ben"]);
  expect((await waiting()).people).toEqual(["Ann 95", "Cal 70"]);
  expect(await TimesheetImports.findById(importId).lean()).toMatchObject({ status: "applied" });
  const kept = await TimesheetImportEmployees.findOne({ importId }).lean();
  expect(kept).toMatchObject({ name: "Ben" });
  expect(kept).not.toHaveProperty("expiresAt");

  await enter("Cal", 72);
  await reopenPhoneImports(owner.company._id, batchId);
  // The import keeps its id, so a pay run that is made again can name it.
  expect(await waiting()).toEqual({ importId, people: ["Ann 95", "Ben 80", "Cal 72"] });
  const again = await use(importId, ["Ann", "Ben", "Cal"]);
  await reopenPhoneImports(owner.company._id, again);
  await reopenPhoneImports(owner.company._id, again);
  expect((await waiting()).people).toHaveLength(3);
});

test("hours are offered until a payment has settled them", async () => {
  await enter("Ann", 90);
  const hoursPeriod = { start: "2026-09-06", end: "2026-10-05" };
  const pay = (payDate: string, workingHours: number, payment: Partial<PayrollPayment> = {}) =>
    makePayRun(owner.company, {
      payDate,
      payrolls: [{ employee: staff[0] as EmployeeRecord, workingHours, payment }],
    });
  await pay("2026-09-30", 90);
  await pay("2026-11-30", 90, { supplementary: true });
  await pay("2026-10-30", 90, { hoursPeriod });
  await pay("2026-10-30", 160);
  expect((await waiting("2026-11-30")).people).toEqual(["Ann 90"]);
  await pay("2026-10-30", 90);
  expect((await waiting("2026-11-30")).people).toEqual([]);
  await enter("Ann", 91);
  expect((await waiting("2026-11-30")).people).toEqual(["Ann 91"]);
  await pay("2026-11-30", 160);
  expect((await waiting("2026-12-30")).people).toEqual([]);
});

test("hours that a run has taken are named if another payment turns out to have them, too", async () => {
  await enter("Ann", 90);
  const { importId } = await waiting();
  await noteEntriesRead(new Types.ObjectId(importId));
  await use(importId, ["Ann"]);
  const employee = staff[0] as EmployeeRecord;
  const pay = (payDate: string, days: DayRange, payment: Partial<PayrollPayment> = {}) => {
    const paidHours = [{ ...days, hours: 90 }];
    const paid = { employee, workingHours: 90, payment: { paidHours, ...payment } };
    return makePayRun(owner.company, { payDate, payrolls: [paid] });
  };
  const [october, september] = [periodRange("2026-10-30", "M1"), periodRange("2026-09-30", "M1")];
  await pay("2026-10-30", september);
  await pay("2026-11-30", october, { hoursPeriod: october, timesheetImportId: importId });
  expect(await named("2026-12-30", 54)).toEqual([]);
  // October's payday has paid October, so November's has paid it again.
  expect(await named("2026-12-30", 24)).toMatchObject([{ importId, people: [{ hours: 90 }] }]);
});

test("0 hours are still compared after a run has taken the hours of others", async () => {
  await enter("Ann", 90);
  await enter("Ben", 0);
  const { importId } = await waiting();
  await noteEntriesRead(new Types.ObjectId(importId));
  await use(importId, ["Ann"]);
  const payment = { paidHours: [{ ...DAYS, hours: 80 }] };
  const payrolls = [{ employee: staff[1] as EmployeeRecord, workingHours: 80, payment }];
  await makePayRun(owner.company, { payDate: "2026-10-30", payrolls });
  expect(await named("2026-11-30", 24)).toMatchObject([{ people: [{ name: "Ben", hours: 0 }] }]);
});

test("hours that were paid early are named on their own payday, which would pay the usual ones for them", async () => {
  await enter("Ann", 90);
  const paidHours = [{ ...DAYS, hours: 90, entered: 90 }];
  const payment = { supplementary: true, paidHours };
  const payrolls = [{ employee: staff[0] as EmployeeRecord, workingHours: 90, payment }];
  await makePayRun(owner.company, { payDate: "2026-11-04", payrolls });
  expect(await named("2026-11-30", 55)).toMatchObject([{ people: [{ hours: 90 }] }]);
  expect(await named("2026-12-30", 55)).toEqual([]);
});

test.each<[what: string, payDate: string, Partial<PayrollPayment>]>([
  [
    "an extra payment adds others",
    "2026-11-03",
    { supplementary: true, paidHours: [{ ...DAYS, hours: 5 }] },
  ],
  [
    "weekly pay begins in the same month",
    "2026-11-13",
    { payFreq: "W1", paidHours: [{ start: "2026-11-02", end: "2026-11-08", hours: 25 }] },
  ],
  [
    "a correction is paid, and expires on the phone",
    "2026-11-30",
    {
      paidHours: [
        { ...periodRange("2026-11-30", "M1"), hours: 80 },
        { ...DAYS, hours: 20, entered: 110 },
      ],
    },
  ],
])("hours that a run has taken are settled if %s", async (_what, payDate, payment) => {
  await enter("Ann", 90);
  const { importId } = await waiting();
  await noteEntriesRead(new Types.ObjectId(importId));
  await use(importId, ["Ann"]);
  const employee = staff[0] as EmployeeRecord;
  const taken = {
    paidHours: [{ ...DAYS, hours: 90 }],
    hoursPeriod: DAYS,
    timesheetImportId: importId,
  };
  await makePayRun(owner.company, {
    payDate: "2026-10-30",
    payrolls: [{ employee, workingHours: 90, payment: taken }],
  });
  await makePayRun(owner.company, { payDate, payrolls: [{ employee, workingHours: 5, payment }] });
  expect(await named("2026-12-30", 24)).toEqual([]);
});

test("hours that a payment has settled aren't given to a later one", async () => {
  await enter("Ann", 90);
  await enter("Ben", 80);
  await enter("Cal", 70);
  const [ann, ben] = staff as [EmployeeRecord, EmployeeRecord];
  const hourLines = [{ kind: "normal" as const, hours: 85, rate: 15, amount: 1275 }];
  await makePayRun(owner.company, {
    payDate: "2026-10-30",
    payrolls: [
      { employee: ann, workingHours: 90 },
      // A file had other hours for the same period.
      { employee: ben, workingHours: 85, payment: { hourLines } },
    ],
  });
  const { importId, people } = await waiting("2026-11-30");
  expect(people).toEqual(["Cal 70"]);
  const call = (method: string, path: string, body?: object) =>
    api.call(method, at(`/${importId}/${path}`), { token: owner.token, body });
  const cal = { employeeId: staff[2]?.id as string };
  expect((await call("GET", "employees")).body.data.items).toMatchObject([cal]);
  const { rows } = (await call("POST", "apply", {})).body.data;
  expect(rows).toMatchObject([{ ...cal, workingHours: 70 }]);
});

test("today's answer tells for which days earlier payments had typed hours", async () => {
  await enter("Ann", 90);
  const { start, end } = OCTOBER;
  const employee = staff[0] as EmployeeRecord;
  const payment = { paidHours: [{ start, end, hours: 90 }] };
  await makePayRun(owner.company, {
    payDate: "2026-10-30",
    payrolls: [{ employee, workingHours: 90, payment }],
  });
  const [inTime, inArrears] = [{ M1: 24 }, { M1: 55 }];
  const waitingIf = async (hoursWait: object, said?: string) => {
    await owner.company.set({ hoursWait }).save();
    return (await waiting("2026-11-30", said)).people;
  };
  expect(await waitingIf(inTime)).toEqual([]);
  expect(await waitingIf(inArrears)).toEqual(["Ann 90"]);
  // What the clerk has just said goes before, if it can be read.
  expect(await waitingIf(inTime, JSON.stringify(inArrears))).toEqual(["Ann 90"]);
  for (const said of ["{", '{"M1":"soon"}']) expect(await waitingIf(inTime, said)).toEqual([]);
});

test("hours are kept beyond the payday of the next period, for employers who pay in arrears", async () => {
  const period = { ...OCTOBER, start: "2040-10-06", end: "2040-11-05" };
  const target = { companyId: owner.company._id, uploadedBy: owner.user._id, period };
  const employeeId = new Types.ObjectId();
  await savePhoneEntry(target, { employeeId, name: "Ann", centi: 9000 });
  const expiresAt = new Date("2041-01-04");
  const imp = await TimesheetImports.findOne({ companyId: owner.company._id }).lean();
  const entry = await TimesheetImportEmployees.findOne({ employeeId }).lean();
  expect([imp, entry]).toMatchObject([{ expiresAt }, { expiresAt }]);
});

test("the preview checks the hours like a file, and shows what they pay", async () => {
  await enter("Ann", 90);
  await enter("Ben", 80);
  await staff[1]?.set({ hourlyPrice: 10 }).save();
  const { importId } = await waiting();
  const path = at(`/${importId}`);
  const list = await api.call("GET", `${path}/employees`, { token: owner.token });
  expect(list.body.data).toMatchObject({
    total: 2,
    items: [
      { applicable: true, issues: [{ code: "HOURS_BAND_HINT" }], paidPence: 135_000 },
      { applicable: false, paidPence: 80_000 },
    ],
  });
  const nmwOverrides = [{ employeeId: staff[1]?.id as string, reason: "FAMILY_WORKER" }];
  const apply = (body: object) => api.call("POST", `${path}/apply`, { token: owner.token, body });
  expect((await apply({})).body.data.skipped).toMatchObject([{ code: "BELOW_NMW" }]);
  expect((await apply({ nmwOverrides })).body.data.rows).toHaveLength(2);
});
