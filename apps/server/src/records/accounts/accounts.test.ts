/*
 * Checks the account records against a real test database: password hashing on save, unique
 * addresses and agent codes, the states of an address's confirmation, and what is left out of
 * client and JSON forms. One database is started before the first test and stopped after the last.
 * The tests don't clear it between them, so they look for particular ids instead of counting rows.
 * The last one changes the settings and loads them again without the change.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeCompany, makeTeamMember, makeUser } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { Companies } from "../workforce/companies.ts";
import { companyReadModel, userReadModel } from "../readModels.ts";
import { Teams } from "./teams.ts";
import { Users, userToClient } from "./users.ts";

let database: TestDatabase;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());

test("a password is hashed once, and again only when it changes", async () => {
  const user = await makeUser({ password: "first of many words" });
  const stored = user.password;
  expect(stored).toMatch(/^\$2b\$/u);
  // A save that leaves the password alone must not hash it again: a hash of the hash would no
  // longer match the user's words.
  user.firstName = "Grace";
  await user.save();
  expect(user.password).toBe(stored);
  expect(await user.comparePassword("first of many words")).toBe(true);

  const member = await makeTeamMember({ agentId: user._id });
  // The assignment marks the path as modified, so the save hook hashes it. The member is then read
  // afresh, to compare against what was stored.
  member.password = "second of many words";
  await member.save();
  const read = await Teams.findById(member._id).orFail();
  expect(await read.comparePassword("second of many words")).toBe(true);
  expect(await read.comparePassword("first of many words")).toBe(false);
});

test("an address is unique, and any number of accounts may have none", async () => {
  const { email } = await makeUser({ email: " Ada@Example.COM" });
  expect(email).toBe("ada@example.com");
  await expect(makeUser({ email })).rejects.toSatisfy(isDuplicateKey);
  // Neither record has an address. The unique index covers text values alone, so the two don't
  // collide as equal nulls.
  await Users.create([{ type: "agent" }, { type: "agent" }]);
  await makeUser({ agentCode: "QV-AAAA-BBBB" });
  await expect(makeUser({ agentCode: "QV-AAAA-BBBB" })).rejects.toSatisfy(isDuplicateKey);
});

test("a new address waits for its confirmation; an old account was never asked", async () => {
  const waiting = await makeUser({ emailVerifiedAt: null });
  const old = await makeUser();
  // `$type: "null"` matches an explicit null. A plain `null` in the query would match a missing
  // field too, and so find the old account.
  const found = await Users.find({ emailVerifiedAt: { $type: "null" } });
  expect(found.map(({ id }: { id: string }) => id)).toContain(waiting.id);
  expect(found.map(({ id }: { id: string }) => id)).not.toContain(old.id);
});

test("no secret of an account reaches a client", async () => {
  const { _id } = await makeUser({ agentGatewayPassword: "v1:sealed" });
  expect((await Users.findById(_id).orFail()).agentGatewayPassword).toBeUndefined();
  const account = await Users.findById(_id).select("+agentGatewayPassword").orFail();
  const client = userToClient(account);
  expect(client).toMatchObject({ agentGatewayPasswordSet: true, type: "agent" });
  for (const key of ["password", "tokenVersion", "passwordChangedAt", "agentGatewayPassword"]) {
    expect(client).not.toHaveProperty(key);
  }
});

test("a company's JSON form has the day its scheme ceased, and no gateway password", async () => {
  const { _id: agentId } = await makeUser();
  const { _id } = await makeCompany({
    agentId,
    agentGatewayPassword: "v1:sealed",
    schemeCeased: { status: true, date: new Date("2026-10-05"), reason: null },
  });
  // The password is selected on purpose: its absence from the JSON then shows that it was removed,
  // not that it was never loaded.
  const company = await Companies.findById(_id).select("+agentGatewayPassword").orFail();
  expect(company.agentGatewayPassword).toBe("v1:sealed");
  const json = JSON.parse(JSON.stringify(company)) as Record<string, unknown>;
  expect(json["schemeCeased"]).toEqual({ status: true, date: "2026-10-05", reason: null });
  expect(json).not.toHaveProperty("agentGatewayPassword");
});

test("the phone's processes read accounts through the views", () => {
  expect(companyReadModel().collection.name).toBe("companies");
  loadTestSettings({ QV_MOBILE_PROCESS: "1" });
  expect(companyReadModel().collection.name).toBe("mobile_v_companies");
  expect(userReadModel().collection.name).toBe("mobile_v_users");
  loadTestSettings();
});
