/*
 * Tests the seed and the module endpoints through a running test API, and looks into the database
 * where the answers don't show enough. The tests share one set of modules and depend on their
 * order: the first replaces the "files" row, and the last hides "calendar". The tests that switch
 * modules sign in a person of their own, so switches don't leak between them. `ids` translates the
 * catalogue keys into the database ids that the endpoints expect.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { Modules } from "../../records/accounts/modules.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { signedIn } from "../../../test/people.ts";
import { seedModules } from "./moduleCatalogue.ts";

let api: TestApi;
let ids: Record<string, string>;
beforeAll(async () => {
  api = await startTestApi();
  // The ids have to be read back after seeding, because the catalogue itself has none.
  await seedModules();
  const modules = await Modules.find();
  ids = Object.fromEntries(modules.map(({ key, _id }) => [key, _id.toHexString()]));
});
afterAll(() => api.stop());

type Person = { token: string };
const mine = async ({ token }: Person) => {
  const { body } = await api.call("GET", "/users/me/modules", { token });
  return body.data as { module: { key: string }; isActive: boolean; activatedAt: string | null }[];
};
/**
 * A known key becomes its id; anything else is sent as it is, which lets a test pass an unknown or
 * malformed id.
 */
const toggle = ({ token }: Person, key: string, isActive: unknown) =>
  api.call("PATCH", `/users/me/modules/${ids[key] ?? key}`, { token, body: { isActive } });
const change = ({ token }: Person, preferences: unknown) =>
  api.call("PUT", "/users/me/modules", { token, body: { preferences } });

test("the seed adds what is missing and leaves what operators changed", async () => {
  await Modules.updateOne({ key: "note" }, { name: "Jotter" });
  await Modules.deleteOne({ key: "files" });
  await seedModules();
  expect(await Modules.countDocuments()).toBe(5);
  expect(await Modules.findOne({ key: "note" })).toMatchObject({ name: "Jotter" });
  const files = await Modules.findOne({ key: "files" }).orFail();
  expect(files).toMatchObject({ adminVisible: true, defaultActiveForNewUsers: false });
  // The re-created row has a new id. With the old one, later toggles of "files" would get a 404.
  ids["files"] = files.id;
});

test("every visible module is off until the person switches it on", async () => {
  const member = await signedIn("team");
  expect((await mine(member)).map(({ module, isActive }) => [module.key, isActive])).toEqual([
    ["note", false],
    ["task", false],
    ["document", false],
    ["calendar", false],
    ["files", false],
  ]);
  const on = (await toggle(member, "task", true)).body.data;
  expect(on).toEqual({
    moduleId: ids["task"],
    isActive: true,
    activatedAt: expect.any(String),
    deactivatedAt: null,
  });
  const off = (await toggle(member, "task", false)).body.data;
  // Switching off stamps only `deactivatedAt`, so the time of the last activation survives.
  expect(off).toMatchObject({ isActive: false, activatedAt: on.activatedAt });
  expect(off.deactivatedAt).toEqual(expect.any(String));
  expect((await toggle(member, "task", "true")).status).toBe(400);
  expect((await toggle(member, new Types.ObjectId().toHexString(), true)).status).toBe(404);
  // "tasks" is not a key (the key is "task"), so it reaches the server as a malformed id.
  expect((await toggle(member, "tasks", true)).body.code).toBe("INVALID_ID");
});

test("concurrent toggles create one entry per module", async () => {
  const member = await signedIn("team");
  // Four requests for three modules, with "note" twice. Adding an entry only where none exists for
  // that module keeps the total at three.
  await Promise.all(["note", "task", "note", "files"].map((key) => toggle(member, key, true)));
  const { modulePreferences } = await Teams.findById(member.user._id).orFail();
  expect(modulePreferences).toHaveLength(3);
  expect(modulePreferences.every(({ isActive }) => isActive)).toBe(true);
});

test("a bulk update skips invalid switches, and fails on a malformed id", async () => {
  const agent = await signedIn("agent");
  // Switched on first and hidden afterwards, so that a stored entry exists which the bulk update
  // must leave alone.
  await toggle(agent, "calendar", true);
  await Modules.updateOne({ key: "calendar" }, { adminVisible: false });
  const answer = await change(agent, [
    { moduleId: ids["note"], isActive: true },
    { moduleId: ids["note"], isActive: false },
    { moduleId: ids["task"], isActive: "true" },
    { moduleId: ids["calendar"], isActive: false },
    { moduleId: new Types.ObjectId(), isActive: true },
    null,
  ]);
  // Of the six items only the two for "note" are valid, and the last one wins. "calendar" comes
  // first because its entry is older, and it stays on because hidden modules are skipped. "task"
  // gets no entry, as its value was a string.
  expect(answer.body.data).toMatchObject([
    { moduleId: ids["calendar"], isActive: true },
    { moduleId: ids["note"], isActive: false },
  ]);
  expect((await mine(agent)).map(({ module }) => module.key)).not.toContain("calendar");
  expect((await change(agent, "note")).status).toBe(400);
  const broken = [{ moduleId: ids["task"], isActive: true }, { moduleId: "x" }];
  expect((await change(agent, broken)).body.code).toBe("INVALID_ID");
  // The first item was valid, so "task" would be on if the malformed second one hadn't stopped the
  // request before the write.
  expect((await mine(agent)).some(({ isActive }) => isActive)).toBe(false);
});
