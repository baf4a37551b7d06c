/*
 * Runs the wipe scripts against six filled collections and compares the record counts before and
 * after. Each scope is tried without `--confirm` first, which must leave all the counts at four.
 * Malformed arguments must delete nothing even when confirmed.
 */
import { Types } from "mongoose";
import { expect } from "vitest";
import { test } from "../../test/scriptFixture.ts";
import type { ScriptDatabase } from "../../test/scripts.ts";

const [ONE, TWO] = ["1".repeat(24), "2".repeat(24)];
/**
 * The expected counts below follow this order. `logs` belongs to no wipe and must keep its four
 * records.
 */
const COLLECTIONS = [
  "payrolls",
  "payrollbatches",
  "employeebenefits",
  "pensioncontributions",
  "logs",
  "keptpayruns",
];

/** Four records in each collection: every pair of two companies and two employees. */
async function fill({ db }: ScriptDatabase): Promise<void> {
  const ids = [ONE, TWO].map((id) => new Types.ObjectId(id));
  // A function, because `insertMany` adds an `_id` to the objects it is given; each collection
  // gets its own.
  const records = () =>
    ids.flatMap((company) => ids.map((employee) => ({ company, employee, category: "gym" })));
  await Promise.all(COLLECTIONS.map((name) => db.collection(name).insertMany(records())));
}

const counts = ({ db }: ScriptDatabase) =>
  Promise.all(COLLECTIONS.map((name) => db.collection(name).countDocuments()));

// One company or one employee matches two of the four records, and both together match one, which
// leaves three. A category that no record has deletes nothing.
test.for([
  [`wipe-payrolls --company=${ONE}`, [2, 2, 4, 4, 4, 2]],
  ["wipe-payrolls", [0, 0, 4, 4, 4, 0]],
  [`wipe-employee-benefits --employee=${ONE} --category=gym`, [4, 4, 2, 4, 4, 4]],
  ["wipe-employee-benefits --category=none", [4, 4, 4, 4, 4, 4]],
  [`wipe-pension-contributions --employee=${ONE} --company=${TWO}`, [4, 4, 4, 3, 4, 4]],
] as const)(
  "%s deletes its scope, and only when confirmed",
  async ([command, left], { scripts }) => {
    await fill(scripts);
    expect(await scripts.run(command)).toMatchObject({ exitCode: 0 });
    expect(await counts(scripts)).toEqual([4, 4, 4, 4, 4, 4]);
    expect(await scripts.run(`${command} --confirm`)).toMatchObject({ exitCode: 0 });
    expect(await counts(scripts)).toEqual(left);
  },
);

test.for([
  `--company ${ONE}`,
  `--compnay=${ONE}`,
  `--employee=${ONE}`,
  "--company=",
  "--company=acme",
  `--company=${ONE} --company=${TWO}`,
])("wipe-payrolls %s is refused instead of deleting everything", async (args, { scripts }) => {
  await fill(scripts);
  const run = await scripts.run(`wipe-payrolls ${args} --confirm`);
  expect(run).toMatchObject({
    exitCode: 1,
    stderr: expect.stringContaining("[wipe-payrolls] HATA:"),
  });
  expect(await counts(scripts)).toEqual([4, 4, 4, 4, 4, 4]);
});

// The pattern finds every offered command up to the end of its line, so exactly one may be
// printed, with the scope in it.
test("the command that a dry run offers keeps the scope", async ({ scripts }) => {
  const { stdout } = await scripts.run(`wipe-payrolls --company=${ONE}`);
  expect(stdout.match(/scripts\/wipe-payrolls.*/gu)).toEqual([
    `scripts/wipe-payrolls --company=${ONE} --confirm`,
  ]);
});
