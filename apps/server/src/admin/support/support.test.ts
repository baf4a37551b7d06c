/*
 * Sends requests to the support routes through a running admin API and checks the responses, the
 * audit rows and the signal that goes out over Redis. The API, Redis and one admin are started
 * once and shared by the tests. Tickets are deleted before each test, because the list and the
 * summary count the whole collection. Most tests store a ticket directly, act on it over HTTP and
 * read the result back the same way.
 */
import { once } from "node:events";
import { Redis } from "ioredis";
import { Types } from "mongoose";
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import {
  auditRowsOf,
  outcomeOf,
  startTestAdminApi,
  type TestAdmin,
  type TestAdminApi,
} from "../../../test/adminApi.ts";
import { storeTicket } from "../../../test/casework.ts";
import { eventually } from "../../../test/eventually.ts";
import { makeCompany, makeTeamMember, makeUser } from "../../../test/people.ts";
import { startTestRedis, type TestRedis } from "../../../test/redis.ts";
import { CHANNEL } from "../../office/inbox/supportDelivery.ts";
import { AdminUsers } from "../../records/admin/adminUsers.ts";
import {
  type SupportTicket,
  SupportTickets,
  type TicketReply,
} from "../../records/office/supportTickets.ts";
import * as redisClient from "../pipeline/redis.ts";

let api: TestAdminApi;
let redis: TestRedis;
let admin: TestAdmin;
// Redis starts first because the API needs its address as a setting. Vitest runs the returned
// function after the last test, and it stops the two in the opposite order.
beforeAll(async () => {
  redis = await startTestRedis();
  api = await startTestAdminApi({ REDIS_URL: redis.url });
  admin = await api.addAdmin("admin");
  return async () => {
    await api.stop();
    await redis.stop();
  };
});
beforeEach(async () => {
  await SupportTickets.deleteMany({});
});

const send = (method: string, path: string, body?: object) =>
  admin.call(method, `/support/tickets${path}`, body);
const read = async (path: string) => (await send("GET", path)).body.data;
/**
 * Not through `send`: the summary lies beside `/tickets`, not below it.
 */
const summary = async () => (await admin.call("GET", "/support/summary")).body.data;
/**
 * `Date.UTC` counts months from 0, so 4 is May: `day(2)` is noon UTC on 2 May 2026.
 */
const day = (number: number) => new Date(Date.UTC(2026, 4, number, 12));
/**
 * `isStaff` is left out unless it is true, so a customer's reply is stored without the field. The
 * list test searches its response for this message text.
 */
const replyOn = (number: number, isStaff?: boolean) =>
  ({ message: "Secret words", createdAt: day(number), ...(isStaff && { isStaff }) }) as TicketReply;

// A ticket is unread while a customer's word is newer than `staffSeenAt`; the same moment counts
// as seen, and a closed ticket doesn't count. The case with two replies has no `lastCustomerAt`,
// so the replies must decide. They are stored newest first: whoever took the last entry would get
// 1 May, before the mark of 2 May, and call the ticket read.
test.each<[string, Partial<SupportTicket>, boolean]>([
  ["never opened", {}, true],
  ["with an empty seen mark", { staffSeenAt: null }, true],
  ["opened, without the newer fields", { staffSeenAt: day(2) }, false],
  ["opened at the moment of the last word", { staffSeenAt: day(2), lastCustomerAt: day(2) }, false],
  ["reopened since", { staffSeenAt: day(2), lastCustomerAt: day(3) }, true],
  [
    "answered by an older main API",
    { staffSeenAt: day(2), replies: [replyOn(3), replyOn(1)] },
    true,
  ],
  ["answered by staff since", { staffSeenAt: day(2), replies: [replyOn(3, true)] }, false],
  ["closed and never opened", { status: "closed" }, false],
])("the item, the filter and the count agree on a ticket %s", async (_what, fields, unread) => {
  await storeTicket(fields);
  // The three answers are held to one expected value, so a change to the unread rule in one place
  // alone fails here. With a single ticket stored, true becomes a count of 1 and false 0.
  expect((await read("")).items[0].unread).toBe(unread);
  expect((await read("?unread=1")).total).toBe(Number(unread));
  expect((await summary()).unread).toBe(Number(unread));
});

describe("the list", () => {
  test("filters by every key, and carries no message text", async () => {
    const user = await makeUser({ agentName: "Wharfe Payroll" });
    const selfNamed = await makeUser();
    await makeCompany({ agentId: selfNamed._id, owner: true, companyName: "Aire Books" });
    const assignedTo = { id: new Types.ObjectId(admin.id), name: "Me" };
    // One second before the next ticket's date. The filter for 31 May has to find this one and
    // leave out the one at midnight, so `to` covers its whole day, in UTC.
    const lastSecond = new Date("2026-05-31T23:59:59Z");
    await storeTicket({ subject: "a+b", agentId: user._id, createdAt: lastSecond, assignedTo });
    await storeTicket({
      subject: "aab",
      priority: "high",
      createdAt: new Date("2026-06-01"),
      assignedTo: null,
    });
    await storeTicket({
      subject: "c",
      agentId: selfNamed._id,
      status: "answered",
      replies: [replyOn(2), replyOn(3, true)],
    });

    // The subjects expected for each query, in list order. `A%2BB` arrives as "A+B" and must find
    // only "a+b": as an unescaped pattern it would match "aab" instead. In `aire+b` the plus is a
    // space, and the match comes from the name of the account's own company. `assignee=none` finds
    // a stored null.
    const expected = {
      "": "aab a+b c",
      "status=answered": "c",
      "priority=high": "aab",
      [`agentId=${user.id}`]: "a+b",
      "assignee=me": "a+b",
      [`assignee=${admin.id}`]: "a+b",
      "assignee=none": "aab c",
      "from=2026-05-31&to=2026-05-31": "a+b",
      "waiting=true&status=answered": "",
      "waiting=1": "aab a+b",
      "q=A%2BB": "a+b",
      "q=wharfe": "a+b",
      "q=aire+b": "c",
      "limit=1&page=2": "a+b",
    };
    for (const [query, subjects] of Object.entries(expected)) {
      const { items } = await read(`?${query}`);
      const found = items.map(({ subject }: SupportTicket) => subject).join(" ");
      // The query is compared along with the result, so that a failure shows which one it was.
      expect({ query, found }).toEqual({ query, found: subjects });
    }
    const { items } = await read("");
    expect(items).toMatchObject([
      { accountName: null, accountType: null, replyCount: 0, lastFrom: "customer" },
      { accountName: "Wharfe Payroll", accountType: "agent" },
      { accountName: "Aire Books", replyCount: 2, lastFrom: "staff" },
    ]);
    // Searches the whole JSON, so message text is caught under whatever field it might appear.
    expect(JSON.stringify(items)).not.toMatch(/Secret words|Since Friday/u);
    // "c" was last answered by staff, so it isn't awaiting, yet it is unread because nobody has
    // opened it. `open` is 3 with "c" answered, so it counts more than the status of that name.
    expect(await summary()).toEqual({ unread: 3, awaiting: 2, open: 3, total: 3 });
  });

  // 31 February has the right form but is no real day, so checking the pattern alone would let it
  // through.
  test.each([
    ["from=2026-02-31", "From: a date as YYYY-MM-DD"],
    ["to=2026-05-31T10:00", "To: a date as YYYY-MM-DD"],
    ["status=done", "Status: open, pending, answered, closed"],
    ["priority=urgent", "Priority: low, medium, high"],
    ["assignee=you", "Invalid id"],
  ])("refuses %s", async (query, message) => {
    expect(await send("GET", `?${query}`)).toMatchObject({
      status: 400,
      body: { error: { message } },
    });
  });
});

test("the detail shows the owner's present address, or says that they are gone", async () => {
  const user = await makeUser({ companyTelephone: "0113" });
  const member = await makeTeamMember({ agentId: user._id });
  const stored = { ownerType: "team", ownerEmail: "old@example.com" } as const;
  // The ticket still holds the old address, but its `ownerId` leads to a member, whose present
  // address wins.
  expect(
    await read(`/${await storeTicket({ ...stored, agentId: user._id, ownerId: member._id })}`),
  ).toMatchObject({
    account: { phone: "0113", ticketCount: 1, companyId: null },
    owner: { email: member.email, status: "active" },
  });
  // Without an `ownerId` there is nobody to look up, so the stored address is shown and the owner
  // counts as deleted.
  expect(await read(`/${await storeTicket(stored)}`)).toMatchObject({
    account: null,
    owner: { email: "old@example.com", status: "deleted" },
  });
});

test("reading, marking seen, a note and an unchanged state leave the ticket's place in the list", async () => {
  const id = await storeTicket();
  // Kept for comparison after the three writes below, none of which may move it.
  const { updatedAt } = (await read(`/${id}`)).ticket;
  expect((await summary()).unread).toBe(1);
  await send("POST", `/${id}/seen`);
  await send("PATCH", `/${id}/status`, { status: "open" });
  expect(outcomeOf(await send("POST", `/${id}/notes`, { text: " Rang them " }))).toBe("201");
  // Marking the ticket seen clears the unread count, but a note is no answer, so the customer is
  // still waiting.
  expect(await summary()).toMatchObject({ unread: 0, awaiting: 1 });
  expect(await read(`/${id}`)).toMatchObject({
    ticket: { updatedAt },
    notes: [{ text: "Rang them" }],
  });
  // One row only: neither marking as seen nor setting the status it already has is audited.
  expect(await auditRowsOf(id)).toMatchObject([
    { action: "note", after: { preview: "Rang them" } },
  ]);
});

test("an answer is stored for delivery, signals the worker, and can close the ticket", async () => {
  const listener = new Redis(redis.url);
  onTestFinished(() => listener.disconnect());
  await listener.subscribe(CHANNEL);
  // The API's client has no offline queue, so a publish before it is ready fails at once and no
  // signal would arrive.
  await eventually(() => expect(redisClient.get()?.status).toBe("ready"));
  // Listens before the answer is sent, because Redis doesn't keep a published message for a late
  // listener.
  const signal = once(listener, "message");
  const id = await storeTicket();

  // The text is trimmed and its line break becomes "\n". It starts with "$" because MongoDB reads
  // such a string as a field path in an update pipeline; here it must be stored as written.
  const { body } = await send("POST", `/${id}/replies`, { message: " $a\r\nb ", status: "closed" });
  expect(body.data).toMatchObject({
    status: "closed",
    closedBy: admin.id,
    staffSeenAt: body.data.updatedAt,
  });
  expect(body.data.replies).toMatchObject([
    {
      message: "$a\nb",
      authorName: "Quorvex Support",
      adminName: "Admin 1",
      delivery: { state: "pending" },
    },
  ]);
  expect(await signal).toEqual([CHANNEL, id]);

  // 5,000 characters is the longest message allowed, and a null status counts as none given, which
  // makes the ticket "answered".
  const again = () => send("POST", `/${id}/replies`, { message: "x".repeat(5000), status: null });
  expect(outcomeOf(await again())).toBe("409 TICKET_CLOSED");
  const reopened = await send("PATCH", `/${id}/status`, { status: "open" });
  // Still one reply: the refused answer stored nothing. It has no audit row below either.
  expect(reopened.body.data).toMatchObject({
    closedAt: null,
    closedBy: null,
    replies: { length: 1 },
  });
  expect((await again()).body.data.status).toBe("answered");
  expect(await auditRowsOf(id)).toMatchObject([
    { action: "reply", after: { status: "closed" } },
    { action: "update", before: { status: "closed" }, after: { status: "open" } },
    { action: "reply", after: { preview: "x".repeat(80) } },
  ]);
});

test("an answer is stored although the signal fails", async () => {
  const log = vi.spyOn(console, "log");
  // Replaced on the prototype, because the API's client is made inside its own module.
  vi.spyOn(Redis.prototype, "publish").mockRejectedValue(new Error("Redis is down"));
  expect(outcomeOf(await send("POST", `/${await storeTicket()}/replies`, { message: "a" }))).toBe(
    "201",
  );
  // Polled, since the response doesn't wait for the failed signal to be logged.
  await eventually(() =>
    expect(log.mock.calls.join()).toContain("[support] delivery signal: Redis is down"),
  );
});

test("only an active admin can be assigned, and an empty assignee clears it", async () => {
  const id = await storeTicket();
  const assign = (adminId?: string | null) => send("PATCH", `/${id}/assignee`, { adminId });
  const [viewer, disabled] = [await api.addAdmin("viewer"), await api.addAdmin("admin")];
  await AdminUsers.updateOne({ _id: disabled.id }, { status: "disabled" });
  expect((await viewer.call("GET", "/support/assignees")).body.data).toEqual([
    { _id: admin.id, name: "Admin 1", email: admin.email, role: "admin" },
  ]);
  for (const other of [viewer, disabled])
    expect(outcomeOf(await assign(other.id))).toBe("400 INVALID_ASSIGNEE");
  // JSON drops an undefined field, so the first round sends an empty body. Each round assigns the
  // admin again, so that there is something to clear.
  for (const nobody of [undefined, null, ""]) {
    expect((await assign(admin.id)).body.data.assignedTo).toEqual({
      id: admin.id,
      name: "Admin 1",
    });
    expect((await assign(nobody)).body.data.assignedTo).toBeNull();
  }
  // Three rounds of assigning and clearing make six rows; the two refused assignments add none.
  expect(await auditRowsOf(id)).toHaveLength(6);
});

test.each([
  ["POST", "replies", { message: 1 }, "Message is required"],
  ["POST", "replies", { message: "x".repeat(5001) }, "Message: 1–5000 characters"],
  ["POST", "notes", { text: "  " }, "Note: 1–2000 characters"],
  ["PATCH", "status", {}, "Status: open, pending, answered, closed"],
  ["PATCH", "assignee", { adminId: "x" }, "Assignee id"],
  ["POST", "replies", { message: "a" }, "Ticket not found"],
  ["POST", "notes", { text: "a" }, "Ticket not found"],
  ["POST", "seen", {}, "Ticket not found"],
])("%s %s is refused (%#)", async (method, action, body, message) => {
  // The id is well formed but belongs to no ticket. Bad input is therefore refused for its own
  // reason, and only the valid bodies get as far as "Ticket not found".
  const { error } = (await send(method, `/${"a".repeat(24)}/${action}`, body)).body;
  // A validation error lists its problems in `details`, a missing ticket has only the error
  // itself. The array also demands exactly one problem.
  expect(error.details ?? [error]).toMatchObject([{ message }]);
});
