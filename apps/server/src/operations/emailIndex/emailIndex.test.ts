/*
 * Runs the e-mail index migrations as scripts and judges them by exit code, output, index names
 * and which inserts the database accepts. One test applies both in order to the same collection,
 * another starts from an index that is already in place, and the last gives each script an
 * obstacle and compares dumps to prove that stopping changed nothing.
 */
import type { mongo } from "mongoose";
import { expect } from "vitest";
import { applyOnce, test } from "../../../test/scriptFixture.ts";
import { ensureEmailIndex } from "../../records/workforce/employeeEmailIndex.ts";

const [FIRST, SECOND] = ["p21-email-index", "p47-employee-email-index"];

async function indexNames(employees: mongo.Collection): Promise<unknown[]> {
  // MongoDB creates `_id_` by itself, so it says nothing about a migration.
  return (await employees.indexes()).map(({ name }) => name).filter((name) => name !== "_id_");
}

test("both migrations in turn; neither a restart nor the first one undoes the second", async ({
  scripts,
}) => {
  const employees = scripts.db.collection("employees");
  // A plain unique index treats a missing address as null, so it admits only one record without an
  // address.
  await employees.createIndexes([{ key: { email: 1 }, unique: true }]);
  await employees.insertMany([{ companyId: 1, email: "a@example.com" }, { companyId: 1 }]);

  await applyOnce(scripts, FIRST);
  expect(await indexNames(employees)).toEqual(["email_unique_nonempty"]);
  // These inserts succeed only if the new index leaves out missing and empty addresses.
  await employees.insertMany([{}, { email: "" }, { email: "" }]);

  await applyOnce(scripts, SECOND);
  await employees.insertOne({ companyId: 2, email: "a@example.com" });
  await expect(employees.insertOne({ companyId: 2, email: "a@example.com" })).rejects.toThrow(
    "E11000",
  );

  await ensureEmailIndex(employees);
  expect(await scripts.run(`${FIRST} --apply`)).toMatchObject({ exitCode: 0 });
  expect(await indexNames(employees)).toEqual(["email_company_unique_nonempty"]);
});

test("the index of an earlier release counts as migrated", async ({ scripts }) => {
  await scripts.db.collection("employees").createIndexes([
    {
      key: { email: 1 },
      name: "email_unique_nonempty",
      unique: true,
      partialFilterExpression: { email: { $gt: "" } },
    },
  ]);
  expect((await scripts.run(`${FIRST} --apply`)).stdout).toContain("Already done");
});

test.for([
  [FIRST, "Duplicate non-empty emails (1)", { key: { companyId: 1 } }],
  [SECOND, "Duplicate non-empty emails within the same company (1)", { key: { companyId: 1 } }],
  [FIRST, "Other email indexes (legacy)", { key: { email: 1 }, name: "legacy", sparse: true }],
  [FIRST, "exists with other options", { key: { email: 1 }, name: "email_unique_nonempty" }],
] as const)("%s stops with %s", async ([script, message, index], { scripts }) => {
  const employees = scripts.db.collection("employees");
  // Either script finds one group of duplicates: all three records by address alone, or the two of
  // company 1 when grouped by company as well.
  await employees.insertMany([1, 1, 2].map((companyId) => ({ companyId, email: "a@example.com" })));
  await employees.createIndexes([index]);
  const before = await scripts.dump();

  const run = await scripts.run(`${script} --apply`);

  expect(run).toMatchObject({ exitCode: 1, stderr: expect.stringContaining(message) });
  expect(await scripts.dump()).toEqual(before);
});
