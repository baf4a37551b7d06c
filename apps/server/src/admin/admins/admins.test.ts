import { beforeAll, beforeEach, expect, test } from "vitest";
import {
  auditRowsOf,
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
  type TestAdminApi,
} from "../../../test/adminApi.ts";
import { beforeNext } from "../../../test/races.ts";
import { AdminUsers } from "../../records/admin/adminUsers.ts";
import { updateAdmin } from "./admins.ts";

let api: TestAdminApi;
let boss: TestAdmin;
beforeAll(async () => {
  api = await startTestAdminApi();
  return () => api.stop();
});
beforeEach(async () => {
  await api.database.clear();
  boss = await api.addAdmin();
});

const NEW = {
  email: "Ann.Lee+work@gmail.com",
  name: " Ann Lee ",
  password: "long enough",
  role: "admin",
};

test("an administrator is created, changed and deleted, each with its audit row", async () => {
  const { status, body } = await boss.call("POST", "/admins", { ...NEW, status: "disabled" });
  const { id } = body.data;
  expect([status, body.data]).toMatchObject([
    201,
    { email: "annlee@gmail.com", name: "Ann Lee", status: "active" },
  ]);
  expect(outcomeOf(await api.call("POST", "/auth/login", { body: NEW }))).toBe("200");
  expect(outcomeOf(await boss.call("POST", "/admins", { ...NEW, email: "ANNLEE@gmail.com" }))).toBe(
    "409 EMAIL_TAKEN",
  );
  expect((await boss.call("GET", "/admins")).body.data).toMatchObject([{ id }, { id: boss.id }]);

  await boss.call("PUT", `/admins/${id}`, { role: "viewer", email: "other@quorvex.example" });
  await boss.call("DELETE", `/admins/${id}`);
  expect(outcomeOf(await boss.call("DELETE", `/admins/${id}`))).toBe("404 NOT_FOUND");
  expect(await auditRowsOf(id)).toMatchObject([
    {
      action: "create",
      actorEmail: boss.email,
      after: { email: "annlee@gmail.com", role: "admin" },
    },
    { action: "login" },
    { action: "update", after: { role: "viewer", status: "active" } },
    { action: "delete", before: { email: "annlee@gmail.com" } },
  ]);
});

test("the loser of two creations meets the unique index", async () => {
  const rival = { email: "annlee@gmail.com", name: "Rival", passwordHash: "x" };
  beforeNext(AdminUsers, "insertOne", () => AdminUsers.create(rival));
  expect((await boss.call("POST", "/admins", NEW)).body.error).toEqual({
    code: "DUPLICATE",
    message: "Duplicate value for email",
  });
});

test.each([
  [
    "POST",
    "/admins",
    { name: " a ", role: "owner" },
    [
      "email: Valid email required",
      "name: Name required",
      "password: Password must be at least 8 characters",
      "role: Invalid role",
    ],
  ],
  [
    "PUT",
    "/admins/7",
    { name: null, status: "gone" },
    ["id: Invalid value", "name: Invalid value", "status: Invalid value"],
  ],
  ["DELETE", "/admins/7", {}, ["id: Invalid id"]],
])("%s %s lists its failed rules in order", async (method, path, body, expected) => {
  const details: { field: string; message: string }[] = (await boss.call(method, path, body)).body
    .error.details;
  expect(details.map(({ field, message }) => `${field}: ${message}`)).toEqual(expected);
});

test.each([
  ["PUT", { name: "New name", role: "admin" }, "400 LAST_SUPER_ADMIN"],
  ["PUT", { name: "New name", status: "disabled" }, "400 SELF_DISABLE"],
  ["DELETE", {}, "400 SELF_DELETE"],
])("%s %j on the only active super admin changes nothing", async (method, body, outcome) => {
  await boss.call("PUT", `/admins/${(await api.addAdmin()).id}`, { status: "disabled" });
  const before = await AdminUsers.findById(boss.id).lean();
  expect(outcomeOf(await boss.call(method, `/admins/${boss.id}`, body))).toBe(outcome);
  expect(await AdminUsers.findById(boss.id).lean()).toEqual(before);
});

test("of two super admins who demote each other at once, one remains", async () => {
  const other = await api.addAdmin();
  const demote = async (id: string, actorId: string) =>
    updateAdmin(id, { role: "viewer" }, await AdminUsers.findById(actorId).lean().orFail());
  const results = await Promise.allSettled([demote(boss.id, other.id), demote(other.id, boss.id)]);
  expect(results.filter(({ status }) => status === "rejected")).toMatchObject([
    { reason: { code: "LAST_SUPER_ADMIN" } },
  ]);
  expect(await AdminUsers.countDocuments({ role: "super_admin" })).toBe(1);
});
