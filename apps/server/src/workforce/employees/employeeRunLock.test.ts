/*
 * Runs the employee lock against a test database, because its guarantees rest on conditional
 * updates of stored records. Before each test a new company gets three employees, whose ids are
 * then locked, renewed and released. `lockedOnes` reads the result back from the records instead
 * of relying on what the lock functions return.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { makeCompany } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { acquire, isLocked, release, renew } from "./employeeRunLock.ts";

let database: TestDatabase;
let company: CompanyRecord;
let ids: string[];
beforeAll(async () => {
  // The lock reads its expiry time from the settings, so they must be loaded before the first
  // `acquire`.
  loadTestSettings();
  database = await startTestDatabase();
});
beforeEach(async () => {
  company = await makeCompany({ agentId: new Types.ObjectId() });
  const people = await Promise.all([1, 2, 3].map(() => makeEmployee(company)));
  ids = people.map(({ id }) => id);
});
afterAll(() => database.stop());

const lockedOnes = async (): Promise<string[]> => {
  const employees = await Employees.find({ companyId: company._id }).sort({ _id: 1 }).lean();
  return employees.filter((one) => isLocked(one)).map(({ _id }) => String(_id));
};

test("of concurrent runs for the same employees, one gets all locks, in any order", async () => {
  // Three orders, each used twice, make six concurrent runs. The third repeats the ids and adds a
  // null, which `acquire` drops, so all six compete for the same three employees.
  const orders = [ids, ids.toReversed(), [...ids, ...ids, null]];
  const locks = await Promise.all([...orders, ...orders].map((order) => acquire(order)));
  const won = locks.filter((lock) => lock.ok);
  expect(won).toHaveLength(1);
  expect(await lockedOnes()).toEqual(ids);
  // A token that doesn't match finds no record to update, so the winner's locks stay.
  await release(ids, "somebody else's");
  expect(await lockedOnes()).toEqual(ids);
  await release(ids, won[0]?.token);
  expect(await lockedOnes()).toEqual([]);
});

test("a failed acquire names the locked employee and leaves no locks", async () => {
  const foreign = await makeEmployee(await makeCompany({ agentId: new Types.ObjectId() }));
  // The first id is an employee of another company, the second has no record at all. Either way
  // one update matches fewer records than it was given, and `acquire` gives back the locks it had
  // taken.
  for (const missing of [foreign.id, new Types.ObjectId().toHexString()]) {
    const lock = await acquire([...ids, missing], company._id);
    expect(lock).toEqual({ ok: false, lockedIds: [missing] });
    expect(await lockedOnes()).toEqual([]);
  }
  expect(await acquire([])).toMatchObject({ ok: true, ids: [] });
});

test("an edit that was begun before a lock still finds the record unchanged", async () => {
  const updatedAt = async () => (await Employees.findById(ids[0]))?.updatedAt;
  const before = await updatedAt();
  const lock = await acquire(ids);
  if (!lock.ok) throw new Error("not locked");
  expect(await renew(ids, lock.token)).toBe(true);
  await release(ids, lock.token);
  // Acquire, renew and release each write to the record, so an equal time shows that all three
  // leave `updatedAt` alone.
  expect(await updatedAt()).toEqual(before);
});

test("a lock expires after five minutes, unless it is renewed", async () => {
  const lockedSince = (ms: number) =>
    Employees.updateMany({}, { runLock: { token: "old", at: new Date(Date.now() - ms) } });
  // The limit is 300 seconds: at 299 the lock still holds, at 301 it has expired.
  await lockedSince(299_000);
  expect(await acquire(ids)).toMatchObject({ ok: false });
  expect(await renew(ids, "old")).toBe(true);
  await lockedSince(301_000);
  expect(await acquire(ids.slice(1))).toMatchObject({ ok: true });
  // `renew` compares tokens, not ages. It fails here because two of the three locks now have
  // another token, so only one record matches.
  expect(await renew(ids, "old")).toBe(false);
});
