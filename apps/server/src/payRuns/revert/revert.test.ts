import { afterAll, beforeAll, expect, test } from "vitest";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { _revertRunSideEffects } from "./revertRunSideEffects.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

test("employees are restored from the snapshot, unless they have a later payroll", async () => {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  const now = { status: "inactive", deletedBy: "somebody", jobTitle: "Baker" } as const;
  const [gone, paidSince] = await Promise.all([
    makeEmployee(company, now),
    makeEmployee(company, now),
  ]);
  const before = { status: "active", deletedBy: null, statutoryMaternityPay: { status: true } };
  const payrolls = [gone, paidSince].map((employee) => ({ employee, undo: { employee: before } }));
  const october = await makePayRun(company, { payDate: "2026-10-30", payrolls });
  // A correction pays nothing, so it doesn't count as a later payroll.
  const ytdCorrection = { reason: "closedYearArrears" };
  const correction = [{ employee: gone, payment: { ytdCorrection } }];
  await makePayRun(company, { payDate: "2026-03-27", payrolls: correction });
  await makePayRun(company, { payDate: "2026-11-27", payrolls: [{ employee: paidSince }] });

  const revert = () => _revertRunSideEffects(company._id, { batchId: october.run._id });
  const reverted = {
    revert: { employeesRestored: 1, employeesSkipped: [paidSince.id] },
    employeeIds: expect.arrayContaining([gone.id, paidSince.id]),
  };
  expect(await revert()).toMatchObject(reverted);
  const restored = await Employees.findById(gone._id).lean();
  expect(restored).toMatchObject({ status: "active", jobTitle: "Baker" });
  for (const field of ["deletedBy", "statutoryMaternityPay"]) {
    expect(restored).not.toHaveProperty(field);
  }
  expect(await Employees.findById(paidSince._id)).toMatchObject(now);
  // Retry, as after an interrupted removal.
  expect(await revert()).toMatchObject(reverted);
});

test.each([
  ["a one-off that somebody has ticked again is ticked once more", true, "2026-10-30", true],
  ["not if its other payment can still be sent", false, "2026-10-30", false],
  ["not if a later payment has it, too", true, "2026-09-30", false],
])("%s", async (_name, submitted, removedDay, isTicked) => {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  const employee = await makeEmployee(company);
  const { insertedId } = await EmployeeBenefits.collection.insertOne({
    employee: employee._id,
    company: company._id,
    includeInPayroll: false,
  });
  const payrolls = [{ employee, undo: { oneTimeBenefitIds: [insertedId] }, hmrc: { submitted } }];
  const september = await makePayRun(company, { payDate: "2026-09-30", payrolls });
  const october = await makePayRun(company, { payDate: "2026-10-30", payrolls });
  const removed = [september, october].find(({ run }) => run.payDate === removedDay);
  await _revertRunSideEffects(company._id, { batchId: removed?.run._id });
  expect(await EmployeeBenefits.findById(insertedId).lean()).toMatchObject({
    includeInPayroll: isTicked,
  });
});
