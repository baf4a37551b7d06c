import type { StarterPayload } from "@quorvex/contracts/requestPayloads";
import { type ClientRequestRow, REOPEN_WINDOW_MS } from "@quorvex/contracts/serviceRequest";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { type Bureau, makeBureau } from "../../../../test/bureau.ts";
import { failNext } from "../../../../test/failPoint.ts";
import { type LiveApi, startLiveApi } from "../../../../test/live.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import {
  makeLink,
  makeRequest,
  notifiedTypes,
  LONG_QUEUE_TIMEOUT,
  queuedJobs,
  refusalOf,
} from "../../../../test/phone.ts";
import { beforeNext } from "../../../../test/races.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { onCompanyTransfer, onCompanyTransferReverted } from "../../services/onCompanyTransfer.ts";
import { publishBatch } from "../../services/publication/publish.ts";
import {
  getForClient,
  listForClient,
  reopen,
  withdraw,
} from "../../services/requests/clientRequests.ts";
import { createRequest } from "../../services/requests/createRequest.ts";
import { addMessage } from "../../services/requests/messages.ts";
import { runReminder, runReminderJob, sweepReminders } from "../../services/requests/reminders.ts";
import { scopeFor } from "../../services/requests/scope.ts";
import { resolveAnswered } from "../../services/requests/waitingNotices.ts";
import { deleteAccount } from "../../api/me/deleteAccount.ts";

const NEXT_WEEK = { now: new Date(Date.now() + 7 * 86_400_000) };
const RESOLVED = { status: "resolved", resolution: { type: "no_change" } };

let api: LiveApi;
let bureau: Bureau;
let company: CompanyRecord;
let owner: MobileLink;

beforeAll(async () => {
  api = await startLiveApi(LONG_QUEUE_TIMEOUT);
});
beforeEach(async () => {
  await api.database.clear();
  bureau = await makeBureau(api);
  ({ company } = bureau.ann);
  owner = await makeLink({ companyId: company._id });
});
afterAll(() => api.stop());

const ask = async (link = owner) => {
  const question = { link, kind: "question", payload: { message: "When is payday?" } };
  return (await createRequest(question)).request;
};
const answer = (requestId: string, link = owner) =>
  addMessage({
    requestId,
    scope: scopeFor({ link }),
    authorKind: "client",
    actorLink: link,
    text: "Thanks",
  });
const desktopNotices = async () =>
  (await Notifications.find().sort({ code: 1 })).map(({ code }) => code);
const listed = async (query = "", person = bureau.owner) =>
  (await person.call("GET", `/requests${query}`)).body.data;

test("a request is opened, reminded, answered and applied", async () => {
  const employee = await makeEmployee(company);
  const payload = {
    fields: { pay: { type: "salary", annual: 32_000 } },
    effectiveDate: "2026-11-01",
  };
  const { request } = await createRequest({
    link: owner,
    kind: "change",
    employeeId: employee.id,
    payload,
    subject: "x".repeat(200),
  });
  const { id, ref } = request;
  expect(ref).toMatch(/^RQ-2610-\d{4}$/u);
  await expect
    .poll(() => queuedJobs(api.redis.url, "mobile-reminders"))
    .toMatchObject([{ id: `reminder-${id}`, data: { requestId: id } }]);
  await expect.poll(desktopNotices).toEqual(["request.new"]);
  const [row] = (await listed()).items;
  expect(row).toMatchObject({ id, unread: true, subject: "x".repeat(120) });

  expect(await runReminderJob({ requestId: id })).toEqual({ skipped: "not_due" });
  await failNext(Notifications, "update", { errorCode: 8_000 });
  expect(
    [
      await sweepReminders(NEXT_WEEK),
      await sweepReminders(NEXT_WEEK),
      await sweepReminders(NEXT_WEEK),
    ].map(({ reminded }) => reminded),
  ).toEqual([0, 1, 0]);
  expect(await desktopNotices()).toEqual(["request.new", "request.reminder"]);
  expect((await bureau.ann.call("GET", `/requests/${id}`)).body.data.request.payload).toEqual(
    payload,
  );
  expect((await listed()).items).toEqual([{ ...row, unread: false }]);

  const reply = await bureau.ann.call("POST", `/requests/${id}/messages`, { text: " From when? " });
  expect(reply.body.data).toMatchObject({
    status: "waiting_client",
    message: { authorName: "Ann Clerk", text: "From when?" },
  });
  expect(await listForClient({ link: owner, status: "open" })).toMatchObject([
    { id, unread: true },
  ]);
  expect((await answer(id)).status).toBe("in_progress");
  expect(await refusalOf(withdraw({ link: owner, requestId: id }))).toMatchObject({
    code: "REQUEST_BAD_TRANSITION",
  });

  const apply = () =>
    bureau.ann.call("POST", `/requests/${id}/apply-result`, { employeeId: employee.id });
  expect((await apply()).body.data.request.resolution).toMatchObject({
    type: "applied",
    by: bureau.ann.id,
    employeeId: employee.id,
  });
  expect((await apply()).status).toBe(409);
  await expect
    .poll(async () => (await notifiedTypes(owner)).toSorted())
    .toEqual(["request_reply", "request_status", "staff_change_done"]);
  expect(await getForClient({ link: owner, requestId: id })).toMatchObject({
    reopenable: true,
    employeeName: `Joan ${employee.lastName}`,
  });
  expect(await refusalOf(answer(id))).toMatchObject({ code: "MOBILE_REQUEST_CLOSED" });

  await reopen({ link: owner, requestId: id, text: "From October, please" });
  await apply();
  const changesDone = async () =>
    (await notifiedTypes(owner)).filter((type) => type === "staff_change_done");
  await expect.poll(changesDone).toHaveLength(2);
});

test("rows name whom they are about, for the office and for the employer", async () => {
  const joan = await makeEmployee(company, { firstName: "Joan", lastName: "Ward" });
  const stranger = await makeEmployee(bureau.ben.company, { firstName: "Not", lastName: "Ours" });
  await makeRequest(company, { kind: "leaver", employeeId: joan._id });
  await makeRequest(company, { kind: "leaver", employeeId: stranger._id });
  await makeRequest(company, {
    kind: "starter",
    payload: { firstName: "Ivy", lastName: "North", nino: "QQ123456C" } as StarterPayload,
  });
  await makeRequest(company, { kind: "support" });
  const names = { starter: ["Ivy North"], leaver: [undefined, "Joan Ward"], support: [undefined] };
  const namesIn = (rows: ClientRequestRow[]) =>
    Object.fromEntries(
      Object.keys(names).map((kind) => [
        kind,
        rows.filter((row) => row.kind === kind).map(({ employeeName }) => employeeName),
      ]),
    );
  expect(namesIn((await listed()).items)).toEqual(names);
  const rows = await listForClient({ link: owner });
  expect(namesIn(rows)).toEqual(names);
  expect(JSON.stringify(rows)).not.toContain("QQ123456C");
});

test("a deactivated company's request names it", async () => {
  await Companies.updateOne({ _id: company._id }, { status: "inactive" });
  const { id } = await ask();
  const { companyName } = company;
  expect((await listed()).items).toMatchObject([{ id, companyName }]);
  const { body } = await bureau.owner.call("GET", `/requests/${id}`);
  expect(body.data.request).toMatchObject({ companyName });
});

test("bad input stores nothing", async () => {
  const stranger = await makeEmployee(bureau.ben.company);
  const link = await makeLink({
    companyId: company._id,
    employeeId: (await makeEmployee(company))._id,
  });
  const { run } = await makePayRun(bureau.ben.company, {
    payDate: "2026-10-23",
    payrolls: [{ employee: stranger }],
  });
  const publicationId = (await publishBatch(run._id)).results[0]?.pubId;
  const query = { link, kind: "payslip_query", payload: { category: "hours", message: "Short?" } };
  const leaver = {
    link: owner,
    kind: "leaver",
    payload: { lastWorkingDay: "2026-10-30", reason: "resigned" },
  };
  const cases = [
    [{ ...leaver, link }, { code: "MOBILE_BAD_KIND" }],
    [{ ...leaver, payload: {} }, { fields: { lastWorkingDay: "required", reason: "invalid" } }],
    [leaver, { fields: { employeeId: "required" } }],
    [
      { ...leaver, employeeId: stranger.id, batchId: run.id },
      { fields: { employeeId: "invalid", batchId: "invalid" } },
    ],
    [query, { fields: { publicationId: "required" } }],
    [{ ...query, publicationId }, { status: 404 }],
  ] as const;
  for (const [input, refusal] of cases)
    expect(await refusalOf(createRequest(input))).toMatchObject(refusal);
  expect(await ServiceRequests.countDocuments()).toBe(0);
});

test("a Viewer sees and acts by its keys; a former employee can only read and withdraw", async () => {
  const viewer = await makeLink({ companyId: company._id, role: "viewer" });
  const question = await ask();
  const change = await makeRequest(company, {
    kind: "change",
    payload: { fields: { pay: { type: "salary", annual: 1 } }, effectiveDate: "2026-11-01" },
  });
  expect(await listForClient({ link: viewer })).toMatchObject([{ id: question.id }]);
  expect(await refusalOf(answer(question.id, viewer))).toMatchObject({
    status: 403,
    key: "act.requests",
  });
  const seen = await getForClient({
    link: { ...viewer, permissions: ["act.staffChanges"] },
    requestId: String(change._id),
  });
  expect(JSON.stringify(seen)).not.toContain("annual");

  const link = await makeLink({
    companyId: company._id,
    employeeId: (await makeEmployee(company))._id,
  });
  const { id } = await ask(link);
  expect(await refusalOf(getForClient({ link: owner, requestId: id }))).toMatchObject({
    status: 404,
  });
  await Employees.updateOne(
    { _id: link.employeeId },
    { leavingDetails: { status: true, dateOfLeaving: "2025-09-26" } },
  );
  expect([await refusalOf(ask(link)), await refusalOf(answer(id, link))]).toMatchObject([
    { status: 403 },
    { status: 403 },
  ]);
  const withdrawn = await withdraw({ link, requestId: id });
  expect(withdrawn.status).toBe("withdrawn");
  expect(await withdraw({ link, requestId: id })).toEqual(withdrawn);
});

test("what is sent again with the same id is stored once, also at the same moment", async () => {
  const times = <Result>(send: () => Promise<Result>) =>
    Promise.all(Array.from({ length: 4 }, send));
  const question = { link: owner, kind: "question", payload: { message: "When is payday?" } };
  const opened = await times(() => createRequest({ ...question, clientId: "request-1" }));
  const requestId = opened[0]?.request.id ?? "";
  expect(new Set(opened.map(({ request }) => request.id)).size).toBe(1);
  expect(opened.filter(({ isRepeat }) => isRepeat)).toHaveLength(3);
  await createRequest({ ...question, clientId: "request-2" });

  const reply = {
    requestId,
    scope: scopeFor({ link: owner }),
    authorKind: "client",
    actorLink: owner,
    text: "Thanks",
  } as const;
  await times(() => addMessage({ ...reply, clientId: "reply-1" }));
  await ServiceRequests.updateOne({ _id: requestId }, { status: "resolved", closedAt: new Date() });
  // The answer was lost, and the team has closed the request meanwhile.
  const again = await addMessage({ ...reply, text: "Thank you", clientId: "reply-1" });
  expect(again).toMatchObject({ isRepeat: true, message: { text: "Thanks" } });
  await times(() => reopen({ link: owner, requestId, text: "Still wrong", clientId: "reopen-1" }));
  const answerOfOffice = { text: "On Friday", clientId: "answer-1" };
  await times(() => bureau.owner.call("POST", `/requests/${requestId}/messages`, answerOfOffice));
  const stored = await ServiceRequests.find().sort({ _id: 1 }).lean();
  expect(stored.map(({ thread }) => thread.map(({ text }) => text))).toEqual([
    ["Thanks", "Still wrong", "On Friday"],
    [],
  ]);
  // The phone finds its own sends in the thread. The office doesn't need the ids.
  const seen = await getForClient({ link: owner, requestId });
  expect(seen.thread.map(({ clientId }) => clientId)).toEqual(["reply-1", "reopen-1", undefined]);
  const { body } = await bureau.owner.call("GET", `/requests/${requestId}`);
  expect(JSON.stringify(body)).not.toContain("reply-1");
});

test("a request takes 500 messages from both sides, and can still be withdrawn", async () => {
  const { id } = await ask();
  const thread = Array.from({ length: 499 }, () => ({ authorKind: "client", text: "And?" }));
  await ServiceRequests.updateOne({ _id: id }, { thread });
  await answer(id);
  expect(await refusalOf(answer(id))).toMatchObject({ status: 409, code: "REQUEST_FULL" });
  const reply = await bureau.owner.call("POST", `/requests/${id}/messages`, { text: "Friday" });
  expect(reply).toMatchObject({ status: 409, body: { code: "REQUEST_FULL" } });
  expect((await withdraw({ link: owner, requestId: id })).status).toBe("withdrawn");
});

test("a request reopens once within 14 days, and its second reminder alerts again", async () => {
  const { id: requestId } = await ask();
  const again = () => reopen({ link: owner, requestId, text: "Still wrong" });
  const close = (body: object = RESOLVED) =>
    bureau.owner.call("PATCH", `/requests/${requestId}`, body);
  expect(await refusalOf(again())).toEqual({ status: 409, code: "MOBILE_REOPEN_NOT_CLOSED" });
  await runReminder(requestId);
  const reminder = { code: "request.reminder" };
  await Notifications.updateOne(reminder, {
    readBy: [{ userId: bureau.owner.id, at: new Date() }],
  });
  expect([(await close({})).body.fields, (await close({ status: "resolved" })).status]).toEqual([
    { status: "required" },
    400,
  ]);
  await close();

  await ServiceRequests.updateOne(
    { _id: requestId },
    { closedAt: Date.now() - REOPEN_WINDOW_MS - 1 },
  );
  expect(await refusalOf(again())).toEqual({ status: 409, code: "MOBILE_REOPEN_EXPIRED" });
  await ServiceRequests.updateOne({ _id: requestId }, { closedAt: new Date() });
  expect((await again()).request).toMatchObject({
    status: "open",
    resolution: null,
    thread: [{ text: "Still wrong" }],
  });
  await sweepReminders(NEXT_WEEK);
  expect(await Notifications.find(reminder).lean()).toMatchObject([{ stage: 2, readBy: [] }]);
  await close();
  expect(await refusalOf(again())).toEqual({ status: 409, code: "MOBILE_REOPEN_ALREADY" });
  // The phone learns of each closing.
  await expect.poll(() => notifiedTypes(owner)).toEqual(["request_status", "request_status"]);
});

test("the notices that a request waits go with an answer, a closing, a withdrawal and a deleted account", async () => {
  const waiting = ["request.reminder", "request.reopened"];
  const open = async () =>
    (await Notifications.find({ code: waiting, resolvedAt: null }).sort({ code: 1 })).map(
      ({ code }) => code,
    );
  const reminded = async () => {
    const { id } = await ask();
    await runReminder(id);
    expect(await open()).toEqual(["request.reminder"]);
    return id;
  };
  const change = (id: string, body: object) => bureau.owner.call("PATCH", `/requests/${id}`, body);
  const reply = (id: string) =>
    bureau.owner.call("POST", `/requests/${id}/messages`, { text: "On Friday" });

  const answered = await reminded();
  await change(answered, { status: "in_progress" });
  await answer(answered);
  expect(await open()).toHaveLength(1);
  await reply(answered);
  expect(await open()).toEqual([]);

  await change(await reminded(), RESOLVED);
  expect(await open()).toEqual([]);

  await withdraw({ link: owner, requestId: await reminded() });
  expect(await open()).toEqual([]);

  await reminded();
  await deleteAccount(String(owner.accountId));
  expect(await open()).toEqual([]);

  const reopened = await ask();
  await change(reopened.id, RESOLVED);
  await reopen({ link: owner, requestId: reopened.id, text: "Still wrong" });
  await expect.poll(open).toEqual(["request.reopened"]);
  await runReminder(reopened.id);
  expect(await open()).toEqual(waiting);
  await reply(reopened.id);
  expect(await open()).toEqual([]);

  // The answer comes while the reminder is written.
  const overtaken = String((await makeRequest(company))._id);
  beforeNext(Notifications, "updateOne", () => reply(overtaken));
  await runReminder(overtaken);
  expect(await open()).toEqual([]);
});

test("notices of requests that were answered long ago are resolved, others stay", async () => {
  const [answered, waits] = [await ask(), await ask()];
  for (const { id } of [answered, waits]) await runReminder(id);
  await ServiceRequests.updateOne({ _id: answered.id }, { firstResponseAt: new Date() });
  expect(await resolveAnswered()).toBe(1);
  const left = await Notifications.find({ code: "request.reminder", resolvedAt: null }).lean();
  expect(left).toMatchObject([{ dedupeKey: `request.reminder:${waits.id}` }]);
});

test("a status change that loses a race changes nothing, while a message still lands", async () => {
  const { id } = await ask();
  beforeNext(ServiceRequests, "findOneAndUpdate", () => withdraw({ link: owner, requestId: id }));
  expect((await bureau.owner.call("PATCH", `/requests/${id}`, RESOLVED)).status).toBe(409);

  const second = await ask();
  beforeNext(ServiceRequests, "findOneAndUpdate", () =>
    withdraw({ link: owner, requestId: second.id }),
  );
  expect(
    (await bureau.owner.call("POST", `/requests/${second.id}/messages`, { text: "Hello" })).body
      .data.status,
  ).toBe("withdrawn");
});

test("a reference is found when nearly all or all of the month's four digits are taken", async () => {
  const taken = Array.from({ length: 9_999 }, (_, number) => ({
    ref: `RQ-2610-${String(number).padStart(4, "0")}`,
  }));
  await ServiceRequests.collection.insertMany(taken);
  expect((await ask()).ref).toBe("RQ-2610-9999");
  expect((await ask()).ref).toMatch(/^RQ-2610-[1-9]\d{4}$/u);
});

test("the inbox filters, counts and pages within the caller's scope, also when many rows have one time", async () => {
  const older = await makeRequest(bureau.ben.company, { kind: "support" });
  await ServiceRequests.updateOne(
    { _id: older._id },
    { updatedAt: new Date("2026-01-01") },
    { timestamps: false },
  );
  await Promise.all(Array.from({ length: 53 }, () => makeRequest(company)));
  await ServiceRequests.updateMany({ companyId: company._id }, { status: "in_progress" });
  const first = await listed();
  expect(first.items).toHaveLength(53);
  expect(await listed(`?cursor=${first.cursor}`)).toMatchObject({
    items: [{ id: String(older._id) }],
    cursor: null,
  });

  const path = `/requests/${first.items[0].id}`;
  await bureau.owner.call("PATCH", path, { assignedTo: bureau.ann.id });
  expect((await bureau.ann.call("GET", "/requests/counts")).body.data).toEqual({
    open: 53,
    mine: 1,
    unassigned: 52,
  });
  const pages = await Promise.all([
    listed("?assigned=me", bureau.ann),
    listed("?kind=support,nonsense&status=open"),
    listed("?status=closed"),
    listed(`?companyId=${company.id}`, bureau.ben),
  ]);
  expect(pages.map(({ items }) => items.length)).toEqual([1, 1, 0, 0]);
  const stranger = (await makeBureau(api)).owner;
  expect([
    (await bureau.ben.call("GET", path)).status,
    (await stranger.call("PATCH", path, RESOLVED)).status,
  ]).toEqual([404, 404]);
});

test("a transfer hands the requests over once, without reordering them, and a revert brings them back", async () => {
  const [open, closed, silent] = [await ask(), await ask(), await ask()];
  await answer(open.id);
  for (const { id } of [open, closed])
    await bureau.ann.call("POST", `/requests/${id}/messages`, { text: "On it" });
  await bureau.ann.call("PATCH", `/requests/${open.id}`, { assignedTo: bureau.ann.id });
  await bureau.ann.call("PATCH", `/requests/${closed.id}`, {
    ...RESOLVED,
    assignedTo: bureau.ann.id,
  });
  const times = async (person = bureau.owner) =>
    (await listed("", person)).items.map(({ updatedAt }: { updatedAt: string }) => updatedAt);
  const before = await times();

  const next = (await makeBureau(api)).owner;
  const move = {
    companyId: company._id,
    fromAgentId: bureau.owner.id,
    toAgentId: next.id,
    transferId: new Types.ObjectId(),
  };
  expect(await onCompanyTransfer(move)).toEqual({
    ok: true,
    chatsArchived: 0,
    requestsMoved: 3,
    ownersPushed: 1,
  });
  expect(await onCompanyTransfer(move)).toMatchObject({ requestsMoved: 0 });
  expect([await times(next), await times()]).toEqual([before, []]);
  const details = await Promise.all(
    [open, closed, silent].map(
      async ({ id }) => (await next.call("GET", `/requests/${id}`)).body.data.request,
    ),
  );
  expect(details).toMatchObject([
    { assignedTo: null, thread: [{ prevTeam: false }, { prevTeam: true, authorName: null }] },
    { assignedTo: bureau.ann.id, thread: [{ prevTeam: true, authorName: null }] },
    { thread: [] },
  ]);
  await next.call("POST", `/requests/${silent.id}/messages`, { text: "We'll look" });
  expect((await notifiedTypes(owner)).filter((type) => type === "transfer_update")).toHaveLength(1);
  expect(await onCompanyTransferReverted(move)).toEqual({
    ok: true,
    chatsRestored: 0,
    requestsMoved: 3,
  });
  const returned = await bureau.owner.call("GET", `/requests/${silent.id}`);
  expect(returned.body.data.request.thread).toMatchObject([{ prevTeam: true, authorName: null }]);
  expect(await onCompanyTransfer({ ...move, companyId: "nonsense" })).toMatchObject({ ok: false });
});
