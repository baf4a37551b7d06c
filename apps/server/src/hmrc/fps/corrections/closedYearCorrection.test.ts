import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import { Queue } from "bullmq";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { closeQueues } from "../../../platform/redis/queues.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { startTestRedis, type TestRedis } from "../../../../test/redis.ts";
import {
  payReportably,
  reportableEmployee,
  reportingCompany,
} from "../../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { rebuildBatchFps } from "../rebuild/rebuildBatchFps.ts";
import {
  createClosedYearCorrection,
  submitLinkedCorrections,
  submitOverdueCorrections,
} from "./closedYearCorrection.ts";
import { buildCorrectionFps } from "./nilRun.ts";

let database: TestDatabase;
let redis: TestRedis;
let jobs: Queue;
let company: CompanyRecord;
let joan: EmployeeRecord;
beforeAll(async () => {
  redis = await startTestRedis();
  loadTestSettings({ REDIS_URL: redis.url });
  database = await startTestDatabase();
  jobs = new Queue("fps-submit", { connection: { url: redis.url } });
});
afterAll(async () => {
  await jobs.close();
  await closeQueues();
  await database.stop();
  await redis.stop();
});
beforeEach(async () => {
  await jobs.drain();
  ({ company } = await reportingCompany());
  joan = await reportableEmployee(company, { payrollId: "CY2" });
});

/** £2,000 that belong to 2025-26, paid in October 2026. */
async function payArrears() {
  const payment = { payIdSent: "CY1" };
  const accepted = { submissionStatus: "accepted" } as const;
  const march = await payReportably(company, "2026-03-31", [{ employee: joan, payment }], accepted);
  const october = await payReportably(company, "2026-10-30", [{ employee: joan }]);
  const arrears: ClosedYearArrears = {
    amount: 2000,
    tax: 558.2,
    taxYearStart: 2025,
    label: "25-26",
    basisPayrollId: String(march.payrolls[0]?._id),
    basisPaymentDate: "2026-03-31",
    code: "1257L",
    basisNonCumulative: false,
    newPayToDate: 27_000,
    newTaxToDate: 3058.2,
  };
  const make = () =>
    createClosedYearCorrection({
      companyId: company._id,
      sourcePayroll: { _id: String(october.payrolls[0]?._id) },
      sourceBatchKey: october.run.batchId,
      arrears,
      userId: company.agentId,
    });
  return { source: october.run, basisId: arrears.basisPayrollId, make };
}

describe("the correction of a closed year", () => {
  test("is a run of that year, valid against its schema, with that year's payroll ID", async () => {
    const { source, make } = await payArrears();
    const { batch, payroll } = await make();
    const run = await buildCorrectionFps(batch);
    expect(run).toMatchObject({
      batchId: expect.stringMatching(/^arrears_25-26_\d{13}_[\da-z]{6}$/u),
      payDate: "2026-03-31",
      taxYearStart: 2025,
      totalEmployees: 1,
      totalGrossAmount: 0,
      notes: "Closed-year arrears 25-26: £2000.00 pay, £558.20 tax (year-to-date FPS)",
      closedYearCorrection: { sourceBatchId: source.batchId, taxYear: "25-26" },
      submissionStatus: "ready",
      fpsValidation: { taxYear: "25-26", valid: true, warnings: [] },
    });
    const [entry] = run.fpsJSON?.employeeData ?? [];
    expect(entry).toMatchObject({
      payId: "CY1",
      payment: { lateReason: "H", taxablePay: "0.00" },
      figuresToDate: { taxablePay: "27000.00", totalTax: "3058.20" },
    });
    expect(entry).not.toHaveProperty("payIdChgd");
    expect(await Payrolls.findById(payroll._id)).toMatchObject({ batchId: run._id, netSalary: 0 });
    // Later changes to the employee record don't affect a closed year.
    await Employees.updateOne({ _id: joan._id }, { taxCode: "K475", studentLoan: "yes" });
    expect((await rebuildBatchFps(run)).fpsValidation.valid).toBe(true);
  });

  test("without the year's last payroll nothing is made, and no run is left without a payroll", async () => {
    const { basisId, make } = await payArrears();
    const arrearsRuns = () =>
      PayrollBatches.countDocuments({ batchId: /^arrears/u, company: company._id });
    await Payrolls.updateOne({ _id: basisId }, { $unset: { year: 1 } });
    await expect(make()).rejects.toThrow("year");
    expect(await arrearsRuns()).toBe(0);
    await Payrolls.deleteOne({ _id: basisId });
    await expect(make()).rejects.toMatchObject({ code: "ARREARS_BASIS_MISSING" });
    expect(await arrearsRuns()).toBe(0);
  });
});

describe("sending a correction", () => {
  test("follows the acceptance of the run that paid the arrears, once", async () => {
    const { source, make } = await payArrears();
    const { batch } = await make();
    const context = { actorId: "somebody" };
    expect(await submitLinkedCorrections(source, company._id, context)).toBe(0);
    await buildCorrectionFps(batch);
    expect(await submitLinkedCorrections(source, company._id, context)).toBe(1);
    expect(await submitLinkedCorrections(source, company._id, context)).toBe(1);
    expect(await jobs.getWaiting()).toMatchObject([
      {
        name: "submit",
        id: `submit-${batch.id}`,
        data: { batchId: batch.id, companyId: company.id, auditContext: context },
      },
    ]);
  });

  test("is retried after a queue outage", async () => {
    const { source, make } = await payArrears();
    const { batch } = await make();
    await buildCorrectionFps(batch);
    expect(await submitOverdueCorrections()).toBe(0);
    await PayrollBatches.updateOne({ _id: source._id }, { submissionStatus: "accepted" });
    const tried = (minutesAgo: number) => {
      const submittedAt = new Date(Date.now() - minutesAgo * 60_000);
      return PayrollBatches.updateOne({ _id: batch._id }, { "hmrc.submittedAt": submittedAt });
    };
    await tried(10);
    expect(await submitOverdueCorrections()).toBe(0);
    await tried(70);
    expect(await submitOverdueCorrections()).toBe(1);
    expect(await jobs.getWaiting()).toMatchObject([{ data: { batchId: batch.id } }]);
  });
});
