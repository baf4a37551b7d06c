/** Chat, reminders and support across real processes: two APIs and the worker. */
import { once } from "node:events";
import type { ReminderKind } from "@quorvex/contracts/queueJobs";
import { Redis } from "ioredis";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { type ApiProcess, startApiProcess } from "../../test/apiProcess.ts";
import { type Bureau, makeBureau, type Person } from "../../test/bureau.ts";
import { failNext } from "../../test/failPoint.ts";
import {
  markRead,
  numbersUpTo,
  openDirect,
  say,
  seedMessages,
  teamChatOf,
  trySend,
} from "../../test/chat.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { connect, disconnectAll, type LiveClient } from "../../test/live.ts";
import { startTestMail, type TestMail } from "../../test/mail.ts";
import { startTestStore, type TestStore, uploadFile } from "../../test/objectStore.ts";
import { startTestRedis, type TestRedis } from "../../test/redis.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { answerAsStaff } from "../../test/staffAnswer.ts";
import { spawnWorker, type WorkerProcess } from "../../test/workerProcess.ts";
import { SEND_LIMIT } from "../office/chat/chatLimits.ts";
import { reminderQueue } from "../office/inbox/reminders/reminderQueue.ts";
import { closeQueues } from "../platform/redis/queues.ts";
import { ChatMessages } from "../records/office/chatMessages.ts";

const WAIT = { timeout: 60_000 };
const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;

let database: TestDatabase;
let redis: TestRedis;
let mail: TestMail;
let store: TestStore;
let first: ApiProcess;
let second: ApiProcess;
let worker: WorkerProcess;
let { owner, ann, ben } = {} as Bureau;

beforeAll(async () => {
  [redis, mail, store] = await Promise.all([startTestRedis(), startTestMail(), startTestStore()]);
  const settings = { REDIS_URL: redis.url, ...mail.settings, ...store.settings };
  loadTestSettings(settings);
  database = await startTestDatabase();
  worker = spawnWorker({ ...settings, MONGODB_URI: database.uri });
  [first, second] = await Promise.all([
    startApiProcess(database.uri, settings),
    startApiProcess(database.uri, settings),
    worker.ready(),
  ]);
});
beforeEach(async () => {
  ({ owner, ann, ben } = await makeBureau(first));
});
afterAll(async () => {
  disconnectAll();
  const workerEnded = once(worker.child, "exit");
  worker.child.kill("SIGKILL");
  await Promise.all([first.kill(), second.kill(), workerEnded, closeQueues()]);
  await Promise.all([database.stop(), redis.stop(), mail.stop(), store.stop()]);
});

function onSecond(person: Person): Person {
  const { token } = person;
  return { ...person, call: (method, path, body) => second.call(method, path, { token, body }) };
}

async function inboxOf(person: Person, code: string) {
  const { body } = await person.call("GET", "/notifications");
  return (body.data.items as { code: string }[]).filter((item) => item.code === code);
}

const textsOf = (client: LiveClient, event: "chat:message" | "chat:update") =>
  client.events(event).map((payload) => ("message" in payload ? payload.message.text : null));

test("each person gets the live events of their own conversations only, and never a name", async () => {
  const [team, direct] = [await teamChatOf(owner), await openDirect(ann, owner)];
  const [annLive, annOtherWindow, ownerLive, benLive] = await Promise.all([
    connect(first.url, ann.token),
    connect(second.url, ann.token),
    connect(second.url, owner.token),
    connect(second.url, ben.token),
  ]);

  await new Promise((resolve) => {
    annLive.socket.emit("chat:typing", { conversationId: direct }, resolve);
  });
  const sent = await say(ann, direct, "Privat", { clientId: "send1" });
  const retry = await trySend(onSecond(ann), direct, { text: "Privat", clientId: "send1" });
  expect(retry).toMatchObject({ status: 200, body: { data: { message: sent } } });
  await ann.call("PATCH", `/chat/messages/${sent.id}`, { text: "Private" });
  await markRead(owner, direct, sent.seq);
  const refs = [{ kind: "company", id: ann.company.id }];
  const { id } = await say(ann, team, "For all", { refs });

  // The first API sent all events in order, so none is still on its way once the last has arrived.
  for (const client of [annLive, annOtherWindow, ownerLive]) {
    await expect.poll(() => textsOf(client, "chat:message"), WAIT).toEqual(["Privat", "For all"]);
    expect(textsOf(client, "chat:update")).toEqual(["Private"]);
    expect(client.events("chat:read")).toEqual([
      { conversationId: direct, userId: owner.id, seq: 1 },
    ]);
  }
  const typing = [{ conversationId: direct, userId: ann.id }];
  const clients = [annLive, annOtherWindow, ownerLive];
  expect(clients.map((client) => client.events("chat:typing"))).toEqual([[], typing, typing]);

  await expect
    .poll(() => benLive.events("chat:message"), WAIT)
    .toEqual([{ message: expect.objectContaining({ id, refs }) }]);
  const others = ["chat:update", "chat:read", "chat:typing"] as const;
  expect(others.flatMap((event) => benLive.events(event))).toEqual([]);

  const refsFor = async (person: Person) =>
    (await onSecond(person).call("GET", `/chat/messages/${id}`)).body.data.message.refs;
  expect(await refsFor(owner)).toEqual([{ ...refs[0], label: ann.company.companyName }]);
  expect(await refsFor(ben)).toEqual([{ ...refs[0], locked: true }]);
});

test("simultaneous sends on two processes can't pass the send limit together", async () => {
  const team = await teamChatOf(ann);
  // Dated ahead, so that they stay in the limit's window however slowly the test runs.
  const createdAt = new Date(Date.now() + DAY_MS);
  await seedMessages(ann, team, numbersUpTo(SEND_LIMIT.messages - 1), { createdAt });
  await failNext(ChatMessages, "insert", { blockConnection: true, blockTimeMS: 1_000 }, 2);
  const answers = await Promise.all(
    [ann, onSecond(ann)].map((sender) => trySend(sender, team, { text: "One more" })),
  );
  const accepted = answers.filter(({ status }) => status === 201);
  expect(answers.map(({ status }) => status)).toContain(429);
  expect(await ChatMessages.countDocuments({ text: "One more" })).toBe(accepted.length);
});

async function jobsOf(id: string) {
  return (await reminderQueue().getDelayed()).filter((job) => job.data.id === id);
}

/** Waits until the record's only waiting job is for this time. */
function plannedFor(id: string, atMs: number) {
  return vi.waitFor(async () => {
    const jobs = await jobsOf(id);
    expect(jobs.map(({ data }) => data.at)).toEqual([atMs]);
    return jobs[0];
  }, WAIT);
}

const iso = (ms: number) => new Date(ms).toISOString();

/** The request fields that put a record's alert at this time. */
const ALERT_AT = {
  note: (ms: number) => ({
    reminder: { enabled: true, date: iso(ms + 15 * MINUTE_MS), offset: "15m", repeat: 1 },
  }),
  event: (ms: number) => ({ startDate: iso(ms), reminder: { enabled: true, offsetMinutes: 0 } }),
} satisfies Partial<Record<ReminderKind, (ms: number) => object>>;

test.each([
  ["note", ""],
  ["event", "/move"],
] as const)("the alert of a %s follows its date and reaches its owner", async (kind, move) => {
  const nextWeek = Date.now() + 7 * DAY_MS;
  const created = await ann.call("POST", `/${kind}s`, {
    title: "Pay HMRC",
    ...ALERT_AT[kind](nextWeek),
  });
  const id = created.body.data._id as string;
  await plannedFor(id, nextWeek);

  // The worker accepts a job up to a minute early, so the test needn't wait for the alert's time.
  const soon = Date.now() + MINUTE_MS - 1_000;
  await ann.call("PATCH", `/${kind}s/${id}${move}`, ALERT_AT[kind](soon));
  await (await plannedFor(id, soon))?.promote();
  const inbox = (person: Person) => inboxOf(person, `${kind}Reminder`);
  await expect.poll(() => inbox(ann), WAIT).toMatchObject([{ params: { title: "Pay HMRC" } }]);
  expect(await inbox(owner)).toEqual([]);

  await ann.call("DELETE", `/${kind}s/${id}`);
  await expect.poll(() => inbox(ann), WAIT).toEqual([]);
});

test("the alert of a task follows its due date and reaches its assignee", async () => {
  const task = { title: "Pay HMRC", assignee: { userId: ben.id }, dueDate: "2099-07-10" };
  const id = (await owner.call("POST", "/tasks", task)).body.data._id as string;
  await plannedFor(id, Date.parse("2099-07-09T09:00+01:00"));

  await owner.call("PATCH", `/tasks/${id}`, { dueDate: iso(Date.now() - 3 * DAY_MS) });
  await expect.poll(() => inboxOf(ben, "taskOverdue"), WAIT).toHaveLength(1);
  expect(await jobsOf(id)).toEqual([]);
  expect(await inboxOf(owner, "taskOverdue")).toEqual([]);

  await owner.call("DELETE", `/tasks/${id}`);
  await expect.poll(() => inboxOf(ben, "taskOverdue"), WAIT).toEqual([]);
  expect(await inboxOf(ben, "taskAssigned")).toHaveLength(1);
});

test("a staff answer to a ticket with a file reaches its owner as a notice and a mail", async () => {
  const file = await uploadFile(first, ann.token, { pool: "support", originalName: "error.txt" });
  const { body } = await onSecond(ann).call("POST", "/support/tickets", {
    subject: "FPS rejected",
    description: "See the file",
    attachments: [file._id],
  });
  const { _id, ticketNo, ownerEmail, attachments } = body.data;
  expect(attachments).toMatchObject([{ name: "error.txt" }]);

  await answerAsStaff(_id as string);
  const publisher = new Redis(redis.url);
  await publisher.publish("quorvex:support-deliver", _id as string);
  publisher.disconnect();

  expect((await mail.next(ownerEmail as string)).subject).toContain(ticketNo);
  await expect
    .poll(() => inboxOf(ann, "supportReply"), WAIT)
    .toMatchObject([{ link: `/support?ticket=${_id}` }]);
  expect(await inboxOf(owner, "supportReply")).toEqual([]);
});
