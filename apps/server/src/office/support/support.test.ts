import type { TicketView } from "@quorvex/contracts/supportTicket";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { auditRowsOf, type Bureau, makeBureau, type Person } from "../../../test/bureau.ts";
import { putFile, startTestStore, type TestStore, uploadFile } from "../../../test/objectStore.ts";
import { beforeNext } from "../../../test/races.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { answerAsStaff } from "../../../test/staffAnswer.ts";
import { Files } from "../../records/documents/files.ts";
import { SupportTickets } from "../../records/office/supportTickets.ts";

let api: TestApi;
let store: TestStore;
let { owner, ann, ben } = {} as Bureau;
beforeAll(async () => {
  store = await startTestStore();
  api = await startTestApi(store.settings);
});
beforeEach(async () => {
  loadTestSettings(store.settings);
  ({ owner, ann, ben } = await makeBureau(api));
});
afterAll(() => Promise.all([api.stop(), store.stop()]));

const TICKET = { subject: "FPS rejected", description: "Error 7801" };

const tryOpen = (person: Person, fields: object = {}) =>
  person.call("POST", "/support/tickets", { ...TICKET, ...fields });

async function open(person: Person, fields: object = {}) {
  const { status, body } = await tryOpen(person, fields);
  expect(status).toBe(201);
  const ticket = body.data as TicketView;
  return { ticket, id: ticket._id, path: `/support/tickets/${ticket._id}` };
}

const reply = (person: Person, path: string, message: unknown = "Any news?") =>
  person.call("POST", `${path}/reply`, { message });

async function subjects(person: Person, query = "") {
  const { body } = await person.call("GET", `/support/tickets?${query}`);
  return (body.data.tickets as TicketView[]).map(({ subject }) => subject);
}

test("a long subject is cut, and an unknown category or priority gets the default", async () => {
  const fields = { subject: "s".repeat(250), description: ` ${"d".repeat(10_000)} ` };
  const { ticket } = await open(ann, { ...fields, category: "urgent", priority: "critical" });
  expect(ticket).toMatchObject({
    subject: "s".repeat(200),
    category: "other",
    priority: "medium",
    status: "open",
    ownerName: "Ann Clerk",
    lastReplyAt: null,
  });
});

test.each([
  [{ subject: ["FPS"] }, "SUPPORT_SUBJECT_REQUIRED"],
  [{ description: " " }, "SUPPORT_DESCRIPTION_REQUIRED"],
  [{ description: "d".repeat(10_001) }, "SUPPORT_TOO_LONG"],
  [{ attachments: "abc" }, "SUPPORT_ATTACHMENT_INVALID"],
  [{ attachments: [{ name: "no id" }] }, "SUPPORT_ATTACHMENT_INVALID"],
])("case %#: a bad ticket is refused", async (fields, code) => {
  expect(await tryOpen(owner, fields)).toMatchObject({ status: 400, body: { code } });
  expect(await subjects(owner)).toEqual([]);
});

test("tickets opened at once get different numbers, and each tenant starts at 1", async () => {
  const opened = await Promise.all([owner, ann, ben, owner, ann].map((person) => open(person)));
  const numbers = opened.map(({ ticket }) => ticket.ticketNo.replace(/^TKT-\d{4}-/u, ""));
  expect(numbers.toSorted()).toEqual(["0001", "0002", "0003", "0004", "0005"]);

  // With one ticket fewer, the count gives a number that is taken.
  await SupportTickets.deleteOne({ _id: opened[numbers.indexOf("0001")]?.id });
  expect((await open(owner)).ticket.ticketNo).toMatch(/-0006$/u);
});

test("only uploaded support files can be attached, by a team member only its own", async () => {
  const upload = async (
    { token }: Person,
    originalName: string,
    pool: "support" | "pool" = "support",
  ) => (await uploadFile(api, token, { pool, originalName }))._id;
  const [owners, anns, deleted] = [
    await upload(owner, "owner.txt"),
    await upload(ann, "ann.txt"),
    await upload(ann, "deleted.txt"),
  ];
  await Files.updateOne({ _id: deleted }, { deletedAt: new Date() });
  const pending = await putFile(api, ann.token, { pool: "support" });
  const inPool = await upload(ann, "pool.txt", "pool");
  const eleven = Array.from({ length: 11 }, () => anns);

  for (const attachments of [[owners], [deleted], [pending], [inPool], eleven]) {
    expect((await tryOpen(ann, { attachments })).body.code).toBe("SUPPORT_ATTACHMENT_INVALID");
  }
  const attachments = [{ fileId: anns, name: "forged.exe" }, owners, anns];
  expect((await open(owner, { attachments })).ticket.attachments).toEqual([
    { fileId: anns, name: "ann.txt", size: 9, mime: "text/plain" },
    { fileId: owners, name: "owner.txt", size: 9, mime: "text/plain" },
  ]);
});

test("a team member reaches only its own tickets, the owner all of the tenant", async () => {
  const owners = await open(owner, { subject: "a.b", category: "billing" });
  const anns = await open(ann, { subject: "axb" });
  expect(await subjects(ann)).toEqual(["axb"]);
  expect((await ann.call("GET", owners.path)).body.code).toBe("SUPPORT_TICKET_NOT_FOUND");
  expect((await reply(ann, owners.path)).status).toBe(404);
  expect((await ann.call("GET", "/support/tickets/abc")).status).toBe(404);
  expect((await reply(owner, anns.path)).status).toBe(200);
  expect(await subjects(owner, "search=A.B")).toEqual(["a.b"]);
  expect(await subjects(owner, "category=billing&status=odd")).toEqual(["a.b"]);
});

test.each([
  ["open", "open"],
  ["pending", "pending"],
  ["answered", "pending"],
] as const)("a reply to a ticket that is %s by then leaves it %s", async (stored, status) => {
  const { id, path } = await open(owner);
  beforeNext(SupportTickets, "findOneAndUpdate", () => answerAsStaff(id, stored));
  expect((await reply(owner, path, " $status ")).body.data).toMatchObject({
    status,
    replies: [{ isStaff: true }, { message: "$status", authorId: owner.id, isStaff: false }],
  });
  const ticket = await SupportTickets.findById(id).orFail().lean();
  const { createdAt, authorId } = ticket.replies[1] ?? {};
  expect(authorId).toBeInstanceOf(Types.ObjectId);
  expect(ticket).toMatchObject({ lastReplyAt: createdAt, lastCustomerAt: createdAt });
});

test("a reply that arrives just after a close is refused and doesn't reopen the ticket", async () => {
  const { id, path } = await open(owner);
  beforeNext(SupportTickets, "findOneAndUpdate", () =>
    SupportTickets.updateOne({ _id: id }, { status: "closed" }),
  );
  expect((await reply(owner, path)).body.code).toBe("SUPPORT_TICKET_CLOSED");
  expect(await SupportTickets.findById(id).lean()).toMatchObject({ status: "closed", replies: [] });
});

test("a ticket without its lists opens and takes a reply", async () => {
  const { id, path } = await open(ann);
  const _id = new Types.ObjectId(id);
  const remove = () =>
    SupportTickets.collection.updateOne({ _id }, { $unset: { replies: 1, attachments: 1 } });
  await remove();
  const whole = { ...TICKET, replies: [], attachments: [] };
  expect((await ann.call("GET", path)).body.data).toMatchObject(whole);
  const { tickets } = (await ann.call("GET", "/support/tickets")).body.data;
  expect(tickets).toMatchObject([whole]);
  expect((await reply(ann, path)).body.data).toMatchObject({
    attachments: [],
    replies: [{ message: "Any news?" }],
  });
  await remove();
  const closed = await ann.call("PATCH", `${path}/status`, { status: "closed" });
  expect(closed.body.data).toMatchObject({ status: "closed", replies: [] });
});

test("a ticket takes 500 replies, and can still be closed", async () => {
  loadTestSettings({ ...store.settings, SUPPORT_REPLIES_PER_10MIN: "1000" });
  const { id, path } = await open(ann);
  await reply(ann, path);
  const { replies } = await SupportTickets.findById(id).lean().orFail();
  const add = (count: number) =>
    SupportTickets.updateOne(
      { _id: id },
      { replies: Array.from({ length: count }, () => replies[0]) },
    );
  await add(499);
  expect((await reply(ann, path)).status).toBe(200);
  expect(await reply(ann, path)).toMatchObject({
    status: 409,
    body: { code: "SUPPORT_TICKET_FULL" },
  });
  expect((await ann.call("PATCH", `${path}/status`, { status: "closed" })).status).toBe(200);
});

test("only a real close or reopen is written and audited", async () => {
  const { id, path } = await open(owner);
  await answerAsStaff(id);
  const set = async (status: string) =>
    (await owner.call("PATCH", `${path}/status`, { status, reason: "Solved" })).body;

  expect((await set("pending")).message).toBe("Invalid status (open, closed)");
  expect(await set("open")).toMatchObject({ unchanged: true, data: { status: "answered" } });
  expect((await set("closed")).data.closedAt).toEqual(expect.any(String));
  expect((await set("closed")).unchanged).toBe(true);
  expect((await set("open")).data).toMatchObject({ status: "open", closedAt: null });
  expect((await auditRowsOf(id)).slice(1)).toMatchObject([
    { action: "support.ticket.closed", reason: "Solved", meta: { from: "answered", to: "closed" } },
    { action: "support.ticket-status.changed", meta: { from: "closed", to: "open" } },
  ]);
});

test("no route tells the customer anything about the administrators", async () => {
  const { id, path } = await open(owner);
  const { adminId } = await answerAsStaff(id);
  const answers = [
    await owner.call("GET", "/support/tickets"),
    await owner.call("GET", path),
    await reply(owner, path),
    await owner.call("PATCH", `${path}/status`, { status: "closed" }),
    await owner.call("PATCH", `${path}/status`, { status: "closed" }),
  ];
  for (const text of answers.map(({ body }) => JSON.stringify(body))) {
    expect(text).toContain("Quorvex Support");
    expect(text).not.toContain(adminId);
    expect(text).not.toMatch(/staffSeenAt|assignedTo|lastCustomerAt|closedBy|adminName|delivery/u);
  }
});

test("the limits count for each person, and an invalid setting gives the default", async () => {
  loadTestSettings({ SUPPORT_TICKETS_PER_HOUR: "2", SUPPORT_REPLIES_PER_10MIN: "2" });
  const [first, second] = [await open(ann), await open(ann)];
  expect((await tryOpen(ann)).body.code).toBe("SUPPORT_RATE_LIMITED");
  await open(ben);

  await answerAsStaff(first.id);
  const replies = [
    await reply(ann, first.path),
    await reply(ann, second.path),
    await reply(ann, first.path),
    await reply(owner, first.path),
  ];
  expect(replies.map(({ status }) => status)).toEqual([200, 200, 429, 200]);

  const defaults = loadTestSettings({
    SUPPORT_TICKETS_PER_HOUR: "0",
    SUPPORT_REPLIES_PER_10MIN: "abc",
  });
  expect(defaults).toMatchObject({ SUPPORT_TICKETS_PER_HOUR: 10, SUPPORT_REPLIES_PER_10MIN: 20 });
  await open(ann);
});
