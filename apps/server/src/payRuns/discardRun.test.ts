import { setTimeout } from "node:timers/promises";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { acquire, release } from "../workforce/employees/employeeRunLock.ts";
import { rebuildBatchFps } from "../hmrc/fps/rebuild/rebuildBatchFps.ts";
import { EmployeeBenefits } from "../records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../records/workforce/employees.ts";
import { Logs } from "../records/core/logs.ts";
import { PayrollBatches } from "../records/payRuns/payrollBatches.ts";
import { TimesheetImports } from "../records/workforce/timesheetImports.ts";
import { Payrolls } from "../records/payRuns/payrolls.ts";
import { startTestApi, type TestApi } from "../../test/api.ts";
import { causeFault, endFaults } from "../../test/failPoint.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../test/people.ts";
import { beforeNext } from "../../test/races.ts";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  joan = await makeEmployee(office.company);
});

async function pay(
  payDate: string,
  run: Partial<TestPayRun> = {},
  payment: Partial<PayrollPayment> = {},
) {
  const payrolls = [{ employee: joan, payment }];
  const made = await makePayRun(office.company, {
    payDate,
    submissionStatus: "draft",
    payrolls,
    ...run,
  });
  const path = `/payroll/company/${office.company.id}/batch/${made.run.id}`;
  return {
    run: made.run,
    payrollId: made.payrolls[0]?.id as string,
    discard: () => api.call("DELETE", path, { token: office.token }),
    stored: () => PayrollBatches.findById(made.run._id).lean(),
  };
}

const refused = (status: number, code: string) => ({ status, body: { success: false, code } });

test("discarding a run removes everything created with it", async () => {
  const { insertedId: benefitId } = await EmployeeBenefits.collection.insertOne({
    employee: joan._id,
    company: office.company._id,
    includeInPayroll: false,
  });
  const undo = {
    employee: { status: "active", deletedAt: null },
    oneTimeBenefitIds: [benefitId],
    at: new Date(),
  };
  await Employees.updateOne({ _id: joan._id }, { status: "inactive", deletedAt: new Date() });
  const { run, discard, stored } = await pay("2026-10-30", {
    submissionStatus: "ready",
    payrolls: [{ employee: joan, undo }],
  });
  const correctionFor = (sourceBatchId: string) => {
    const closedYearCorrection = { sourceBatchId, taxYear: "25-26" };
    const ytdCorrection = { reason: "closedYearArrears" };
    return pay("2026-03-27", { closedYearCorrection }, { ytdCorrection });
  };
  const correction = await correctionFor(run.batchId);
  const another = await correctionFor("PR-20261030-ANOTHER");
  expect(await correction.discard()).toMatchObject(refused(409, "BATCH_CORRECTION_NOT_DELETABLE"));

  const hours = await TimesheetImports.create({
    companyId: office.company._id,
    uploadedBy: office.user._id,
    source: "mobile",
    status: "applied",
    appliedBatchId: run._id,
    period: { freq: "M1", start: "2026-10-06", end: "2026-11-05" },
  });

  expect(await discard()).toMatchObject({
    status: 200,
    body: { data: { deletedPayrolls: 1, revert: { employeesRestored: 1, benefitsRestored: 1 } } },
  });
  expect(await TimesheetImports.findById(hours._id)).toMatchObject({ status: "awaiting_review" });
  expect([await stored(), await correction.stored()]).toEqual([null, null]);
  const left = await Payrolls.find({ company: office.company._id }).lean();
  expect(left).toMatchObject([{ batchId: another.run._id }]);
  const employee = await Employees.findById(joan._id).lean();
  expect(employee).toMatchObject({ status: "active" });
  expect(employee).not.toHaveProperty("runLock");
  expect(await discard()).toMatchObject({ status: 404 });
  expect(await Logs.countDocuments({ action: "payroll.batch.discarded" })).toBe(1);
});

test("phone hours that a replacement has paid don't wait again", async () => {
  const { run, discard } = await pay("2026-10-30", { submissionStatus: "rejected" });
  await pay("2026-10-30", { submissionStatus: "accepted" });
  const hours = await TimesheetImports.create({
    companyId: office.company._id,
    uploadedBy: office.user._id,
    source: "mobile",
    status: "applied",
    appliedBatchId: run._id,
  });
  expect((await discard()).status).toBe(200);
  expect(await TimesheetImports.findById(hours._id)).toMatchObject({ status: "applied" });
});

test("its employees can be paid as soon as the response arrives", async () => {
  const { discard } = await pay("2026-10-30");
  const { collection } = Employees;
  const updateMany = collection.updateMany.bind(collection);
  const slow = vi.spyOn(collection, "updateMany").mockImplementation(async (...args) => {
    await setTimeout(30);
    return updateMany(...args);
  });
  expect((await discard()).status).toBe(200);
  slow.mockRestore();
  expect(await acquire([joan._id])).toMatchObject({ ok: true });
});

describe("a run is not discarded", () => {
  test.each(["submitting", "pending", "accepted"] as const)("when it is %s", async (status) => {
    const { discard, stored } = await pay("2026-10-30", { submissionStatus: status });
    expect(await discard()).toMatchObject(refused(409, "BATCH_SUBMITTED_NOT_DELETABLE"));
    expect((await stored())?.submissionStatus).toBe(status);
  });

  test("while it is still being created", async () => {
    const { run, discard, stored } = await pay("2026-10-30");
    const tom = await makeEmployee(office.company);
    // The run's creation has not stored this employee's payroll yet.
    const unfinished = { token: "t", employeeIds: [joan._id, tom._id] };
    await PayrollBatches.updateOne({ _id: run._id }, { unfinished });
    const lock = await acquire([tom._id]);
    expect(await discard()).toMatchObject(refused(409, "RUN_IN_PROGRESS"));
    expect(await stored()).toMatchObject({ unfinished: { token: "t" } });
    if (lock.ok) await release(lock.ids, lock.token);
    expect((await discard()).status).toBe(200);
  });

  test("when HMRC knows a later payment with this one in its year to date", async () => {
    const october = await pay(
      "2026-10-30",
      { submissionStatus: "ready" },
      { priorPayrollId: null },
    );
    const continued = { priorPayrollId: october.payrollId };
    const november = await pay("2026-11-27", { submissionStatus: "pending" }, continued);
    expect(await october.discard()).toMatchObject(refused(409, "BATCH_CONTINUED_AT_HMRC"));
    expect(await october.stored()).toMatchObject({ submissionStatus: "ready" });
    await PayrollBatches.updateOne({ _id: november.run._id }, { submissionStatus: "rejected" });
    expect((await october.discard()).status).toBe(200);
  });
});

test("an interrupted discard leaves a run that can only be discarded again", async () => {
  const { run, discard, stored } = await pay("2026-10-30", { submissionStatus: "ready" });
  await causeFault(["delete"], { closeConnection: true });
  expect((await discard()).status).toBe(500);
  await endFaults();
  expect(await stored()).toMatchObject({ submissionStatus: "draft", unfinished: {} });
  const path = `/payroll/company/${office.company.id}/batch/${run.id}`;
  const check = await api.call("POST", `${path}/revalidate`, { token: office.token });
  expect(check).toMatchObject(refused(409, "BATCH_UNFINISHED"));
  expect((await discard()).status).toBe(200);
  expect(await stored()).toBeNull();
});

describe("while the worker sends runs", () => {
  /** October's run, November's run that continues from it, and a way to claim either as the worker does. */
  async function two() {
    const first = { submissionStatus: "ready" as const };
    const october = await pay("2026-10-30", first, { priorPayrollId: null });
    const november = await pay("2026-11-27", first, { priorPayrollId: october.payrollId });
    const claim = async ({ run }: typeof october) => {
      const claimed = await PayrollBatches.findOneAndUpdate(
        { _id: run._id, submissionStatus: "ready" },
        { submissionStatus: "submitting" },
        { returnDocument: "after" },
      ).lean();
      return claimed && (await rebuildBatchFps(claimed)).fpsValidation.detail;
    };
    return { october, november, claim };
  }

  test("a run that the worker claims first isn't discarded", async () => {
    const { october, claim } = await two();
    beforeNext(PayrollBatches, "updateOne", () => claim(october));
    expect(await october.discard()).toMatchObject(refused(409, "BATCH_SUBMITTED_NOT_DELETABLE"));
    expect((await october.stored())?.submissionStatus).toBe("submitting");
  });

  test("a run isn't discarded if a later run being sent includes its year to date", async () => {
    const { october, november, claim } = await two();
    beforeNext(PayrollBatches, "updateOne", async () =>
      expect(await claim(november)).not.toBe("YEAR_TO_DATE_MOVED"),
    );
    expect(await october.discard()).toMatchObject(refused(409, "BATCH_CONTINUED_AT_HMRC"));
    const stored = await october.stored();
    expect(stored).toMatchObject({ submissionStatus: "ready" });
    expect(stored).not.toHaveProperty("unfinished");
  });

  test("a later run that the worker claims after the discard isn't sent", async () => {
    const { october, november, claim } = await two();
    beforeNext(Payrolls, "deleteMany", async () => {
      expect(await claim(october)).toBeNull();
      expect(await claim(november)).toBe("YEAR_TO_DATE_MOVED");
    });
    expect((await october.discard()).status).toBe(200);
    expect(await october.stored()).toBeNull();
  });
});
