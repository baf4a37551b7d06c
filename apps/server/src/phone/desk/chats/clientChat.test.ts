import { EDIT_WINDOW_MS } from "@quorvex/contracts/chat";
import mongoose from "mongoose";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { type Bureau, makeBureau } from "../../../../test/bureau.ts";
import { connect, type LiveApi, startLiveApi } from "../../../../test/live.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { makeLink, notifiedTypes, refusalOf, switchAppsOn } from "../../../../test/phone.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { setLocal } from "../../../core/realtime/mobileEmit.ts";
import { ChatConversations } from "../../../records/office/chatConversations.ts";
import { ChatMessageLogs } from "../../../records/office/chatMessageLogs.ts";
import { ChatMessages } from "../../../records/office/chatMessages.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { Users } from "../../../records/accounts/users.ts";
import { installRawMobileGuard, rawGuardViolations } from "../../../records/rawMobileGuard.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import {
  deleteMessage,
  editMessage,
  messagesForLink,
  postMessage,
} from "../../services/chat/clientMessages.ts";
import {
  listForAccount,
  markRead,
  openConversation,
  relayTyping,
} from "../../services/chat/conversations.ts";
import { markUnmarkedChats } from "../../services/chat/unmarkedChats.ts";
import { onCompanyTransfer, onCompanyTransferReverted } from "../../services/onCompanyTransfer.ts";
import { createRequest } from "../../services/requests/createRequest.ts";

let api: LiveApi;
let bureau: Bureau;
let company: CompanyRecord;
let link: MobileLink;
let sentToPhones: { rooms: string[]; event: string }[];

const runAs = (QV_MOBILE_PROCESS: string) =>
  loadTestSettings({ REDIS_URL: api.redis.url, QV_MOBILE_PROCESS });

beforeAll(async () => {
  api = await startLiveApi();
});
beforeEach(async () => {
  bureau = await makeBureau(api);
  ({ company } = bureau.ann);
  link = await makeLink({ companyId: company._id, employeeId: (await makeEmployee(company))._id });
  sentToPhones = [];
  setLocal({
    to: (rooms) => ({
      emit: (event) => sentToPhones.push({ rooms, event }),
      disconnectSockets: () => {},
    }),
  });
});
afterEach(() => void runAs(""));
afterAll(() => api.stop());

const messagesOf = (conversationId: string) => `/chat/clients/${conversationId}/messages`;
const desktopList = async () =>
  (await bureau.ann.call("GET", `/chat/clients?companyId=${company.id}`)).body.data.conversations;

test("a phone's message is unread on the desktop, and the answer reaches the phone once", async () => {
  const first = await postMessage({ link, text: " Is my tax code right? ", clientId: "send-1" });
  const { conversationId } = first;
  expect(await postMessage({ link, text: "again", clientId: "send-1" })).toEqual({
    ...first,
    deduped: true,
  });
  const { firstName, lastName } = (await Employees.findById(link.employeeId)) ?? {};
  const employeeName = `${firstName} ${lastName}`;
  expect(await desktopList()).toMatchObject([
    { id: conversationId, kind: "client_employee", employeeName, unread: 1 },
  ]);
  expect((await bureau.ben.call("GET", messagesOf(conversationId))).status).toBe(404);
  expect(
    (await bureau.ann.call("POST", `/chat/clients/${conversationId}/read`, { seq: 9 })).body.data
      .readSeq,
  ).toBe(1);
  expect(await desktopList()).toMatchObject([{ unread: 0 }]);

  const send = (text: unknown) =>
    bureau.ann.call("POST", messagesOf(conversationId), { text, clientId: "answer-1" });
  const refused = [await send(1), await send(" "), await send("x".repeat(4_001))];
  expect(refused.map(({ body }) => body.code)).toEqual([
    "CHAT_TEXT_INVALID",
    "CHAT_TEXT_REQUIRED",
    "CHAT_TEXT_TOO_LONG",
  ]);
  expect([(await send("Yes")).status, (await send("Yes")).status]).toEqual([201, 200]);
  expect(sentToPhones.map(({ event }) => event)).toEqual([
    "chat:message",
    "chat:read",
    "chat:message",
    "notification:new",
  ]);
  expect((await listForAccount(link)).items).toMatchObject([{ id: conversationId, unread: 1 }]);
  expect(await messagesForLink({ link, conversationId })).toMatchObject({
    readSeqOther: 2,
    items: [
      { text: "Is my tax code right?", mine: true },
      { text: "Yes", mine: false },
    ],
  });
  const page = await bureau.ann.call("GET", `${messagesOf(conversationId)}?limit=-1&before=abc`);
  expect(page.body.data).toMatchObject({ readSeqOther: 1, messages: [{ seq: 2, mine: true }] });
});

test("a message of last night waits for the whole office until one of them has read it", async () => {
  const waiting = async (who: (typeof bureau)["ann"]) =>
    (await who.call("GET", "/chat/clients/waiting")).body.data.chats;
  const read = (seq: number) =>
    bureau.owner.call("POST", `/chat/clients/${conversationId}/read`, { seq });
  const { conversationId } = await postMessage({ link, text: "Is my tax code right?" });
  const chat = { conversationId, companyId: company.id };
  expect(await Promise.all([bureau.owner, bureau.ann, bureau.ben].map(waiting))).toEqual([
    [chat],
    [chat],
    [],
  ]);
  // What another phone of the client reads says nothing about the office.
  await markRead({ conversationId, accountId: link.accountId, seq: 1 });
  expect(await waiting(bureau.ann)).toEqual([chat]);
  await Companies.updateOne({ _id: company._id }, { status: "inactive" });
  expect(await waiting(bureau.owner)).toEqual([]);
  await Companies.updateOne({ _id: company._id }, { status: "active" });

  const ann = await connect(api.url, bureau.ann.token);
  await postMessage({ link, text: "Or is it the old one?" });
  await read(1);
  expect(await waiting(bureau.ann)).toEqual([chat]);
  await read(2);
  expect(await waiting(bureau.ann)).toEqual([]);
  await expect.poll(() => ann.events("chat:read")).toEqual([{ conversationId, seq: 2 }]);

  await postMessage({ link, text: "Hello?" });
  await bureau.owner.call("POST", messagesOf(conversationId), { text: "It is right." });
  expect(await waiting(bureau.ann)).toEqual([]);
});

test("messages that came under an earlier release wait too, unless they were read or are old", async () => {
  const chatOf = async (text: string) => {
    const employeeId = (await makeEmployee(company))._id;
    const other = await makeLink({ companyId: company._id, employeeId });
    return (await postMessage({ link: other, text })).conversationId;
  };
  const [unread, read, answered, old] = [
    await chatOf("Am I paid before Christmas?"),
    await chatOf("Thank you!"),
    await chatOf("Is it on a Friday?"),
    await chatOf("Thanks."),
  ];
  await markRead({ conversationId: read, userId: bureau.ann.id, seq: 1 });
  await bureau.ann.call("POST", messagesOf(answered), { text: "Yes." });
  await ChatConversations.updateOne({ _id: old }, { lastMessageAt: new Date("2026-01-05") });
  await ChatConversations.updateMany({}, { $unset: { awaitsOffice: true } });

  await markUnmarkedChats();
  const { chats } = (await bureau.ann.call("GET", "/chat/clients/waiting")).body.data;
  expect(chats).toEqual([{ conversationId: unread, companyId: company.id }]);
});

test("a phone process reaches the desktop's socket over the bridge, and reads companies only through their view", async () => {
  const [ann, ben] = [
    await connect(api.url, bureau.ann.token),
    await connect(api.url, bureau.ben.token),
  ];
  for (const [name, fields] of [
    ["companies", { agentId: 1, teamID: 1, mobileSettings: 1, status: 1 }],
    ["users", { type: 1, status: 1 }],
  ] as const)
    await mongoose.connection.createCollection(`mobile_v_${name}`, {
      viewOn: name,
      pipeline: [{ $project: fields }],
    });
  expect(installRawMobileGuard({ mode: "log" })).toEqual({
    installed: ["Companies", "Users", "Teams"],
    mode: "log",
  });
  expect(installRawMobileGuard({ mode: "throw" })).toEqual({ already: true });
  runAs("1");
  const { conversationId, message } = await postMessage({ link, text: "Hello" });
  await expect
    .poll(() => ann.events("chat:message"))
    .toEqual([{ conversationId, messageId: message.id, seq: 1, kind: "client" }]);
  await createRequest({ link, kind: "question", payload: { message: "Hello" } });
  await expect.poll(() => ann.events("notification:new")).toHaveLength(1);
  await relayTyping({ conversationId, accountId: link.accountId });
  await expect.poll(() => ann.events("chat:typing")).toEqual([{ conversationId }]);
  await ben.flush();
  expect(ben.events("chat:message")).toEqual([]);
  // This one process plays both sides: the two raw reads are those of the bridge's subscriber. The live server may
  // also write who is online.
  expect(rawGuardViolations().filter((text) => text.includes("'companies'"))).toEqual(
    [1, 2].map(() => expect.stringContaining("ham 'companies' findOne YASAK")),
  );
});

test("only a Viewer with the chat key takes part in the company's chat", async () => {
  const viewerWith = (...permissions: "act.chat"[]) =>
    makeLink({ companyId: company._id, role: "viewer", permissions });
  const [talker, silent] = [await viewerWith("act.chat"), await viewerWith()];
  const [one, other] = await Promise.all([
    openConversation({ link: talker }),
    openConversation({ link: talker }),
  ]);
  const conversationId = String(one._id);
  expect(other._id).toEqual(one._id);
  expect(await refusalOf(messagesForLink({ link: silent, conversationId }))).toMatchObject({
    status: 403,
  });
  expect(await refusalOf(messagesForLink({ link, conversationId }))).toMatchObject({ status: 404 });
  expect(await markRead({ conversationId, accountId: silent.accountId, seq: 1 })).toEqual({
    ok: false,
    code: "CHAT_NOT_FOUND",
  });
  await bureau.owner.call("POST", messagesOf(conversationId), { text: "Hours, please" });
  expect(await Promise.all([talker, silent, link].map(notifiedTypes))).toEqual([
    ["chat_message"],
    [],
    [],
  ]);

  await switchAppsOn(company, { chat: false });
  expect(await refusalOf(postMessage({ link: talker, conversationId, text: "Hi" }))).toMatchObject({
    code: "MOBILE_CHAT_OFF",
  });
  expect((await listForAccount(talker)).items).toEqual([]);
});

test("a client changes only its own message, for 15 minutes, and until 30 days after leaving", async () => {
  const { conversationId, message } = await postMessage({ link, text: "Frist" });
  const mine = { link, messageId: message.id };
  expect((await editMessage({ ...mine, text: "First" })).message).toMatchObject({
    text: "First",
    editedAt: expect.any(String),
  });
  expect([await deleteMessage(mine), await deleteMessage(mine)]).toEqual([
    { ok: true },
    { ok: true },
  ]);
  const logged = await ChatMessageLogs.find({ messageId: message.id }).sort({ _id: 1 }).lean();
  expect(logged).toMatchObject([{ before: "Frist" }, { before: "First" }]);

  const theirs = (await bureau.ann.call("POST", messagesOf(conversationId), { text: "Hello" })).body
    .data.message.id;
  const old = (await postMessage({ link, text: "Old" })).message.id;
  await ChatMessages.updateOne({ _id: old }, { createdAt: Date.now() - EDIT_WINDOW_MS - 1_000 });
  const refusals = [
    await refusalOf(editMessage({ ...mine, text: "Back" })),
    await refusalOf(deleteMessage({ link, messageId: theirs })),
    await refusalOf(deleteMessage({ link, messageId: old })),
  ];
  expect(refusals.map(({ code }) => code)).toEqual([
    "MOBILE_CHAT_DELETED",
    "MOBILE_CHAT_NOT_OWN",
    "MOBILE_CHAT_EDIT_WINDOW",
  ]);

  const leaveOn = (dateOfLeaving: string) =>
    Employees.updateOne({ _id: link.employeeId }, { leavingDetails: { dateOfLeaving } });
  await leaveOn("2026-09-26");
  await postMessage({ link, text: "On the 30th day" });
  await leaveOn("2026-09-25");
  expect((await messagesForLink({ link, conversationId })).conversation.archived).toBe(true);
  expect((await listForAccount(link)).items).toMatchObject([{ archived: false }]);
  expect(await refusalOf(postMessage({ link, text: "Too late" }))).toMatchObject({
    code: "MOBILE_CHAT_ARCHIVED",
  });
  await Employees.updateOne({ _id: link.employeeId }, { $unset: { leavingDetails: 1 } });
  expect((await messagesForLink({ link, conversationId })).conversation.archived).toBe(false);
});

test.each([
  [
    "a deactivated company",
    () => Companies.updateOne({ _id: company._id }, { status: "inactive" }),
  ],
  [
    "a deactivated account",
    () => Users.updateOne({ _id: bureau.owner.id }, { status: "inactive" }),
  ],
  ["an employer's account", () => Users.updateOne({ _id: bureau.owner.id }, { type: "employer" })],
])("%s has no chat, because no office could read it", async (_, end) => {
  const { conversationId, message } = await postMessage({ link, text: "I moved bank" });
  const earlier = await ChatConversations.create({
    kind: "client_employee",
    key: `client-emp:${String(link.employeeId)}:${"a".repeat(24)}`,
    tenantId: "a".repeat(24),
    companyId: company._id,
    employeeId: link.employeeId,
    archivedAt: new Date(),
  });
  await end();
  const mine = { link, messageId: message.id };
  const refusals = [
    await refusalOf(openConversation({ link })),
    await refusalOf(postMessage({ link, conversationId, text: "Off sick" })),
  ];
  expect(refusals.map(({ code }) => code)).toEqual(Array(2).fill("MOBILE_CHAT_OFF"));
  expect(await editMessage({ ...mine, text: "I moved" })).toMatchObject({
    message: { text: "I moved" },
  });
  expect(await deleteMessage(mine)).toEqual({ ok: true });
  expect((await messagesForLink({ link, conversationId })).conversation.archived).toBe(true);
  // What an earlier office wrote can still be found.
  expect((await listForAccount(link)).items).toMatchObject([{ id: earlier.id, archived: true }]);
});

test("a transfer archives the chat, which stays listed, and comes back to life when the company returns", async () => {
  const { conversationId } = await postMessage({ link, text: "Hello" });
  async function move(fromAgentId: string, toAgentId: string) {
    await Companies.updateOne({ _id: company._id }, { agentId: toAgentId });
    await onCompanyTransfer({ companyId: company._id, fromAgentId, toAgentId });
    return (await listForAccount(link)).items.map(({ id, archived }) => [id, archived]);
  }
  const next = (await makeBureau(api)).owner;
  expect(await move(bureau.owner.id, next.id)).toEqual([
    [null, false],
    [conversationId, true],
  ]);
  expect(await refusalOf(postMessage({ link, conversationId, text: "Hi" }))).toMatchObject({
    code: "MOBILE_CHAT_ARCHIVED",
  });
  expect((await next.call("GET", messagesOf(conversationId))).status).toBe(404);
  const fresh = (await postMessage({ link, text: "Hello, new team" })).conversationId;
  expect(await move(next.id, bureau.owner.id)).toEqual([
    [conversationId, false],
    [fresh, true],
  ]);
});

test("a reverted transfer archives the chat with the agent that loses the company again", async () => {
  const { conversationId } = await postMessage({ link, text: "Hello" });
  const next = (await makeBureau(api)).owner;
  const move = { companyId: company._id, fromAgentId: bureau.owner.id, toAgentId: next.id };
  await Companies.updateOne({ _id: company._id }, { agentId: next.id });
  await onCompanyTransfer(move);
  const lost = (await postMessage({ link, text: "Hello, new team" })).conversationId;
  const send = (text: string) => refusalOf(postMessage({ link, conversationId: lost, text }));

  await Companies.updateOne({ _id: company._id }, { agentId: bureau.owner.id });
  expect(await send("Before the chats have followed")).toMatchObject({
    code: "MOBILE_CHAT_ARCHIVED",
  });
  await onCompanyTransferReverted(move);
  expect(await send("Afterwards")).toMatchObject({ code: "MOBILE_CHAT_ARCHIVED" });
  expect((await listForAccount(link)).items.map(({ id, archived }) => [id, archived])).toEqual([
    [conversationId, false],
    [lost, true],
  ]);
  expect((await postMessage({ link, text: "Hello again" })).conversationId).toBe(conversationId);
});
