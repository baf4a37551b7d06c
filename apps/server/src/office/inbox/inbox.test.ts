/*
 * Runs the notification inbox through its HTTP routes: who sees which item, marks and counts,
 * paging and syncing, preferences, and refused input. Items are raised through the notification
 * core, or inserted directly where a test needs exact times. Nothing is reset between tests here,
 * so each test signs in new accounts and sees just their items. The last test takes in other
 * routes as well, to check a token whose account no longer exists.
 */
import type { InboxPage, InboxSync } from "@quorvex/contracts/api/notifications";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { signedIn } from "../../../test/people.ts";
import { generateToken } from "../../core/access/signInToken.ts";
import { type NotificationRaise, raise, resolve } from "../../core/notifications/notify.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { NotificationPrefs } from "../../records/office/notificationPrefs.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

/** The name stands for a code, so that the answers are readable. */
const tell = (name: string, notice: Partial<NotificationRaise>) =>
  raise({ code: name as never, dedupeKey: name, channel: "deadline.eps", ...notice });

/**
 * Returns only the `data` part of the answer. The type is the caller's claim and isn't checked at
 * run time.
 */
async function get<Data = InboxPage>(token: string, path = ""): Promise<Data> {
  const { body } = await api.call("GET", `/notifications${path}`, { token });
  return (body as { data: Data }).data;
}
/**
 * Lists the codes in the order of the answer, so the expectations cover sorting too.
 */
const codes = async (token: string, path?: string) =>
  (await get(token, path)).items.map(({ code }) => code);
const post = (token: string, path: string, body = {}) =>
  api.call("POST", `/notifications${path}`, { token, body });

/**
 * The team member belongs to the owner's tenant through `agentId`. Each of the two also comes with
 * a company, and at first only the member's own is assigned to the member.
 */
async function office() {
  const owner = await signedIn("agent");
  return { owner, member: await signedIn("team", { agentId: owner.user._id }) };
}

test("a member sees the items of assigned companies and their own, and the owner never the member's", async () => {
  const { owner, member } = await office();
  const personal = { agentId: owner.user._id, audience: "user" } as const;
  await tell("unassigned", { companyId: owner.company._id });
  await tell("assigned", { companyId: member.company._id });
  await tell("owner's", { ...personal, recipientId: owner.user._id });
  await tell("member's", { ...personal, recipientId: member.user._id });
  // Same company, different tenant: this item must stay hidden from the member although the
  // company is assigned to them.
  await tell("former agent's", { agentId: new Types.ObjectId(), companyId: member.company._id });

  expect(await codes(owner.token)).toEqual(["owner's", "assigned", "unassigned"]);
  expect(await codes(member.token)).toEqual(["member's", "assigned"]);
  // Picks the "unassigned" item, which the member can't see. Marking it answers as if it didn't
  // exist.
  const hidden = (await get(owner.token, `?companyId=${owner.company.id}`)).items[0]?._id;
  expect((await post(member.token, `/${hidden}/read`)).body).toMatchObject({
    code: "NOTIF_NOT_FOUND",
  });

  // Nothing is written to the notification itself. Assigning the company is enough for its older
  // item to appear at the next read.
  await owner.company.set({ teamID: member.user._id }).save();
  expect(await codes(member.token)).toEqual(["member's", "assigned", "unassigned"]);
});

test("marks are per person, and the counts describe the whole open inbox", async () => {
  const { owner, member } = await office();
  const companyId = member.company._id;
  await tell("accepted", { companyId, channel: "hmrc.fps.accepted" });
  await tell("rejected", { companyId, channel: "hmrc.fps.rejected", severity: "critical" });
  await tell("birthday", { companyId, channel: "employee.nic", severity: "critical" });
  await tell("due", { companyId: owner.company._id });
  // The newest comes first, so the skipped element is "due" and the others follow in reverse order
  // of raising.
  const [, birthday, rejected, accepted] = (await get(owner.token)).items;

  // Three simultaneous requests must leave one mark, not three.
  await Promise.all([1, 2, 3].map(() => post(owner.token, `/${accepted?._id}/read`)));
  expect((await Notifications.findById(accepted?._id).lean())?.readBy).toHaveLength(1);
  // The limit of 1 shortens the items but not the numbers. Of four items one is read, which leaves
  // 3 unread. Open work is "rejected" and "due", in two companies; "accepted" and "birthday" don't
  // count, the latter despite being critical.
  expect(await get(owner.token, "?unread=1&limit=1")).toMatchObject({
    items: [{ code: "due", read: false }],
    unreadCount: 3,
    counts: { open: 2, urgent: 1, companies: 2 },
  });

  await post(owner.token, `/${rejected?._id}/dismiss`);
  expect(await get(owner.token)).toMatchObject({ unreadCount: 2, counts: { open: 1, urgent: 0 } });
  // The owner's dismissal doesn't touch the member's numbers. The member never sees "due", so
  // their 3 unread are the other items and their open work is "rejected" alone.
  expect(await get(member.token)).toMatchObject({ unreadCount: 3, counts: { open: 1, urgent: 1 } });

  // A cursor is the time in milliseconds, an underscore and the id. Marking up to "birthday"
  // includes it and leaves the newer "due" unread.
  const before = `${Date.parse(birthday?.raisedAt ?? "")}_${birthday?._id}`;
  await post(owner.token, "/read-all", { before });
  expect(await codes(owner.token, "?unread=1")).toEqual(["due"]);
});

test("pages and syncs neither skip nor repeat items of one millisecond; an escalation syncs again", async () => {
  const { token, user } = await signedIn("employer");
  const base = { agentId: user._id, audience: "company", channel: "deadline.eps" };
  // All 51 items share this millisecond, so only their ids can order them, and 51 is one more than
  // a sync page holds.
  const raisedAt = new Date(Date.now() - 60_000);
  const keys = Array.from({ length: 51 }, (_, index) => `k${index}`);
  // The "old" item is 25 hours old. The list has to show it, while a first sync looks back only 24
  // hours.
  await Notifications.insertMany([
    { ...base, code: "old", dedupeKey: "old", raisedAt: new Date(Date.now() - 25 * 3_600_000) },
    ...keys.map((key) => ({ ...base, code: key, dedupeKey: key, raisedAt })),
  ]);

  // A limit of 0 falls back to 30 items. The other 22 of the 52 fit on the next page, which
  // therefore has no cursor.
  const page = await get(token, "?limit=0");
  const rest = await get(token, `?limit=500&before=${page.nextCursor}`);
  expect([page.items.length, rest.nextCursor]).toEqual([30, null]);
  expect([...page.items, ...rest.items].map(({ code }) => code)).toEqual([
    ...keys.toReversed(),
    "old",
  ]);

  // Without `since`, the first sync returns 50 items, oldest first, and announces more; the second
  // returns the last one.
  const first = await get<InboxSync>(token, "/sync");
  const second = await get<InboxSync>(token, `/sync?since=${first.nextCursor}`);
  expect([first.more, second.more]).toEqual([true, false]);
  expect([...first.items, ...second.items].map(({ code }) => code)).toEqual(keys);
  const since = `/sync?since=${second.nextCursor}`;
  // With nothing new the cursor comes back unchanged, so a client can keep polling with it.
  expect(await get(token, since)).toMatchObject({ items: [], nextCursor: second.nextCursor });

  // All three keys already exist. A higher severity alone doesn't bring "k1" back, a higher stage
  // does so for "k2", and "k3" is resolved before it can be synced.
  await tell("k1", { agentId: user._id, severity: "warning" });
  await tell("k2", { agentId: user._id, stage: 2 });
  await tell("k3", { agentId: user._id, stage: 2 });
  await resolve({ agentId: user._id, dedupeKey: "k3" });
  expect(await codes(token, since)).toEqual(["k2"]);
});

test("preferences start switched on, and a change keeps the other switches", async () => {
  const { token } = await signedIn("team");
  const put = (body: object) => api.call("PUT", "/notifications/preferences", { token, body });
  const categories = { hmrc: true, deadlines: true, employees: true, reminders: true, chat: true };
  expect(await get(token, "/preferences")).toEqual({ desktop: true, sound: true, categories });
  // "support" isn't one of the categories and doesn't appear in the result. The second change
  // names only `chat`, so `sound` and `hmrc` must keep their earlier values.
  await put({ sound: false, categories: { hmrc: false, support: false } });
  expect((await put({ categories: { chat: false } })).body).toEqual({
    success: true,
    data: { desktop: true, sound: false, categories: { ...categories, hmrc: false, chat: false } },
  });
});

/**
 * A well-formed cursor, from which the rows below make broken ones: one digit short, or given
 * twice in the same query.
 */
const CURSOR = `1700000000000_${"a".repeat(24)}`;

test.each([
  ["GET", `/sync?since=${CURSOR.slice(1)}`, undefined, 400, "NOTIF_BAD_CURSOR"],
  ["GET", `?before=${CURSOR}&before=${CURSOR}`, undefined, 400, "NOTIF_BAD_CURSOR"],
  ["POST", "/read-all", { before: "yesterday" }, 400, "NOTIF_BAD_CURSOR"],
  ["GET", "?companyId=", undefined, 400, "NOTIF_BAD_COMPANY"],
  ["POST", "/abc/dismiss", {}, 404, "NOTIF_NOT_FOUND"],
  ["PUT", "/preferences", { sound: false, desktop: "no" }, 400, "NOTIF_BAD_PREFS"],
  ["PUT", "/preferences", { categories: null }, 400, "NOTIF_BAD_PREFS"],
  ["PUT", "/preferences", { categories: { hmrc: 1 } }, 400, "NOTIF_BAD_PREFS"],
])("%s %s with %j is refused and changes nothing", async (method, path, body, status, code) => {
  const { token, user } = await signedIn("agent");
  // Gives the account one unread item, so that a refused request which marked it after all would
  // show in the count.
  await tell("due", { agentId: user._id });
  const answer = await api.call(method, `/notifications${path}`, { token, body });
  expect(answer).toMatchObject({ status, body: { code } });
  expect((await get(token)).unreadCount).toBe(1);
  // Some refused bodies also have a valid `sound: false`; finding no stored preferences shows that
  // it wasn't saved on its own.
  expect(await NotificationPrefs.exists({ userId: user._id })).toBeNull();
});

test.each(["/notifications", "/dashboard/summary", "/announcements", "/presence/team"])(
  "%s answers 404 to a token whose account is gone",
  async (path) => {
    // The token is properly generated, but for an id that no account has.
    const token = await generateToken({ _id: new Types.ObjectId() });
    expect(await api.call("GET", path, { token })).toMatchObject({
      status: 404,
      body: { code: "USER_NOT_FOUND" },
    });
  },
);
