import mongoose, { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { Companies } from "../../records/workforce/companies.ts";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { EmailVerifyTokens } from "../../records/accounts/emailVerifyTokens.ts";
import { Logs } from "../../records/core/logs.ts";
import { PasswordResetTokens } from "../../records/accounts/passwordResetTokens.ts";
import { type User, Users } from "../../records/accounts/users.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeCompany, makeTeamMember, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { fieldsFor, modelRefPaths } from "./references.ts";
import { runJob, sweep } from "./unverifiedCleanup.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(() => database.clear());

const DAY_MS = 24 * 60 * 60_000;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

/** As registration leaves it: nothing but its own company. */
async function forgotten(fields: Partial<User> = {}) {
  const user = await makeUser({ emailVerifiedAt: null, createdAt: daysAgo(8), ...fields });
  const company = await makeCompany({ agentId: user._id, owner: true });
  return { user, company, id: user.id };
}
const insert = (collection: string, record: object) =>
  mongoose.connection.collection(collection).insertOne(record);

test("every record's definition loads, and tells where it holds ids", async () => {
  const { byCollection, failed } = await modelRefPaths();
  expect(failed).toEqual([]);
  expect(byCollection.get("users")).toContain("modulePreferences.moduleId");
  expect(await fieldsFor("payrolls")).toEqual(expect.arrayContaining(["employee", "agentId"]));
});

test("an unconfirmed account is deleted with its company, links and mails", async () => {
  const { user, company, id } = await forgotten();
  const link = { tokenHash: "x", expiresAt: new Date() };
  await EmailVerifyTokens.create({ userId: user._id, ...link });
  await PasswordResetTokens.create({ accountModel: "Users", accountId: user._id, ...link });
  const mail = { agentId: user._id, to: [{ email: user.email }], subject: "x", source: "x" };
  await EmailOutbox.create({ ...mail, kind: "system" });
  await Logs.create({ actorId: user._id, actorType: "agent", category: "Auth", action: "auth.x" });

  const dry = await sweep({ dryRun: true });
  expect(dry).toMatchObject({ checked: 1, deletable: [id], deleted: 0 });
  expect(await Users.countDocuments()).toBe(1);

  expect(await sweep()).toMatchObject({ checked: 1, deletable: [id], deleted: 1, kept: [] });
  for (const records of [Users, Companies, EmailVerifyTokens, PasswordResetTokens, EmailOutbox]) {
    expect(await (records as mongoose.Model<unknown>).countDocuments()).toBe(0);
  }
  const rows = await Logs.find().sort({ _id: 1 }).lean();
  expect(rows).toHaveLength(2);
  expect(rows[1]).toMatchObject({
    actorId: user._id,
    actorType: "system",
    category: "Auth",
    companyId: company._id,
    entity: { name: "Unconfirmed account" },
    meta: { ageDays: 7, companyId: company.id },
  });
  expect(JSON.stringify(rows)).not.toContain(user.email);
});

test("accounts that are young, confirmed or were never asked are no candidates", async () => {
  await forgotten({ createdAt: daysAgo(6) });
  await forgotten({ emailVerifiedAt: daysAgo(7) });
  const { user } = await forgotten();
  await Users.updateOne({ _id: user._id }, { $unset: { emailVerifiedAt: 1 } });
  expect(await sweep()).toMatchObject({ checked: 0, deleted: 0 });
  expect(await Users.countDocuments()).toBe(3);
});

test("an account with data is kept, with the reason", async () => {
  const disabled = await forgotten({ status: "inactive" });
  const withClient = await forgotten();
  await makeCompany({ agentId: withClient.user._id });
  const withMember = await forgotten();
  await makeTeamMember({ agentId: withMember.user._id });
  const withEmployee = await forgotten();
  await insert("employees", { companyId: withEmployee.company._id });
  const inUnknown = await forgotten();
  await insert("somethings", { members: [new Types.ObjectId(), inUnknown.user._id] });
  const pointedAt = await forgotten();
  await Users.collection.updateOne(
    { _id: withMember.user._id },
    { $set: { createdBy: pointedAt.user._id } },
  );
  const last = await forgotten();
  await Companies.collection.updateOne(
    { _id: pointedAt.company._id },
    { $set: { disabledBy: last.user._id } },
  );
  const free = await forgotten();

  const result = await sweep();
  const reasons = Object.fromEntries(result.kept.map(({ id, reason }) => [id, reason]));
  expect(reasons).toEqual({
    [disabled.id]: "disabled",
    [withClient.id]: "more_than_own_company",
    [withMember.id]: "has_data:teams",
    [withEmployee.id]: "has_data:employees",
    [inUnknown.id]: "has_data:somethings",
    // Records that a kept account references are kept too, transitively.
    [pointedAt.id]: "referenced_by:users",
    [last.id]: "referenced_by:companies",
  });
  expect(result).toMatchObject({ checked: 8, deletable: [free.id], deleted: 1 });
});

test("an account that is confirmed while the run works stays, without a mark", async () => {
  const { user, company, id } = await forgotten();
  const remove = vi.spyOn(Users, "deleteOne").mockImplementationOnce((filter) => {
    remove.mockRestore();
    return Users.updateOne({ _id: user._id }, { emailVerifiedAt: new Date() }).then(() =>
      Users.deleteOne(filter),
    ) as never;
  });
  expect(await sweep()).toMatchObject({ deleted: 0, kept: [{ id, reason: "changed" }] });
  expect(await Companies.findById(company._id).lean()).not.toHaveProperty("unverifiedDeleteOf");
});

test("the next run finishes an interrupted deletion, unless the company is needed", async () => {
  const gone = new Types.ObjectId();
  const marked = (agentId: Types.ObjectId) =>
    makeCompany({ agentId, owner: true, unverifiedDeleteOf: agentId });
  const orphan = await marked(gone);
  const needed = await marked(new Types.ObjectId());
  await insert("employees", { companyId: needed._id });
  const alive = await marked((await makeUser())._id);
  await sweep();
  expect(await Companies.findById(orphan._id)).toBeNull();
  for (const { _id } of [needed, alive]) {
    expect(await Companies.findById(_id).lean()).not.toHaveProperty("unverifiedDeleteOf");
  }
});

test("the run ends when its time is used up, and the job does what its setting says", async () => {
  await forgotten();
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  expect(await sweep({ budgetMs: 0 })).toMatchObject({ stoppedEarly: true, checked: 0 });
  for (const [UNVERIFIED_CLEANUP, result] of [
    ["off", { skipped: "off" }],
    ["Dry-Run", { dryRun: true, checked: 1, deleted: 0, kept: 0, stoppedEarly: false }],
    ["", { dryRun: false, checked: 1, deleted: 1, kept: 0, stoppedEarly: false }],
  ] as const) {
    loadTestSettings({ UNVERIFIED_CLEANUP });
    expect(await runJob()).toEqual(result);
  }
  log.mockRestore();
});
