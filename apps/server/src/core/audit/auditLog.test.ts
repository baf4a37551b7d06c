/*
 * Runs the audit writer against a test database and checks the stored row: what is left of a
 * record's fields, who is named as the actor, the category, and what becomes of entries that can't
 * be written. Most cases go through `written`, which logs one entry and reads the newest row back.
 * The database is emptied after each test, so those reads find no rows of earlier tests. The
 * console spies count the writer's complaints.
 */
import express from "express";
import mongoose from "mongoose";
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  describe,
  expect,
  type MockInstance,
  test,
  vi,
} from "vitest";
import { listen } from "../../platform/requests/httpServer.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeTeamMember, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { ACTIONS, type AuditEntry, auditLog } from "./auditLog.ts";

/**
 * Belongs to no account, so it resolves to the "system" actor. It still fills the row's required
 * `actorId`, so tests that don't care who acted needn't name anyone.
 */
const SOMEBODY = new mongoose.Types.ObjectId();

let database: TestDatabase;
let warnings: MockInstance;
let errors: MockInstance;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
beforeEach(() => {
  warnings = vi.spyOn(console, "warn").mockImplementation(() => {});
  errors = vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => database.clear());
afterAll(() => database.stop());

/**
 * The entry is spread last, so a test can replace the default action and actor, even with an
 * explicit `undefined`. Returns null when nothing was written, since `auditLog` resolves in that
 * case too.
 */
async function written(entry: Partial<AuditEntry>) {
  await auditLog({ action: ACTIONS.COMPANY_UPDATED, actorIdOverride: SOMEBODY, ...entry });
  return Logs.findOne().sort({ _id: -1 }).lean();
}

describe("what is kept of a record", () => {
  test("an update keeps the fields that changed, and never a secret", async () => {
    const bank = { accountNo: "12345678", smtpPassword: "hidden" };
    const row = await written({
      before: { name: "Old", city: "Leeds", phone: "1", nicNumber: "AB123456C", pin: "v1:a", bank },
      after: { name: "New", city: "Leeds", email: "a@b.c", password: "hidden", pin: "plain", bank },
      meta: { deep: { deeper: { password: "hidden", kept: 1 } }, list: ["v1:sealed", "open"] },
    });
    expect(row).toMatchObject({ before: { name: "Old", phone: "1" }, after: { name: "New" } });
    // `city` and `bank` are equal on both sides and drop out. `pin` and `nicNumber` do differ, but
    // count as secrets: this exact match fails if either turns up in the diff.
    expect(row?.diff).toEqual({
      changed: { name: { from: "Old", to: "New" } },
      added: { email: "a@b.c" },
      removed: { phone: "1" },
    });
    expect(row?.meta).toEqual({ deep: { deeper: { kept: 1 } }, list: [null, "open"] });
    // The match on `before` and `after` ignores extra properties, so this search of the whole row
    // is what catches a secret left in them.
    expect(JSON.stringify(row)).not.toMatch(/hidden|v1:|AB123456C|12345678/u);
  });

  test.each<[string, Partial<AuditEntry>, object]>([
    [
      "nothing of equal copies",
      { before: { a: 1 }, after: { a: 1 } },
      { before: null, after: null },
    ],
    ["the whole of a new record", { after: { a: 1 } }, { before: null, after: { a: 1 } }],
    ["the whole of a deleted one", { before: { a: 1 } }, { before: { a: 1 }, after: null }],
    [
      "ids and dates as such, and six levels of the rest",
      { meta: { id: SOMEBODY, on: new Date(0), a: { b: { c: { d: { e: { f: { g: 1 } } } } } } } },
      { meta: { id: SOMEBODY, on: new Date(0), a: { b: { c: { d: { e: { f: {} } } } } } } },
    ],
  ])("%s", async (_what, entry, kept) => {
    const row = await written(entry);
    expect(row).toMatchObject(kept);
    expect(row?.diff).toBeUndefined();
  });
});

test("a stored record can be handed over as it is", async () => {
  const owner = await makeUser();
  const row = await written({ after: owner });
  expect(row?.after).toMatchObject({ _id: owner._id, email: owner.email, storageQuota: {} });
  expect(row?.after).not.toHaveProperty("password");
});

test("a change that is too large is logged without its details, and says so", async () => {
  // 100 fields of 4,000 characters make 400,000, which is over the limit for details. The entity's
  // name of 20,000,000 characters alone exceeds MongoDB's 16 MB for a document, so the row can be
  // stored only if the name is shortened too.
  const large = Object.fromEntries(Array.from({ length: 100 }, (_, at) => [at, "x".repeat(4_000)]));
  const entity = { type: "Company", id: SOMEBODY, name: "x".repeat(20_000_000) };
  const row = { detailsOmitted: true, entity: { id: SOMEBODY }, before: null, after: null };
  const meta = { kept: 1 };
  // Here the snapshots go and the small `meta` stays. In the next entry `meta` itself is too large
  // and becomes an empty object.
  expect(await written({ entity, before: {}, after: large, meta })).toMatchObject({ ...row, meta });
  expect(await written({ entity, meta: large })).toMatchObject({ ...row, meta: {} });
  expect(await written({ after: { name: "New" } })).not.toHaveProperty("detailsOmitted");
});

describe("who acted", () => {
  test("an owner's row is the owner's own, a member's row the owner's too", async () => {
    const owner = await makeUser({ firstName: "Ada", lastName: "Kaya", type: "employer" });
    expect(await written({ actorIdOverride: owner._id })).toMatchObject({
      actorType: "employer",
      actorName: "Ada Kaya",
      actorEmail: owner.email,
      agentId: owner._id,
    });
    const employee = { firstName: "Bora", lastName: "Ek" };
    const { insertedId: employeeId } = await Employees.collection.insertOne(employee);
    const member = await makeTeamMember({ agentId: owner._id, employeeId });
    expect(await written({ actorIdOverride: member._id })).toMatchObject({
      actorType: "team",
      actorName: "Bora Ek",
      agentId: owner._id,
      teamId: member._id,
    });
  });

  test("the request tells who is signed in and from where; somebody named instead goes first", async () => {
    const owner = await makeUser();
    const app = express().set("trust proxy", "loopback");
    app.post("/", async (req, res) => {
      req.user = { userId: owner.id };
      await auditLog({ req, action: ACTIONS.AUTH_LOGOUT });
      await auditLog({ req, action: ACTIONS.AUTH_LOGOUT, actorIdOverride: SOMEBODY });
      res.end();
    });
    const server = await listen(app, 0, "127.0.0.1");
    // The handler ends the response after both writes, so both rows exist once this resolves.
    await fetch(`http://127.0.0.1:${server.port}`, {
      method: "POST",
      headers: { "x-forwarded-for": "6.6.6.6, 203.0.113.7", "user-agent": "Desktop" },
    });
    await server.stop();
    expect(await Logs.find().sort({ _id: 1 }).lean()).toMatchObject([
      { actorId: owner._id, ip: "203.0.113.7", userAgent: "Desktop", category: "Auth" },
      { actorId: SOMEBODY, actorType: "system", actorName: "System" },
    ]);
  });
});

// One warning is due where the action breaks the naming format: a hyphen in the first part, an
// underscore, or no dot. The row is written all the same. "constructor" also checks that the
// category lookup doesn't find a property that plain objects inherit.
test.each([
  ["employee.updated", undefined, "Employee", 0],
  ["employee.updated", "Files", "Files", 0],
  ["final-submission.sent", undefined, "FPS", 1],
  ["mobile.data_export", undefined, "Other", 1],
  ["constructor", undefined, "Other", 1],
] as const)("%s as %s is filed under %s, warnings: %i", async (name, category, filed, warned) => {
  const action = name as AuditEntry["action"];
  expect(await written({ action, category })).toMatchObject({ action, category: filed });
  expect(warnings).toHaveBeenCalledTimes(warned);
});

// The empty action returns early with a warning. The other two get as far as `Logs.create`, whose
// failure is caught and logged as an error.
test.each<[string, Partial<AuditEntry>]>([
  ["no action", { action: "" as "employee.updated" }],
  ["nobody who acted", { actorIdOverride: undefined }],
  ["a category that isn't one", { category: "Payslips" as "Payroll" }],
])("with %s nothing is written, and nothing fails", async (_what, entry) => {
  expect(await written(entry)).toBeNull();
  expect(warnings.mock.calls.length + errors.mock.calls.length).toBe(1);
});
