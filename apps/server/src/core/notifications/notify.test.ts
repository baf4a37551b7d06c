/*
 * Runs the inbox writers against a test database and checks both the returned state and the stored
 * item. No test deletes its items; instead each one gets a fresh `agentId`, so the shared key
 * "eps:1" never meets an item of an earlier test. Most tests raise through one helper with
 * defaults and then read the item back by that account.
 */
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { Notifications } from "../../records/core/notifications.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeCompany } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import * as desktopBridge from "../realtime/desktopBridge.ts";
import { type NotificationRaise, raise, resolve, resolveMissing } from "./notify.ts";
import { cleanParams } from "./params.ts";

let database: TestDatabase;
let agentId: Types.ObjectId;
beforeAll(async () => {
  loadTestSettings();
  database = await startTestDatabase();
});
afterAll(() => database.stop());
beforeEach(() => {
  agentId = new Types.ObjectId();
});

/**
 * `changes` is spread last, so a test can also remove a default: `agentId: undefined` forces the
 * lookup through the company.
 */
const tell = (changes: Partial<NotificationRaise> = {}) =>
  raise({ agentId, dedupeKey: "eps:1", code: "epsMonthDue", channel: "deadline.eps", ...changes });
const item = () => Notifications.findOne({ agentId }).orFail().lean();
/**
 * Marks the item as read directly in the database, so that a later raise shows whether it empties
 * `readBy`.
 */
const mark = () =>
  Notifications.updateOne({ agentId }, { readBy: [{ userId: agentId }], dismissedBy: [] });

test("a condition is one item, which is new again only when it gets worse or comes back", async () => {
  expect(await tell()).toEqual({ ok: true, state: "created" });
  await mark();
  // Without a stage the raise counts as stage 1. The stored 1 isn't below 1, so the insert meets
  // the duplicate key and only the content is updated: `seq` and `readBy` stay.
  expect(await tell({ params: { month: 7 } })).toEqual({ ok: true, state: "unchanged" });
  expect(await item()).toMatchObject({ seq: 1, params: { month: 7 }, readBy: [{}] });
  expect(await tell({ stage: 3 })).toEqual({ ok: true, state: "raised" });
  expect(await item()).toMatchObject({ seq: 2, stage: 3, readBy: [] });
  // A condition that got better in between alerts again when it is worse.
  expect(await tell({ stage: 2 })).toEqual({ ok: true, state: "unchanged" });
  // The quiet update before this lowered the stored stage to 2. That is why 3 counts as worse
  // again and `seq` becomes 3.
  expect(await tell({ stage: 3 })).toEqual({ ok: true, state: "raised" });

  expect(await resolve({ agentId, dedupeKey: "eps:1" })).toBe(1);
  expect((await item()).expiresAt).toBeInstanceOf(Date);
  // Stage 1 is below the stored 3, but a resolved item is raised at any stage. This is the fourth
  // alert, hence `seq` 4.
  expect(await tell()).toEqual({ ok: true, state: "raised" });
  expect(await item()).toMatchObject({ seq: 4, stage: 1, resolvedAt: null, expiresAt: null });
  expect(await Notifications.countDocuments({ agentId })).toBe(1);
});

test("raised by several processes at once, it is still one item", async () => {
  // None of the three finds an item to raise, so all may try to insert. One succeeds; the others
  // get the duplicate key and report "unchanged".
  const states = await Promise.all([tell(), tell(), tell()]);
  expect(states.filter((one) => one.ok && one.state === "created")).toHaveLength(1);
  expect(await Notifications.countDocuments({ agentId })).toBe(1);
});

test("the owner of the company is told where nobody else is named", async () => {
  const company = await makeCompany({ agentId });
  await tell({ agentId: undefined, companyId: company._id, ttlDays: 30 });
  // A missing expiry counts as time 0, which gives a large negative number of days and fails the
  // check below.
  const days = ((await item()).expiresAt?.getTime() ?? 0) - Date.now();
  expect(Math.round(days / 86_400_000)).toBe(30);
  const unknown = { agentId: undefined, companyId: new Types.ObjectId() };
  expect(await tell(unknown)).toEqual({ ok: false, reason: "no-agent" });
  expect(await tell({ dedupeKey: "" })).toEqual({ ok: false, reason: "invalid" });
});

test("a failure is logged and costs the caller nothing", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // The new account has no item to update, so the insert meets the bad severity. Its error isn't a
  // duplicate key and ends in the log and the result.
  expect(await tell({ severity: "loud" as never })).toMatchObject({ ok: false });
  expect(log.mock.calls[0]?.[0]).toContain("[notify.raise] eps:1");
  log.mockRestore();
});

test("a prefix resolves every condition that begins so, literally", async () => {
  for (const dedupeKey of [
    "fps.problem:1:a",
    "fps.problem:1:b",
    "fps.problem:12:a",
    "fpsXproblem:1:a",
  ]) {
    await tell({ dedupeKey });
  }
  // The closing colon keeps "fps.problem:12:a" out, and the escaped dot keeps "fpsXproblem:1:a"
  // out.
  expect(await resolve({ agentId, prefix: "fps.problem:1:" })).toBe(2);
  // Without a key or a prefix nothing is resolved, although two items are still open.
  expect(await resolve({ agentId })).toBe(0);
});

test("only values that a text can show are stored", () => {
  const long = "x".repeat(300);
  const params = {
    name: long,
    list: ["a", {}, 1],
    at: new Date(),
    "1a": 1,
    none: null,
    f: cleanParams,
  };
  expect(cleanParams(params)).toEqual({ name: long.slice(0, 200), list: ["a", 1], none: null });
  const many = Object.fromEntries(Array.from({ length: 20 }, (_, at) => [`p${at}`, long]));
  // Too much content leaves no params at all, not a shortened selection.
  expect(cleanParams(many)).toEqual({});
  expect(cleanParams(["a"])).toEqual({});
});

test("resolveMissing spares live keys, other companies and families that only look alike", async () => {
  const [companyId, otherId] = [
    new Types.ObjectId().toHexString(),
    new Types.ObjectId().toHexString(),
  ];
  // The keys carry the company's id because the pattern is built as family, company, colon.
  const [gone, live] = [`eps.month:${companyId}:1`, `eps.month:${companyId}:2`];
  for (const dedupeKey of [gone, live, `epsXmonth:${companyId}:1`])
    await tell({ companyId, dedupeKey });
  await tell({ companyId: otherId, dedupeKey: `eps.month:${otherId}:1` });
  expect(await resolveMissing(companyId, "eps.month", [live])).toBe(1);
  expect(await Notifications.distinct("dedupeKey", { agentId, resolvedAt: { $ne: null } })).toEqual(
    [gone],
  );
});

test("a phone process, which may not read the inbox, signals a new item over the bridge", async () => {
  const [publish, read] = [vi.spyOn(desktopBridge, "publish"), vi.spyOn(Notifications, "findOne")];
  loadTestSettings({ QV_MOBILE_PROCESS: "1" });
  await tell();
  // The second raise is "unchanged", so it publishes nothing and one message is expected in all.
  await tell();
  // Reset before the checks, so that a failing one doesn't leave the phone setting on.
  loadTestSettings();
  const message = { type: "notification", agentId: agentId.toHexString(), dedupeKey: "eps:1" };
  expect(publish.mock.calls).toEqual([[message]]);
  expect(read).not.toHaveBeenCalled();
});
