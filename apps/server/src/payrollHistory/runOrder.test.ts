/*
 * Tests two rules about the order of pay runs against a real test database. The first is that an
 * employee's pay period can be taken by only certain kinds of earlier payment. The second is that
 * year-to-date figures form a chain from payroll to payroll, which breaks when a run in it is
 * discarded, or is rejected and has to be sent again. The tests make runs through `pay` or
 * `makePayRun`, then change or delete a run's record and ask again, so the order of those steps is
 * what they test.
 */
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { CompanyRecord } from "../records/companies.ts";
import type { EmployeeRecord } from "../records/employees.ts";
import { PayrollBatches } from "../records/payrollBatches.ts";
import { startTestDatabase, type TestDatabase } from "../testing/database.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../testing/payRuns.ts";
import { makeCompany, makeUser } from "../testing/people.ts";
import { useTestSettings } from "../testing/settings.ts";
import { findOverlappingRuns, type NewPayment } from "./samePeriodGuard.ts";
import { brokenChains, sentContinuations } from "./yearToDateChain.ts";

let database: TestDatabase;
let company: CompanyRecord;
let joan: EmployeeRecord;
beforeAll(async () => {
  useTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
// The checks look within one company, so a new one for each test keeps earlier runs out of the
// results.
beforeEach(async () => {
  company = await makeCompany({ agentId: (await makeUser())._id });
  joan = await makeEmployee(company);
});

/**
 * Makes a run that pays only Joan. `run` is spread last, so it can set the status or replace the
 * payrolls.
 */
async function pay(
  payDate: string,
  payment: Partial<PayrollPayment> = {},
  run: Partial<TestPayRun> = {},
) {
  return makePayRun(company, { payDate, payrolls: [{ employee: joan, payment }], ...run });
}

describe("a pay period that is taken", () => {
  const october = (payment: Partial<NewPayment> = {}) => [
    { employeeId: joan.id, paymentDate: "2026-10-30", ...payment },
  ];
  // Asks whether Joan's period is taken by a run that isn't among the excluded ones.
  const isTaken = async (payments = october(), excludeBatchIds: string[] = []) =>
    (await findOverlappingRuns(company._id, payments, { excludeBatchIds })).has(joan.id);

  test("is found whatever the frequencies, and named by its run", async () => {
    // A weekly payment on Friday 9 October takes the week from the 5th to the 11th. That is enough
    // to clash with the payment of 30 October, although the two dates are three weeks apart.
    const { run } = await pay("2026-10-09", { payFreq: "W1" }, { submissionStatus: "draft" });
    const found = await findOverlappingRuns(company._id, october());
    expect(found.get(joan.id)).toMatchObject({
      batchObjectId: run._id,
      batchId: run.batchId,
      submissionStatus: "draft",
      totalEmployees: 1,
      period: "2026-10-05..2026-10-11",
    });
    // A run is excluded by its `batchId` key and not by its record id. Without the exclusion, the
    // same question finds the run.
    expect(await isTaken(october(), [run.batchId])).toBe(false);
    expect(await isTaken(october({ paymentDate: "2026-11-30" }))).toBe(false);
    expect(await isTaken(october({ supplementary: true }))).toBe(false);
    expect(await isTaken(october({ freq: "IR" }))).toBe(false);
    // A run without any status still takes its period, just as a draft does.
    await PayrollBatches.updateOne({ _id: run._id }, { $unset: { submissionStatus: 1 } });
    expect(await isTaken()).toBe(true);
  });

  // Each row changes one thing about a payment of 28 October that would otherwise take the period.
  // The last row shows that a missing stored period doesn't free it.
  test.each<[string, Partial<PayrollPayment>, Partial<TestPayRun>, boolean]>([
    ["a rejected run", {}, { submissionStatus: "rejected" }, false],
    ["an extra payment", { supplementary: true }, {}, false],
    ["a leaver's report", { leaverOnly: true }, {}, false],
    ["a payment without a stored period", { period: undefined }, {}, true],
  ])("by %s", async (_case, payment, run, taken) => {
    await pay("2026-10-28", payment, run);
    expect(await isTaken()).toBe(taken);
  });

  test("by a later payment that covers it too", async () => {
    // Paid on 27 November, but for two tax months, 6 October to 5 December. The payment of 30
    // October falls inside that range.
    const coveredRange = { start: "2026-10-06", end: "2026-12-05" };
    await pay("2026-11-27", { periodsCovered: 2, coveredRange });
    expect(await isTaken()).toBe(true);
  });
});

/**
 * Takes the first payroll, which is the only one in runs made by `pay` with its defaults.
 */
const idOf = ({ payrolls }: Awaited<ReturnType<typeof pay>>) => String(payrolls[0]?._id);
const draft = { submissionStatus: "draft" } as const;

test("a payroll whose year to date holds a discarded one can't be sent, however many lie between", async () => {
  // Null says that the chain begins here. Undefined would mean that no prior payroll was kept, and
  // `brokenChains` passes such payrolls without a look.
  const october = await pay("2026-10-30", { priorPayrollId: null }, draft);
  const november = await pay("2026-11-27", { priorPayrollId: idOf(october) }, draft);
  const december = await pay("2026-12-31", { priorPayrollId: idOf(november) }, draft);
  // Asks afresh each time, so that it sees the runs as they are after each change.
  const moved = async () => (await brokenChains(company._id, december.payrolls)).moved;
  expect(await moved()).toEqual([]);
  // December still follows November, but November is only a draft, so the check goes on to what
  // November rests on. October no longer counts there, its id doesn't match, and December is
  // reported as moved.
  await PayrollBatches.deleteOne({ _id: october.run._id });
  expect(await moved()).toHaveLength(1);
  // What HMRC has of November can't be taken back, and the year goes on from it.
  await PayrollBatches.updateOne({ _id: november.run._id }, { submissionStatus: "accepted" });
  // With November accepted the walk stops there and never reaches the missing October.
  expect(await moved()).toEqual([]);
});

// October pays Joan and Tom and is rejected. Joan's November goes on from it, while Tom's December
// starts without it.
test("after a rejected run that HMRC has in somebody's later year to date, nobody's year goes on without it", async () => {
  const tom = await makeEmployee(company);
  const payBoth = { payDate: "2026-10-30", submissionStatus: "rejected" } as const;
  const payment = { priorPayrollId: null };
  const october = await makePayRun(company, {
    ...payBoth,
    payrolls: [joan, tom].map((employee) => ({ employee, payment })),
  });
  const november = await pay("2026-11-27", { priorPayrollId: idOf(october) }, draft);
  const december = await makePayRun(company, {
    payDate: "2026-12-31",
    ...draft,
    payrolls: [{ employee: tom, payment }],
  });
  const moved = async () => (await brokenChains(company._id, december.payrolls)).moved;
  // While November is a draft, nothing forces October to be sent again, so Tom's year may leave it
  // out.
  expect(await moved()).toEqual([]);
  // Now HMRC has Joan's October amounts through November, so the whole October run is owed, Tom's
  // part included. His December lacks it and counts as moved.
  await PayrollBatches.updateOne({ _id: november.run._id }, { submissionStatus: "accepted" });
  expect(await moved()).toHaveLength(1);
});

test("what a payroll at HMRC has in its year to date can be told, also through one that isn't sent", async () => {
  const october = await pay("2026-10-30", { priorPayrollId: null }, draft);
  const november = await pay("2026-11-27", { priorPayrollId: idOf(october) }, draft);
  const sentOnes = async (of: typeof october) =>
    (await sentContinuations(company._id, of.payrolls)).map(({ batch }) => batch.batchId);
  // November goes on from October but is a draft, so HMRC has nothing that holds October.
  expect(await sentOnes(october)).toEqual([]);
  const priorPayrollId = idOf(november);
  const december = await pay("2026-12-31", { priorPayrollId }, { submissionStatus: "pending" });
  // December is pending and reaches October through the unsent November, so it is found across
  // that gap.
  expect(await sentOnes(october)).toEqual([december.run.batchId]);
  // A payroll isn't its own continuation, and nothing was made after December.
  expect(await sentOnes(december)).toEqual([]);
});
