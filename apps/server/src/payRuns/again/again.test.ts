import type { KeptPayRun } from "@quorvex/contracts/keptPayRun";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { KeptPayRuns } from "../../records/payRuns/keptPayRuns.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImportRows } from "../../records/workforce/timesheetImportRows.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { uploadHours } from "../../../test/hoursFiles.ts";
import { payRunWizard, type Wizard, type WizardEntry } from "../../../test/payRunWizard.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";

const OCTOBER = "2026-10-30";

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
  joan = await reportableEmployee(office.company, { hoursBand: "D" });
});

function call(method: string, path: string) {
  return api.call(method, `/payroll/company/${office.company.id}${path}`, { token: office.token });
}

async function pay(payDay: string, entry: WizardEntry = {}, run: object = {}): Promise<string> {
  const { status, body } = await wizard.pay(payDay, { [joan.id]: entry }, run);
  expect(status).toBe(200);
  return String(body.data.batch._id);
}

const listed = async () => (await call("GET", "/kept-runs")).body.data.runs;

test("what was entered is kept until the new run is stored", async () => {
  const hours = await TimesheetImports.create({
    companyId: office.company._id,
    uploadedBy: office.user._id,
    status: "previewed",
    file: { name: "october.csv" },
    period: { start: "2026-10-06", end: "2026-11-05", payDate: OCTOBER },
  });
  const notImported = {
    code: "COLUMN_NOT_IMPORTED",
    level: "warning",
    params: { header: "Overtime" },
  } as const;
  const note = { code: "NOTES", level: "info", params: { notes: ["“Sat 8th”"] } } as const;
  const entry = { importId: hours._id, companyId: office.company._id, name: "Joan" };
  const ben = new Types.ObjectId();
  await TimesheetImportEmployees.create([
    { ...entry, employeeId: joan._id, applicable: true, issues: [notImported, note] },
    { ...entry, employeeId: ben, issues: [notImported] },
    // His hours could have been paid, so the clerk has left them out.
    { ...entry, employeeId: new Types.ObjectId(), applicable: true, issues: [notImported] },
  ]);
  const lines = [{ kind: "normal", hours: 15, rate: 15, multiplier: 1, amount: 225 }];
  const typed: WizardEntry = {
    salaryDetails: { salaryType: "hourly", workingHours: 15, hourlyPrice: 15 },
    additionalFields: { bonus: 250 },
    hourLines: lines,
    timesheetImportId: hours.id,
  };
  // Another file for the payday, from which the run has taken nothing of hers, also names her.
  const other = await TimesheetImports.create({
    companyId: office.company._id,
    uploadedBy: office.user._id,
    status: "previewed",
    file: { name: "corrections.csv" },
  });
  await TimesheetImportEmployees.create({ ...entry, importId: other._id, employeeId: joan._id });
  const una = await reportableEmployee(office.company, { firstName: "Una", lastName: "Gray" });
  const unreadable = { code: "HOURS_INVALID", level: "error", params: { text: "x7" } } as const;
  const row = { importId: hours._id, companyId: office.company._id };
  await TimesheetImportRows.create([
    {
      ...row,
      rowNo: 9,
      status: "unmatched",
      displayName: "Tom New",
      entries: [{ kind: "normal", centi: 800 }],
    },
    { ...row, rowNo: 10, status: "error", refusedFor: una._id, entries: [], issues: [unreadable] },
  ]);
  const runId = await pay(OCTOBER, typed);
  await TimesheetImports.updateOne(
    { _id: other._id },
    { status: "applied", appliedBatchId: runId },
  );
  await joan.updateOne({ taxCode: "BR" });
  const publishHold = { by: office.user._id, at: new Date() };
  await Payrolls.updateMany({ employee: joan._id }, { publishHold });
  expect(await call("POST", `/batch/${runId}/make-again`)).toMatchObject({
    status: 200,
    body: { data: { deletedPayrolls: 1 } },
  });
  expect(await PayrollBatches.exists({ _id: runId })).toBeNull();
  expect(await listed()).toMatchObject([{ _id: runId, payDate: OCTOBER, count: 1 }]);
  const kept = (await call("GET", `/kept-runs/${runId}`)).body.data as KeptPayRun;
  expect(kept).toMatchObject({
    payments: [
      {
        employeeId: joan.id,
        workingHours: 15,
        additions: { bonus: 250 },
        payment: { hourLines: lines },
        timesheetImportId: hours.id,
      },
    ],
    imports: [
      {
        importId: hours.id,
        fileName: "october.csv",
        isFromPhone: false,
        period: { start: "2026-10-06", end: "2026-11-05" },
        withoutRecord: ["Tom New"],
      },
      { importId: other.id },
    ],
  });
  const left = { name: "Joan", ...notImported };
  expect(kept.imports[0]?.notes).toEqual([{ employeeId: joan.id, notes: note.params.notes }]);
  const leftOut = kept.imports[0]?.leftOut ?? [];
  expect(leftOut.toSorted((a, b) => (a.employeeId < b.employeeId ? -1 : 1))).toEqual([
    { employeeId: joan.id, ...left },
    { employeeId: String(ben), ...left },
    { employeeId: una.id, name: "Una Gray", ...unreadable },
  ]);

  const refused = await wizard.send(OCTOBER, [{ employeeId: joan.id }], { madeAgainFrom: runId });
  expect(refused.status).toBeGreaterThan(399);
  expect(await listed()).toHaveLength(1);
  const fromTwoFiles = {
    ...typed,
    hourLines: [...lines, { kind: "bonus", amount: 250, importId: other.id }],
  };
  const newId = await pay(OCTOBER, fromTwoFiles, { madeAgainFrom: runId });
  expect(await listed()).toEqual([]);
  expect(await Payrolls.findOne({ employee: joan._id }).lean()).toMatchObject({ publishHold });
  // A run that is made again twice still knows its files.
  await call("POST", `/batch/${newId}/make-again`);
  const keptAgain = (await call("GET", `/kept-runs/${newId}`)).body.data as KeptPayRun;
  expect(keptAgain.imports).toEqual(kept.imports);
  expect(keptAgain.payments).toMatchObject([{ timesheetImportId: hours.id, workingHours: 15 }]);
  expect(keptAgain.payments[0]?.payment.hourLines).toEqual(fromTwoFiles.hourLines);
});

test("overtime without its hours is paid as overtime, and earlier desktops pay it as a bonus", async () => {
  await joan.updateOne({ payrollId: "E1" });
  const file = "Payroll ID,Overtime pay\nE1,112.50";
  const uploaded = await uploadHours(api, office, { file, payDate: OCTOBER, freq: "M1" });
  const { import: imp, suggestion } = uploaded.body.data;
  const sendAs = (rev: number) => async (method: string, path: string, body?: object) => {
    const headers = { "x-client-rev": String(rev) };
    return (await api.call(method, path, { token: office.token, body, headers })).body.data;
  };
  const [now, lastRelease] = [sendAs(66), sendAs(65)];
  const importPath = `/timesheet-imports/company/${office.company.id}/${imp._id}`;
  const { start, end } = imp.period;
  const columns = [
    { source: "Payroll ID", target: "payrollId" },
    { source: "Overtime pay", target: "amount", kind: "overtime" },
  ];
  const mapping = { ...suggestion.mapping, columns };
  await now("POST", `${importPath}/map`, { mapping, start, end, freq: "M1" });
  const overtime = { kind: "overtime", amount: 112.5 };
  const asBonus = { kind: "bonus", amount: 112.5 };
  const shown = async (send: typeof now) =>
    (await send("GET", `${importPath}/employees`)).items[0].entries;
  expect(await shown(now)).toMatchObject([{ kind: "overtimePay", amountPence: 11_250 }]);
  expect(await shown(lastRelease)).toMatchObject([{ kind: "bonus", amountPence: 11_250 }]);
  const apply = async (send: typeof now) => (await send("POST", `${importPath}/apply`, {})).rows[0];
  expect(await apply(lastRelease)).toMatchObject({
    additions: { overtimePay: 0, bonus: 112.5 },
    hourLines: [asBonus],
  });
  const { additions, hourLines } = await apply(now);
  expect({ additions, hourLines }).toMatchObject({
    additions: { overtimePay: 112.5, bonus: 0 },
    hourLines: [overtime],
  });

  const typed = { ...additions, bonus: 250 };
  const entry = { additionalFields: typed, hourLines, timesheetImportId: String(imp._id) };
  const runId = await pay(OCTOBER, { salary: 3000, ...entry });
  const stored = await Payrolls.findOne({ employee: joan._id }).lean();
  expect(stored?.payment.hourLines).toEqual([overtime]);
  await call("POST", `/batch/${runId}/make-again`);
  const kept = async (send: typeof now) =>
    (await send("GET", `/payroll/company/${office.company.id}/kept-runs/${runId}`)).payments[0];
  expect(await kept(now)).toMatchObject({
    additions: { overtimePay: 112.5, bonus: 250 },
    payment: { hourLines: [overtime] },
  });
  // There, a bonus beside one of lines would be lost.
  expect(await kept(lastRelease)).toMatchObject({
    additions: { overtimePay: 0, bonus: 362.5 },
    payment: { hourLines: [asBonus, { kind: "bonus", amount: 250 }] },
  });
});

/** The database is away from the run's last write on. */
async function payByHalf(payDay: string, entry: WizardEntry, run: object = {}): Promise<string> {
  const lost = [
    vi.spyOn(console, "error").mockImplementation(() => {}),
    ...(["findOneAndUpdate", "exists"] as const).map((method) =>
      vi.spyOn(PayrollBatches, method).mockImplementationOnce(() => {
        throw new Error("away");
      }),
    ),
  ];
  expect((await wizard.pay(payDay, { [joan.id]: entry }, run)).status).toBe(500);
  for (const spy of lost) spy.mockRestore();
  const { id } = await PayrollBatches.findOne({ unfinished: { $ne: null } }).orFail();
  return id;
}

test("a half-made run is made again, with its file and all that it took from an earlier one", async () => {
  const hours = await TimesheetImports.create({
    companyId: office.company._id,
    uploadedBy: office.user._id,
    status: "previewed",
    file: { name: "october.csv" },
  });
  const entry: WizardEntry = {
    additionalFields: { bonus: 250 },
    hourLines: [{ kind: "bonus", amount: 250 }],
    timesheetImportId: hours.id,
  };
  const makeAgain = async (runId: string) => {
    expect((await call("POST", `/batch/${runId}/make-again`)).status).toBe(200);
    expect(await listed()).toMatchObject([{ _id: runId }]);
    expect((await call("GET", `/kept-runs/${runId}`)).body.data).toMatchObject({
      payments: [{ employeeId: joan.id, additions: { bonus: 250 } }],
      imports: [{ importId: hours.id, fileName: "october.csv" }],
    });
  };
  const hoursWait = { M1: 24 };
  const first = await payByHalf(OCTOBER, entry, { hoursWait });
  expect(await Companies.findById(office.company._id)).toMatchObject({ hoursWait });
  const publishHold = { by: office.user._id, at: new Date() };
  await Payrolls.updateMany({ employee: joan._id }, { publishHold });
  await makeAgain(first);

  const nextDay = "2026-10-31";
  const second = await payByHalf(nextDay, entry, { madeAgainFrom: first });
  await makeAgain(second);
  await pay(nextDay, entry, { madeAgainFrom: second });
  expect(await listed()).toEqual([]);
  expect(await Payrolls.findOne({ employee: joan._id }).lean()).toMatchObject({ publishHold });
});

test("an interrupted discard is offered as a run to discard, and then to make again", async () => {
  const runId = await pay(OCTOBER);
  const before = await PayrollBatches.findById(runId).lean();
  const keeping = vi.spyOn(KeptPayRuns, "create").mockRejectedValueOnce(new Error("away"));
  expect((await call("POST", `/batch/${runId}/make-again`)).status).toBe(500);
  keeping.mockRestore();
  expect(await PayrollBatches.findById(runId).lean()).toMatchObject({
    submissionStatus: before?.submissionStatus,
  });
  expect(await PayrollBatches.exists({ _id: runId, unfinished: { $exists: true } })).toBeNull();

  const failing = vi.spyOn(Payrolls, "deleteMany").mockRejectedValueOnce(new Error("away"));
  expect((await call("POST", `/batch/${runId}/make-again`)).status).toBe(500);
  failing.mockRestore();
  expect(await listed()).toEqual([]);
  expect((await call("DELETE", `/batch/${runId}`)).status).toBe(200);
  expect(await listed()).toMatchObject([{ _id: runId }]);
  // Everybody was typed anew, without the kept amounts.
  const typedAnew = await pay(OCTOBER);
  expect(await listed()).toEqual([]);
  await call("POST", `/batch/${typedAnew}/make-again`);
  expect((await call("DELETE", `/kept-runs/${typedAnew}`)).status).toBe(200);
  expect((await call("GET", `/kept-runs/${typedAnew}`)).status).toBe(404);
});

test("runs that follow each other are made again from the last to the first", async () => {
  const october = await pay(OCTOBER);
  const november = await pay("2026-11-27");
  for (const runId of [november, october])
    expect((await call("POST", `/batch/${runId}/make-again`)).status).toBe(200);
  await pay(OCTOBER, {}, { madeAgainFrom: october });
  expect(await listed()).toMatchObject([{ _id: november }]);
});

test("a run that couldn't be made again stays", async () => {
  const october = await pay(OCTOBER);
  const november = await pay("2026-11-27");
  const refusal = async (runId: string) =>
    (await call("POST", `/batch/${runId}/make-again`)).body.code;
  expect(await refusal(october)).toBe("BATCH_LATER_RUN_EXISTS");
  await PayrollBatches.updateOne({ _id: november }, { submissionStatus: "accepted" });
  expect(await refusal(november)).toBe("BATCH_SUBMITTED_NOT_DELETABLE");
  await PayrollBatches.updateOne({ _id: november }, { submissionStatus: "ready" });
  await Payrolls.updateOne(
    { batchId: new Types.ObjectId(november) },
    { "payment.leaverOnly": true },
  );
  expect(await refusal(november)).toBe("BATCH_WITHOUT_PAYMENT");
  expect(await PayrollBatches.countDocuments({ company: office.company._id })).toBe(2);
  expect(await Employees.countDocuments({ runLock: { $exists: true } })).toBe(0);
});
