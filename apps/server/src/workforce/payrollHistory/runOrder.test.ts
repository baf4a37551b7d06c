import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { findOverlappingRuns, type NewPayment } from "./samePeriodGuard.ts";
import { brokenChains, owedToHmrc } from "./yearToDateChain.ts";

let database: TestDatabase;
let company: CompanyRecord;
let joan: EmployeeRecord;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(async () => {
  company = await makeCompany({ agentId: (await makeUser())._id });
  joan = await makeEmployee(company);
});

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
  const isTaken = async (payments = october(), excludeBatchIds: string[] = []) =>
    (await findOverlappingRuns(company._id, payments, { excludeBatchIds })).has(joan.id);

  test("is found whatever the frequencies, and named by its run", async () => {
    const { run } = await pay("2026-10-09", { payFreq: "W1" }, { submissionStatus: "draft" });
    const found = await findOverlappingRuns(company._id, october());
    expect(found.get(joan.id)).toMatchObject({
      batchObjectId: run._id,
      batchId: run.batchId,
      submissionStatus: "draft",
      totalEmployees: 1,
      period: "2026-10-05..2026-10-11",
    });
    expect(await isTaken(october(), [run.batchId])).toBe(false);
    expect(await isTaken(october({ paymentDate: "2026-11-30" }))).toBe(false);
    expect(await isTaken(october({ supplementary: true }))).toBe(false);
    expect(await isTaken(october({ freq: "IR" }))).toBe(false);
    await PayrollBatches.updateOne({ _id: run._id }, { $unset: { submissionStatus: 1 } });
    expect(await isTaken()).toBe(true);
  });

  test.each<[string, Partial<PayrollPayment>, Partial<TestPayRun>, boolean]>([
    ["a rejected run", {}, { submissionStatus: "rejected" }, false],
    ["an extra payment", { supplementary: true }, {}, false],
    ["a leaver's report", { leaverOnly: true }, {}, false],
    ["a payment without a stored period", { period: undefined }, {}, true],
  ])("by %s", async (_case, payment, run, taken) => {
    await pay("2026-10-28", payment, run);
    expect(await isTaken()).toBe(taken);
  });

  test("by a rejected run that must be resent, because HMRC has an extra payment that continues it", async () => {
    const rejected = await pay(
      "2026-10-28",
      { priorPayrollId: null },
      { submissionStatus: "rejected" },
    );
    const extra = { supplementary: true, priorPayrollId: String(rejected.payrolls[0]?._id) };
    const { run } = await pay("2026-10-28", extra, { submissionStatus: "accepted" });
    expect(await isTaken()).toBe(true);
    expect(await isTaken(october(), [rejected.run.batchId])).toBe(false);
    await PayrollBatches.updateOne({ _id: run._id }, { submissionStatus: "ready" });
    expect(await isTaken()).toBe(false);
  });

  test("by a later payment that covers it too", async () => {
    const coveredRange = { start: "2026-10-06", end: "2026-12-05" };
    await pay("2026-11-27", { periodsCovered: 2, coveredRange });
    expect(await isTaken()).toBe(true);
  });
});

const idOf = ({ payrolls }: Awaited<ReturnType<typeof pay>>) => String(payrolls[0]?._id);
const draft = { submissionStatus: "draft" } as const;

type Made = Pick<Awaited<ReturnType<typeof pay>>, "run">;
const movedIn = async ({ run }: Made) => (await brokenChains(company._id, run.batchId)).moved.size;
const isOwed = async ({ run }: Made) =>
  (await owedToHmrc(company._id, [run.batchId])).has(run.batchId);

test("a payroll whose year to date holds a discarded one can't be sent, however many lie between", async () => {
  const october = await pay("2026-10-30", { priorPayrollId: null }, draft);
  const november = await pay("2026-11-27", { priorPayrollId: idOf(october) }, draft);
  const december = await pay("2026-12-31", { priorPayrollId: idOf(november) }, draft);
  const moved = () => movedIn(december);
  expect(await moved()).toBe(0);
  await PayrollBatches.deleteOne({ _id: october.run._id });
  expect(await moved()).toBe(1);
  // HMRC has accepted November, so it can't be discarded and the year to date continues from it.
  await PayrollBatches.updateOne({ _id: november.run._id }, { submissionStatus: "accepted" });
  expect(await moved()).toBe(0);
});

test("nor can one that includes a payroll of a run blocked by another employee", async () => {
  const tom = await makeEmployee(company);
  const september = await pay("2026-09-30", { priorPayrollId: null }, draft);
  const october = await makePayRun(company, {
    payDate: "2026-10-30",
    ...draft,
    payrolls: [
      { employee: joan, payment: { priorPayrollId: idOf(september) } },
      { employee: tom, payment: { priorPayrollId: null } },
    ],
  });
  const payment = { priorPayrollId: String(october.payrolls[1]?._id) };
  const november = await makePayRun(company, {
    payDate: "2026-11-27",
    ...draft,
    payrolls: [{ employee: tom, payment }],
  });
  const moved = () => movedIn(november);
  expect(await moved()).toBe(0);
  await PayrollBatches.deleteOne({ _id: september.run._id });
  expect(await moved()).toBe(1);
});

test("a rejected run included in a later year to date at HMRC can't be skipped for anyone", async () => {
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
  const moved = () => movedIn(december);
  expect(await moved()).toBe(0);
  await PayrollBatches.updateOne({ _id: november.run._id }, { submissionStatus: "accepted" });
  expect(await moved()).toBe(1);
});

test("a run included in a sent year to date is owed to HMRC, also through an unsent run", async () => {
  const october = await pay("2026-10-30", { priorPayrollId: null }, draft);
  const november = await pay("2026-11-27", { priorPayrollId: idOf(october) }, draft);
  expect(await isOwed(october)).toBe(false);
  const priorPayrollId = idOf(november);
  const december = await pay("2026-12-31", { priorPayrollId }, { submissionStatus: "pending" });
  expect(await isOwed(october)).toBe(true);
  expect(await isOwed(december)).toBe(false);
});

test.each(["draft", "rejected"] as const)(
  "and what a %s run goes on from that it has to get for somebody else",
  async (submissionStatus) => {
    const tom = await makeEmployee(company);
    const october = await pay("2026-10-30", { priorPayrollId: null }, draft);
    const payment = { priorPayrollId: idOf(october) };
    const november = await makePayRun(company, {
      payDate: "2026-11-27",
      submissionStatus,
      payrolls: [
        { employee: joan, payment },
        { employee: tom, payment: { priorPayrollId: null } },
      ],
    });
    expect(await isOwed(october)).toBe(false);
    const priorPayrollId = String(november.payrolls[1]?._id);
    await makePayRun(company, {
      payDate: "2026-12-31",
      payrolls: [{ employee: tom, payment: { priorPayrollId } }],
    });
    expect(await isOwed(october)).toBe(true);
  },
);

test("a large unsent run is checked once, not once per employee", async () => {
  const people = Array.from({ length: 1_000 }, () => ({ _id: new Types.ObjectId() }));
  const october = await makePayRun(company, {
    payDate: "2026-10-30",
    ...draft,
    payrolls: people.map((employee) => ({ employee, payment: { priorPayrollId: null } })),
  });
  const november = await makePayRun(company, {
    payDate: "2026-11-27",
    ...draft,
    payrolls: people.map((employee, place) => ({
      employee,
      payment: { priorPayrollId: october.payrolls[place]?.id },
    })),
  });
  // Every step through a chain reads an id. Checking October once per employee would take millions.
  const idReads = vi.spyOn(Types.ObjectId.prototype, "toHexString");
  expect(await movedIn(november)).toBe(0);
  expect(idReads.mock.calls.length).toBeGreaterThan(people.length);
  expect(idReads.mock.calls.length).toBeLessThan(200 * people.length);
});
