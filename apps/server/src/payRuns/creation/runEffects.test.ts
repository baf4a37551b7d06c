import type { Employee } from "@quorvex/contracts/employee";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { rebuildBatchFps } from "../../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { basisKey } from "../../workforce/niAssociation/linkedRows.ts";
import { listSinglePayments } from "../../workforce/pensions/singlePayments.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { HolidayRecords } from "../../records/workforce/holidayRecords.ts";
import { KeptPayRuns } from "../../records/payRuns/keptPayRuns.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { PensionContributions } from "../../records/workforce/pensionContributions.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { startApiProcess } from "../../../test/apiProcess.ts";
import { payRunWizard, type Wizard, type WizardEntry } from "../../../test/payRunWizard.ts";
import { makeCompany, signedIn, type SignedInOwner } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";
import { eventually } from "../../../test/eventually.ts";
import { beforeNext } from "../../../test/races.ts";

const OCTOBER = "2026-10-30";

let api: TestApi;
let office: SignedInOwner;
let wizard: Wizard;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(openOffice);

async function openOffice(): Promise<void> {
  office = await signedIn("agent");
  await office.company.set(EMPLOYER_REFERENCES).save();
  wizard = payRunWizard(api, office);
}

function hire(fields: Partial<Employee> = {}): Promise<EmployeeRecord> {
  return reportableEmployee(office.company, { hoursBand: "D", ...fields });
}

const runPath = (batchId: unknown) =>
  `/payroll/company/${office.company.id}/batch/${String(batchId)}`;
const discard = (batchId: unknown) => api.call("DELETE", runPath(batchId), { token: office.token });
const makeAgain = (batchId: unknown) =>
  api.call("POST", `${runPath(batchId)}/make-again`, { token: office.token });
/** How many people's payments are kept for a run that is made again. */
const keptOf = async (batchId: unknown) =>
  (await KeptPayRuns.findById(batchId).lean())?.payments.length ?? 0;

/** Creates one employee and wizard entry for each side effect that a run can have. */
async function everyEffect() {
  const leavingDetails = { status: true, dateOfLeaving: new Date("2026-10-20") };
  const [leaver, saver, pensioner] = await Promise.all([
    hire({ firstName: "Lee", leavingDetails }),
    hire({
      firstName: "Sam",
      workplacePension: "opt-in",
      pensionReliefMethod: "net_pay",
      employeeRate: 5,
      employerRate: 3,
    }),
    hire({
      firstName: "Pat",
      pensionPayee: true,
      trivialCommutationPayments: [{ type: "A", amount: 900, taxFreeAmount: 225 }],
    }),
  ]);
  const gift = await EmployeeBenefits.create({
    employee: saver._id,
    company: office.company._id,
    category: "gym_membership",
    amount: 100,
    paymentFrequency: "one-time",
    effectiveDate: new Date("2026-10-06"),
    createdBy: office.user._id,
  });
  const holiday = { from: "2026-10-12", to: "2026-10-13", days: 2, method: "manual" };
  const entries: Record<string, WizardEntry> = {
    [leaver.id]: {},
    [saver.id]: { holiday, additionalFields: { holidayPay: 50 } },
    [pensioner.id]: { salary: 0 },
  };
  /** A snapshot of everything that the run changes. */
  const read = async () => {
    const company = office.company._id;
    const [left, paid] = await Promise.all(
      [leaver, pensioner].map(({ _id }) => Employees.findById(_id).orFail().lean()),
    );
    return {
      leaver: left?.status,
      leftBy: left?.deletedBy ?? null,
      lumpSumPaidBy: paid?.trivialCommutationPayments?.[0]?.payrollId ?? null,
      giftWaits: (await EmployeeBenefits.findById(gift._id))?.includeInPayroll,
      contributions: await PensionContributions.countDocuments({ company, status: "active" }),
      holidays: await HolidayRecords.countDocuments({ companyId: company }),
      payrolls: await Payrolls.countDocuments({ company }),
      runs: await PayrollBatches.countDocuments({ company }),
    };
  };
  return { entries, pensioner, read };
}

test("the FPS of a new run is the one that its stored records give", async () => {
  const { entries } = await everyEffect();
  const { batch } = (await wizard.pay(OCTOBER, entries)).body.data;
  const stored = await PayrollBatches.findById(batch._id).orFail().lean();
  const rebuilt = await rebuildBatchFps(stored);
  expect(rebuilt.fpsJSON?.employeeData).toHaveLength(3);
  expect(rebuilt.fpsJSON).toEqual(stored.fpsJSON);
  expect(rebuilt.fpsValidation).toEqual(stored.fpsValidation);
  expect(batch.fpsJSON).toEqual(stored.fpsJSON);
});

test("a run applies all its side effects, and discarding it reverts them", async () => {
  const { entries, pensioner, read } = await everyEffect();
  const before = await read();
  expect(before).toMatchObject({ leaver: "active", giftWaits: true, contributions: 0 });
  const made = await wizard.pay(OCTOBER, entries);
  expect(made).toMatchObject({ status: 200, body: { data: { batch: { totalEmployees: 3 } } } });
  const { _id: payrollId } = await Payrolls.findOne({ employee: pensioner._id }).orFail();
  expect(await read()).toEqual({
    leaver: "inactive",
    leftBy: office.user.id,
    lumpSumPaidBy: payrollId,
    giftWaits: false,
    contributions: 1,
    holidays: 1,
    payrolls: 3,
    runs: 1,
  });
  expect((await discard(made.body.data.batch._id)).status).toBe(200);
  expect(await read()).toEqual(before);
  expect((await wizard.pay(OCTOBER, entries)).status).toBe(200);
});

test.each([
  ["the run that replaced it", [1, 0], { lumpSumPaidBy: 0, giftWaits: false, leaver: "inactive" }],
  ["the rejected run itself", [0, 1], { lumpSumPaidBy: 1, giftWaits: false, leaver: "inactive" }],
])("discarding %s frees no item that both runs share", async (_what, order, between) => {
  const { entries, pensioner, read } = await everyEffect();
  const before = await read();
  const make = async () => String((await wizard.pay(OCTOBER, entries)).body.data.batch._id);
  const rejected = await make();
  await PayrollBatches.updateOne({ _id: rejected }, { submissionStatus: "rejected" });
  const runs = [rejected, await make()];
  const payrolls = await Payrolls.find({ employee: pensioner._id }).sort({ createdAt: 1 });

  expect((await discard(runs[order[0] ?? 0])).status).toBe(200);
  const lumpSumPaidBy = payrolls[between.lumpSumPaidBy]?._id;
  expect(await read()).toMatchObject({ ...between, lumpSumPaidBy, runs: 1 });
  expect((await discard(runs[order[1] ?? 0])).status).toBe(200);
  expect(await read()).toEqual(before);
});

test("a single lump sum in a legacy record is paid once", async () => {
  const pat = await hire({ pensionPayee: true });
  const trivialCommutationPayments = { status: true, type: "A", amount: 900, taxFreeAmount: 225 };
  await Employees.collection.updateOne({ _id: pat._id }, { $set: { trivialCommutationPayments } });
  await listSinglePayments();
  await listSinglePayments();
  const gross: number[] = [];
  for (const payDay of ["2026-09-30", OCTOBER] as const) {
    const { body } = await wizard.pay(payDay, { [pat.id]: {} });
    gross.push(body.data.payrolls[0].grossSalary);
  }
  expect(gross).toEqual([3_900, 3_000]);
});

test("pay at a linked company counts for the NICs, and its payroll is named by a key", async () => {
  const { company, user, token } = office;
  const niAssociation = { groupId: new Types.ObjectId(), setAt: new Date(), setBy: user._id };
  const linked = await makeCompany({ agentId: user._id, niAssociation, ...EMPLOYER_REFERENCES });
  await Companies.updateOne({ _id: company._id }, { niAssociation });
  const [worker, payee] = await Promise.all([hire(), hire({ niLiable: false })]);
  const there = await Promise.all(
    [worker, payee].map(({ nicNumber, niLiable }) =>
      reportableEmployee(linked, { nicNumber, niLiable, hoursBand: "D" }),
    ),
  );
  const payThere = payRunWizard(api, { company: linked, token });
  const first = await payThere.pay(OCTOBER, Object.fromEntries(there.map(({ id }) => [id, {}])));
  expect(first.body.data.batch.submissionStatus).toBe("ready");
  expect((await wizard.pay(OCTOBER, { [worker.id]: {} })).body.code).toBe("AGG_OTHER_OPEN_RUN");
  const { _id } = first.body.data.batch;
  await PayrollBatches.updateOne({ _id }, { submissionStatus: "accepted" });

  const { body } = await wizard.pay(OCTOBER, { [worker.id]: { salary: 500 }, [payee.id]: {} });
  expect(body.data).toMatchObject({
    batch: { submissionStatus: "ready" },
    payrolls: [
      {
        // Below the threshold on its own.
        deductions: { nino: 40 },
        payment: { niAggregation: { payrollIds: [basisKey(first.body.data.payrolls[0]._id)] } },
      },
      { deductions: { nino: 0 }, payment: { niAggregation: { skipped: true } } },
    ],
  });
});

test("imported hours are stored per day, and the imports of a payment are marked as used", async () => {
  const joan = await hire({ salaryType: "hourly", hourlyPrice: 15 });
  const companyId = office.company._id;
  const period = { start: "2026-10-01", end: "2026-10-31", payDate: OCTOBER };
  const hours = await TimesheetImports.create({
    companyId,
    uploadedBy: office.user._id,
    status: "previewed",
    period,
  });
  const bonuses = await TimesheetImports.create({
    companyId,
    uploadedBy: office.user._id,
    // By the file of hours, which came later.
    status: "replaced",
    source: "file",
  });
  const normalDays = ["2026-10-01", "2026-10-02"].map((date) => ({ date, centi: 750 }));
  const holidayDays = ["2026-10-08", "2026-10-09"];
  const totals = { importId: hours._id, companyId, employeeId: joan._id, normalDays, holidayDays };
  await TimesheetImportEmployees.create(totals);
  const line = { rate: 15, multiplier: 1 };
  const entry: WizardEntry = {
    salaryDetails: { salaryType: "hourly", workingHours: 15, hourlyPrice: 15 },
    additionalFields: { holidayPay: 225, bonus: 50 },
    hourLines: [
      { kind: "normal", hours: 15, amount: 225, ...line },
      { kind: "holiday", hours: 15, amount: 225, ...line },
      { kind: "bonus", amount: 50, importId: bonuses.id },
    ],
    timesheetImportId: hours.id,
  };
  const { body } = await wizard.pay(OCTOBER, { [joan.id]: entry });
  expect(body.data.payrolls[0].payment).toMatchObject({
    hoursByDate: normalDays,
    hoursPeriod: { start: "2026-10-01", end: "2026-10-31" },
    holiday: { from: "2026-10-08", to: "2026-10-09", hours: 15, method: "import" },
  });
  const appliedBatchId = new Types.ObjectId(String(body.data.batch._id));
  const applied = { status: "applied", appliedBatchId };
  expect(await TimesheetImports.find({ companyId }).lean()).toMatchObject([applied, applied]);
  // Another wizard has read the same hours or bonuses before, for the next payday.
  for (const read of [entry, { ...entry, timesheetImportId: undefined }]) {
    const again = await wizard.pay("2026-11-27", { [joan.id]: read });
    expect(again).toMatchObject({ status: 409, body: { code: "HOURS_ALREADY_PAID" } });
  }
});

test("two weeks in two files are one time worked", async () => {
  const joan = await hire({ salaryType: "hourly", hourlyPrice: 15 });
  const companyId = office.company._id;
  const weeks = [
    { start: "2026-10-05", end: "2026-10-11" },
    { start: "2026-10-12", end: "2026-10-18" },
  ];
  const [first, second] = await Promise.all(
    weeks.map(async (period) => {
      const made = { companyId, uploadedBy: office.user._id, period };
      const { id } = await TimesheetImports.create({ ...made, status: "previewed" });
      const normalDays = [{ date: period.start, centi: 750 }];
      const totals = { importId: id, companyId, employeeId: joan._id, normalDays };
      await TimesheetImportEmployees.create(totals);
      return id;
    }),
  );
  const line = { kind: "normal", hours: 7.5, amount: 112.5, rate: 15, multiplier: 1 };
  const { body } = await wizard.pay(OCTOBER, {
    [joan.id]: {
      salaryDetails: { salaryType: "hourly", workingHours: 15, hourlyPrice: 15 },
      hourLines: [line, { ...line, importId: second }],
      timesheetImportId: first,
    },
  });
  expect(body.data.payrolls[0].payment).toMatchObject({
    hoursByDate: weeks.map(({ start }) => ({ date: start, centi: 750 })),
    hoursPeriod: { start: "2026-10-05", end: "2026-10-18" },
  });
});

test("closed-year arrears create a correction run", async () => {
  const joan = await hire();
  const march = await wizard.pay("2026-03-27", { [joan.id]: {} });
  const closed = { submissionStatus: "accepted" };
  await PayrollBatches.updateOne({ _id: march.body.data.batch._id }, closed);
  await Payrolls.updateOne({ employee: joan._id }, { "payment.payIdSent": joan.payrollId });

  const made = await wizard.pay(OCTOBER, { [joan.id]: { closedYearArrears: { amount: 2_000 } } });
  expect(made).toMatchObject({
    status: 200,
    body: { data: { batch: { submissionStatus: "ready" } } },
  });
  const { batch, payrolls } = made.body.data;
  const correction = await PayrollBatches.findOne({
    taxYear: "25-26",
    _id: { $ne: march.body.data.batch._id },
  });
  expect(correction).toMatchObject({
    batchId: payrolls[0].payment.closedYearArrears.correctionBatchId,
    submissionStatus: "ready",
    closedYearCorrection: { sourceBatchId: batch.batchId, sourcePayrollIds: [payrolls[0]._id] },
  });
  expect(await Payrolls.findById(payrolls[0]._id)).toMatchObject({
    payment: { closedYearArrears: { amount: 2_000, correctionBatchId: correction?.batchId } },
  });
  expect((await discard(batch._id)).status).toBe(200);
  expect(await PayrollBatches.countDocuments({ company: office.company._id })).toBe(1);
  expect(await Payrolls.countDocuments({ employee: joan._id })).toBe(1);
});

test("a starter's first payroll decides how the P45 is used", async () => {
  const previousEmployment = {
    leavingDate: new Date("2026-03-20"),
    taxCode: "BR",
    payToDate: 9_000,
    taxToDate: 1_800,
    usePreviousPay: true,
    taxYearStart: 2025,
  };
  const joan = await hire({
    dateStarted: new Date("2026-10-05"),
    starterType: { source: "p45", letter: "B" },
    previousEmployment,
    taxCode: "BR",
  });
  const { body } = await wizard.pay(OCTOBER, { [joan.id]: {} });
  expect(body.data.batch).toMatchObject({
    submissionStatus: "ready",
    fpsJSON: { employeeData: [{ starter: { startDate: "2026-10-05", startDec: "C" } }] },
  });
  expect(await Employees.findById(joan._id)).toMatchObject({
    starterType: { letter: "C" },
    previousEmployment: { usePreviousPay: false, taxYearStart: 2026, payToDate: 9_000 },
  });
});

const WRITE = /^(?:insert|update|bulkWrite|delete|findOneAnd)/u;
const isOfRun = (collection: string) => collection === "payrollbatches";

/**
 * Fails the run's write with this number. With `isKilled`, all later database commands fail too, as if the
 * process had been killed. The returned function tells whether that write was reached.
 */
function breakOffAt(number: number, isKilled: boolean): () => boolean {
  let count = 0;
  mongoose.set("debug", (collection: string, method: string) => {
    const isWrite = WRITE.test(method);
    if (isWrite && (count > 0 || isOfRun(collection))) count += 1;
    if (isKilled ? count >= number : isWrite && count === number) {
      if (!isKilled) count += 1;
      throw new Error("the write is lost");
    }
  });
  return () => {
    mongoose.set("debug", false);
    return count >= number;
  };
}

/** Expires the locks, as if their holder had died more than five minutes ago. */
const letLocksLapse = () =>
  Employees.updateMany(
    { companyId: office.company._id, "runLock.token": { $ne: null } },
    { "runLock.at": new Date(Date.now() - 301_000) },
  );

/** The outcome of a run whose write with this number fails; null if the run has fewer writes. */
async function brokenOffAt(number: number, isKilled: boolean) {
  await openOffice();
  const { token } = office;
  const { entries, read } = await everyEffect();
  const before = await read();
  const rows = await wizard.entries(OCTOBER, entries);
  const hasBrokenOff = breakOffAt(number, isKilled);
  const { status } = await wizard.send(OCTOBER, rows);
  if (!hasBrokenOff()) return null;

  const run = await PayrollBatches.findOne({ company: office.company._id }).lean();
  const { payrolls, contributions, holidays } = await read();
  if (run?.submissionStatus === "ready") return { status, payrolls, contributions, holidays };
  const attempts: number[] = [];
  if (run) {
    for (const action of ["revalidate", "submit"]) {
      const answer = await api.call("POST", `${runPath(run._id)}/${action}`, { token });
      attempts.push(answer.status);
    }
    attempts.push((await discard(run._id)).status);
    await letLocksLapse();
    attempts.push((await makeAgain(run._id)).status);
    if (attempts.at(-1) !== 200) attempts.push((await discard(run._id)).status);
  }
  const isAsBefore = isDeepStrictEqual(await read(), before);
  return { status, attempts, kept: await keptOf(run?._id), isAsBefore };
}

const WHOLE = { status: 200, payrolls: 3, contributions: 1, holidays: 1 };
const GONE = { status: 500, attempts: [], kept: 0, isAsBefore: true };
/** An unfinished run can't be validated or sent, and can be made again once its creator's locks expire. */
const UNFINISHED = { status: 500, attempts: [409, 400, 409, 200], kept: 3, isAsBefore: true };
/** Without its payments, it can only be discarded. */
const EMPTY = { status: 500, attempts: [409, 400, 409, 409, 200], kept: 0, isAsBefore: true };

test.each([
  ["fails, the run is gone or whole", false, [GONE, WHOLE]],
  [
    "is the last before the process ends, the run can't be sent short",
    true,
    [GONE, EMPTY, UNFINISHED, WHOLE],
  ],
])("whichever write %s", async (_what, isKilled, expected) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const outcomes = new Set<string>();
  for (let number = 1; ; number += 1) {
    const outcome = await brokenOffAt(number, isKilled);
    if (outcome === null) break;
    outcomes.add(JSON.stringify(outcome));
  }
  expect([...outcomes].map((outcome) => JSON.parse(outcome) as unknown)).toEqual(expected);
});

test.each([
  ["discard", discard, 0],
  ["“Make again”", makeAgain, 3],
])("a %s interrupted after any write can be retried", async (_what, remove, kept) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  for (let number = 1; ; number += 1) {
    await openOffice();
    const { entries, read } = await everyEffect();
    const before = await read();
    const { _id } = (await wizard.pay(OCTOBER, entries)).body.data.batch;
    const hasBrokenOff = breakOffAt(number, true);
    const { status } = await remove(_id);
    if (!hasBrokenOff()) break;
    const isGone = (await PayrollBatches.exists({ _id })) === null;
    expect([number, status]).toEqual([number, isGone ? 200 : 500]);
    await letLocksLapse();
    await remove(_id);
    expect(await read()).toEqual(before);
    expect(await keptOf(_id)).toBe(kept);
  }
});

test("a run that is made again before its slow creator is done gets no more side effects", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { entries, read } = await everyEffect();
  const [slow = ""] = Object.keys(entries);
  const march = await wizard.pay("2026-03-27", { [slow]: {} });
  await PayrollBatches.updateOne(
    { _id: march.body.data.batch._id },
    { submissionStatus: "accepted" },
  );
  const before = await read();
  entries[slow] = { closedYearArrears: { amount: 2_000 } };

  // The FPS of the closed year waits for its check while the locks lapse.
  beforeNext(PayrollBatches, "findOneAndUpdate", async () => {
    await letLocksLapse();
    const run = await PayrollBatches.findOne({ unfinished: { $ne: null } }).orFail();
    expect((await makeAgain(run._id)).status).toBe(200);
    expect(await keptOf(run._id)).toBe(3);
  });
  expect((await wizard.pay(OCTOBER, entries)).status).toBe(500);
  expect(await read()).toEqual(before);
});

test("a killed process leaves a run that can be discarded and recreated", async () => {
  // A slow xmllint, so that the process is killed during FPS validation.
  const tools = mkdtempSync(join(tmpdir(), "slow-tools-"));
  writeFileSync(join(tools, "xmllint"), "#!/bin/sh\nexec sleep 15\n", { mode: 0o755 });
  const PATH = `${tools}:${process.env["PATH"]}`;
  const doomed = await startApiProcess(api.database.uri, { PATH });
  const { entries, read } = await everyEffect();
  const before = await read();
  const lost = payRunWizard(doomed, office).pay(OCTOBER, entries);
  await eventually(async () => expect(await read()).toMatchObject({ contributions: 1 }));
  await Promise.all([expect(lost).rejects.toThrow("fetch failed"), doomed.kill()]);
  rmSync(tools, { recursive: true });

  const run = await PayrollBatches.findOne({ company: office.company._id }).orFail();
  expect(run).toMatchObject({
    submissionStatus: "draft",
    unfinished: { token: expect.any(String) },
  });
  await letLocksLapse();
  expect((await discard(run.id)).status).toBe(200);
  expect(await read()).toEqual(before);
  const again = await wizard.pay(OCTOBER, entries);
  expect(again.body.data.batch).toMatchObject({ submissionStatus: "ready", totalEmployees: 3 });
});
