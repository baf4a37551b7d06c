/*
 * Runs the claim functions against a test database and checks both the answers and the ledger rows
 * left behind. Most tests go through `setPayrollId`, which claims an ID and then stores it on the
 * employee. Where a save has to fail or be overtaken at an exact point, the test gives
 * `changeClaimedId` a write callback of its own. The database is shared by the whole file, so each
 * test makes its own company to keep its ledger rows apart.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Company, CompanyRecord } from "../../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { PayrollIdLedger } from "../../../records/workforce/payrollIdLedger.ts";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { makeCompany } from "../../../../test/people.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { changeClaimedId, claimForNew, claimId, setPayrollId } from "./claims.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

const newCompany = (fields: Partial<Company> = {}) =>
  makeCompany({ agentId: new Types.ObjectId(), companyName: "Gemini", ...fields });

/** An employee with an ID that went through the ledger. */
async function employ(company: CompanyRecord, id: string): Promise<EmployeeRecord> {
  const employee = await makeEmployee(company);
  expect(await setId(employee, id)).toMatchObject({ ok: true });
  return employee;
}

/**
 * The default `expectedOld` fits an employee who has no ID yet. Any other value must be the stored
 * ID exactly, or the compare-and-set in `writeWithId` matches nothing.
 */
const setId = (employee: EmployeeRecord, newId: string, expectedOld = "") =>
  setPayrollId({
    companyId: idText(employee.companyId),
    employeeId: employee._id,
    newId,
    expectedOld,
  });

/** The company's ledger as texts: written form, state. */
async function ledgerOf(company: CompanyRecord): Promise<string[]> {
  // Sorted by key, so the expected lists don't depend on the order in which the IDs were claimed.
  const rows = await PayrollIdLedger.find({ company: company._id }).sort({ key: 1 }).lean();
  return rows.map(({ id, state }) => `${id} ${state}`);
}

// Case, separators and leading zeros must not make an ID different: "emp 1" has to get the same
// key as "EMP001".
test.each([
  ["EMP001", ["emp-001", "EMP01", "emp 1"]],
  ["D-1", ["D01"]],
  ["A01-002", ["A1-2"]],
])("%s can't be given to another employee in any spelling", async (held, others) => {
  const company = await newCompany();
  const holder = await employ(company, held);
  // Removing the holder doesn't free the ID, because only a request with `isMoving` may take one
  // from a removed employee.
  await Employees.updateOne({ _id: holder._id }, { status: "inactive", deletedAt: new Date() });
  const other = await makeEmployee(company);
  for (const id of others) {
    expect(await setId(other, id)).toMatchObject({
      code: "PAYROLL_ID_TAKEN",
      owner: { _id: holder._id, name: `Joan ${holder.lastName}`, status: "inactive" },
    });
  }
  // Another company has IDs of its own.
  expect(await setId(await makeEmployee(await newCompany()), held)).toMatchObject({ ok: true });
});

test("IDs from before the ledger are taken too, the earlier ones included", async () => {
  const company = await newCompany();
  // These IDs are put straight on the record without a claim, so the refusal has to come from
  // `legacyIds` and not from a ledger row.
  await makeEmployee(company, { payrollId: "OLD-1", previousPayrollId: { oldId: "OLD-0" } });
  const other = await makeEmployee(company);
  expect(await setId(other, "old1")).toMatchObject({ code: "PAYROLL_ID_TAKEN" });
  expect(await setId(other, "OLD00")).toMatchObject({ code: "PAYROLL_ID_TAKEN" });
});

test("an employee goes back to an ID of their own, and nobody else can have it meanwhile", async () => {
  const company = await newCompany();
  const ada = await employ(company, "1");
  // "1" and "001" share a key, so the existing row is taken up again with the new spelling and
  // nothing is retired.
  expect(await setId(ada, "001", "1")).toMatchObject({ ok: true, id: "001" });
  expect(await ledgerOf(company)).toEqual(["001 active"]);
  await setId(ada, "B7", "001");
  expect(await ledgerOf(company)).toEqual(["001 retired", "B7 active"]);
  // The retired row still belongs to this employee, so it becomes active again, now written as
  // "1".
  await setId(ada, "1", "B7");
  expect(await ledgerOf(company)).toEqual(["1 active", "B7 retired"]);
  expect(await setId(await makeEmployee(company), "b-7")).toMatchObject({ ok: false });
  // The ID is trimmed before it is compared with the old one, so this returns before any claim is
  // made.
  expect(await setId(ada, " 1 ", "1")).toEqual({ ok: true, id: "1", unchanged: true });
});

test("a change that loses a race leaves no trace", async () => {
  const company = await newCompany();
  const ada = await employ(company, "A1");
  // A2 gets a new row, which is deleted when the write matches nothing.
  expect(await setId(ada, "A2", "A0")).toMatchObject({ code: "PAYROLL_ID_CHANGED_MEANWHILE" });
  // "a-01" has the key of A1, so the claim rewrites the spelling in the existing row, and undoing
  // it has to put "A1" back.
  expect(await setId(ada, "a-01", "A0")).toMatchObject({ code: "PAYROLL_ID_CHANGED_MEANWHILE" });
  expect(await ledgerOf(company)).toEqual(["A1 active"]);
  const change = { companyId: company._id, employeeId: ada._id, newId: "A3", expectedOld: "A1" };
  const failed = changeClaimedId(change, () => Promise.reject(new Error("no connection")));
  await expect(failed).rejects.toThrow("no connection");
  expect(await ledgerOf(company)).toEqual(["A1 active"]);
});

test("of two saves of one employee, the failed one doesn't release the other's ID", async () => {
  const company = await newCompany();
  const ada = await makeEmployee(company);
  const change = { companyId: company._id, employeeId: ada._id, newId: "A1", expectedOld: "" };
  const overtaken = changeClaimedId(change, async () => {
    // The second save runs between the first one's claim and its write, and takes up the same row.
    // When the first fails, `undoClaim` sees that the employee has the ID and leaves the row
    // alone.
    await setId(ada, "A1");
    return false;
  });
  expect(await overtaken).toMatchObject({ code: "PAYROLL_ID_CHANGED_MEANWHILE" });
  expect(await ledgerOf(company)).toEqual(["A1 active"]);
});

test("a save whose confirmation was lost keeps its ID", async () => {
  const company = await newCompany();
  const ada = await makeEmployee(company);
  const change = { companyId: company._id, employeeId: ada._id, newId: "A1", expectedOld: "" };
  const lost = changeClaimedId(change, async (payrollId) => {
    // The ID is stored before the error is thrown, so `undoClaim` finds it on the employee and
    // keeps the row.
    await Employees.updateOne({ _id: ada._id }, { payrollId });
    throw new Error("no answer");
  });
  await expect(lost).rejects.toThrow("no answer");
  expect(await ledgerOf(company)).toEqual(["A1 active"]);
});

test("a claim whose employee was never saved can be taken over after a while", async () => {
  const company = await newCompany();
  // `claimId` writes only to the ledger, so these employee IDs have no record, as after a crash
  // between claim and save.
  const claimFor = (employeeId = new Types.ObjectId()) =>
    claimId({ companyId: company._id, employeeId, id: "A1" });
  await claimFor();
  expect(await claimFor()).toMatchObject({ code: "PAYROLL_ID_TAKEN", owner: null });
  // Six minutes is just over the five of `ABANDONED_MS`.
  const longAgo = new Date(Date.now() - 6 * 60_000);
  // Goes through the driver's collection, because Mongoose would set `updatedAt` to the current
  // time itself.
  await PayrollIdLedger.collection.updateMany({}, { $set: { updatedAt: longAgo } });
  // Each takeover filters on the `claims` count it read and raises it, so requests that read the
  // same row can't both match.
  const claims = await Promise.all([claimFor(), claimFor(), claimFor()]);
  expect(claims.filter(({ ok }) => ok)).toHaveLength(1);
  expect(await ledgerOf(company)).toEqual(["A1 active"]);
});

test("an ID that two employees shared before is refused to everybody", async () => {
  const company = await newCompany();
  const sharers = [await makeEmployee(company), await makeEmployee(company)];
  // Created without a `claim`, so the rows never count as abandoned, and each sharer is refused
  // because of the other's row.
  const shared = { company: company._id, id: "A1", key: "A1", state: "conflict" } as const;
  await PayrollIdLedger.create(sharers.map(({ _id }) => ({ ...shared, employee: _id })));
  for (const employee of [...sharers, await makeEmployee(company)]) {
    expect(await setId(employee, "A1")).toMatchObject({ code: "PAYROLL_ID_TAKEN" });
  }
});

test("of 20 concurrent claims on one ID, one succeeds", async () => {
  const company = await newCompany();
  // Two spellings of one key, so all 20 requests compete for the same row.
  const ids = ["X-9", "x09"];
  const claims = await Promise.all(
    Array.from({ length: 20 }, (_, index) =>
      claimForNew({
        companyId: company._id,
        employeeId: new Types.ObjectId(),
        id: ids[index % 2],
      }),
    ),
  );
  // No employee is ever stored here, but the winning row is too recent to count as abandoned, so
  // the others can't take it over.
  expect(claims.filter(({ ok }) => ok)).toHaveLength(1);
  expect(await ledgerOf(company)).toHaveLength(1);
});
