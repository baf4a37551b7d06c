/** Two API processes and the worker, joined only by the database and Redis. */
import { once } from "node:events";
import { Redis } from "ioredis";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type ApiProcess, startApiProcess } from "../../test/apiProcess.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { eventually } from "../../test/eventually.ts";
import { startTestHmrc, type TestHmrc } from "../../test/hmrc.ts";
import { connect, disconnectAll } from "../../test/live.ts";
import { startTestStore, type TestStore } from "../../test/objectStore.ts";
import { makeUser, signedIn } from "../../test/people.ts";
import { startTestRedis, type TestRedis } from "../../test/redis.ts";
import {
  EMPLOYER_REFERENCES,
  payReportably,
  reportableEmployee,
} from "../../test/reportableRuns.ts";
import { spawnServer } from "../../test/serverProcess.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { answeredTicket } from "../../test/supportTickets.ts";
import { spawnWorker, type WorkerProcess } from "../../test/workerProcess.ts";
import { raise } from "../core/notifications/notify.ts";
import { CHANNEL as BRIDGE } from "../core/realtime/desktopBridge.ts";
import { CHANNEL as SUPPORT } from "../office/inbox/supportDelivery.ts";
import { scheduleQueue } from "../office/schedule/schedule.ts";
import { closeQueues } from "../platform/redis/queues.ts";
import { Users } from "../records/accounts/users.ts";
import { Notifications } from "../records/core/notifications.ts";
import { Files } from "../records/documents/files.ts";
import { CompanyTransfers } from "../records/transfers/companyTransfers.ts";
import { Notes } from "../records/office/notes.ts";
import { AdminPresenceStats } from "../records/office/presenceStats.ts";

let hmrc: TestHmrc;
let store: TestStore;
let redis: TestRedis;
let database: TestDatabase;
let one: ApiProcess;
let two: ApiProcess;
let worker: WorkerProcess;

/**
 * A function and not a constant, because the addresses exist only once `beforeAll` has run, and
 * `redis` is replaced by a later test.
 */
const settings = () => ({
  ...hmrc.settings,
  ...store.settings,
  MONGODB_URI: database.uri,
  REDIS_URL: redis.url,
});

/**
 * Also used to replace a killed worker. It reassigns `worker`, so `afterAll` kills the one that is
 * running at the end.
 */
async function startWorker(): Promise<void> {
  worker = spawnWorker(settings());
  await worker.ready();
}

/**
 * Opens a connection for one command and closes it whether the command succeeds or fails, so
 * nothing here holds on to a Redis that a test empties or stops.
 */
async function onRedis<T>(command: (client: Redis) => Promise<T>): Promise<T> {
  const client = new Redis(redis.url);
  return command(client).finally(() => client.disconnect());
}

beforeAll(async () => {
  [hmrc, store, redis] = await Promise.all([startTestHmrc(), startTestStore(), startTestRedis()]);
  // This process also needs the Redis address, since the tests add jobs through `scheduleQueue`.
  // The settings must be loaded before the database and the processes start, and the Redis address
  // is known only after the line above.
  loadTestSettings({ REDIS_URL: redis.url, REALTIME_REDIS: "off" });
  database = await startTestDatabase();
  const startApi = () => startApiProcess(database.uri, settings());
  [one, two] = await Promise.all([startApi(), startApi(), startWorker()]);
});
afterEach(disconnectAll);
afterAll(async () => {
  worker.child.kill("SIGKILL");
  // The queues hold connections from this process to Redis, so they are closed before Redis itself
  // stops.
  await Promise.all([one.kill(), two.kill(), closeQueues()]);
  await Promise.all([hmrc.stop(), store.stop(), redis.stop(), database.stop()]);
});

/**
 * A notification counts as open while its `resolvedAt` is null. One that was never raised gives
 * false too, so a test that waits for false must have raised it first.
 */
const isOpen = async (filter: object) =>
  (await Notifications.exists({ ...filter, resolvedAt: null })) !== null;

test("an accepted run reaches the owner and the company's member on either process, and nobody else", async () => {
  const owner = await signedIn("agent", { agentName: "Owner & Co", payeAgentIdCode: "AG-1" });
  const agentId = owner.user._id;
  const { token, company } = await signedIn("team", { agentId });
  // Owner and member sit on different processes, while the run is submitted to the first only. The
  // member's events therefore have to cross over.
  const audience = [await connect(one.url, owner.token), await connect(two.url, token)];
  // Two who must hear nothing: another team member of the same office, and the agent of a
  // different office.
  const others = [
    await connect(one.url, (await signedIn("team", { agentId })).token),
    await connect(two.url, (await signedIn("agent")).token),
  ];
  await company.set(EMPLOYER_REFERENCES).save();
  const { run } = await payReportably(company, "2026-10-27", [
    { employee: await reportableEmployee(company) },
  ]);
  // The deadline warning is raised up front so that there is something for the accepted submission
  // to resolve; the end of the test waits for that.
  const deadline = { dedupeKey: `fps.late:${company.id}:${run.id}` };
  await raise({ ...deadline, companyId: company._id, code: "fpsDueSoon", channel: "deadline.fps" });

  await one.call("POST", `/payroll/company/${company.id}/batch/${run.id}/submit`, {
    token,
    body: {},
  });
  // `orFail` throws while the notice doesn't exist yet, which makes `eventually` try again. Its id
  // is needed to recognise the event below.
  const notice = await eventually(() => Notifications.findOne({ code: "fpsAccepted" }).orFail());
  for (const client of audience) {
    await eventually(() => {
      expect(client.events("submission:update")).toContainEqual({
        type: "fps",
        id: run.id,
        companyId: company.id,
        status: "accepted",
      });
      expect(client.events("notification:new")).toContainEqual({
        item: { _id: notice.id, seq: 1 },
      });
    });
  }
  // Checked only after the audience has received its events, and after a flush. An empty list
  // straight after the submission would prove nothing, as an event could still be on its way.
  for (const client of others) {
    await client.flush();
    expect([...client.events("submission:update"), ...client.events("notification:new")]).toEqual(
      [],
    );
  }

  // The acceptance must also close the warning raised above, which may happen after the events
  // have arrived.
  await eventually(async () => expect(await isOpen(deadline)).toBe(false));
  // The run went to the first process, and the inbox and summary are read from the second, so they
  // can't come from the first one's memory.
  const inbox = await two.call("GET", "/notifications", { token });
  expect(JSON.stringify(inbox.body)).toContain("fpsAccepted");
  const summary = await two.call("GET", "/dashboard/summary", { token });
  // `failedParts` has to be empty as well, because a part of the summary that failed could
  // otherwise pass for one with nothing pending.
  expect(summary.body).toMatchObject({ data: { pendingPayrolls: { items: [] }, failedParts: [] } });
  expect(JSON.stringify(summary.body)).toContain('"category":"FPS"');
});

test("presence, the phone's bridge, support answers and dropped connections cross processes", async () => {
  const owner = await signedIn("agent");
  const member = await signedIn("team", { agentId: owner.user._id });
  const [ownerClient, memberClient] = [
    await connect(one.url, owner.token),
    await connect(two.url, member.token),
  ];
  // The first process is asked, though the member is connected to the second. Both must be shown
  // online before the rest of the test relies on their connections.
  await eventually(async () => {
    const { body } = await one.call("GET", "/presence/team", { token: owner.token });
    expect(body).toMatchObject({ data: { people: [{ state: "online" }, { state: "online" }] } });
  });

  const payload = { conversationId: "c", messageId: "m" };
  const message = { type: "chat", companyId: member.company.id, event: "chat:update", payload };
  await onRedis((client) => client.publish(BRIDGE, JSON.stringify(message)));
  await eventually(() => expect(memberClient.events("chat:update")).toEqual([payload]));
  await eventually(() => expect(ownerClient.events("chat:update")).toEqual([payload]));

  const ticket = await answeredTicket(owner.user._id, [{ state: "pending" }]);
  await onRedis((client) => client.publish(SUPPORT, ticket.id));
  await eventually(() => expect(ownerClient.events("notification:new")).toHaveLength(1));
  // Still exactly one, so neither the support answer nor a repeated delivery has added a second
  // chat event.
  expect(ownerClient.events("chat:update")).toHaveLength(1);

  // The removal is requested on the first process, and the member's socket is on the second. The
  // second must learn of it and drop the connection.
  await one.call("DELETE", `/team/member/${member.user.id}`, { token: owner.token });
  await eventually(() => expect(memberClient.socket.connected).toBe(false));
});

test("each schedule does its real work", async () => {
  const { token, user, company } = await signedIn("agent");
  const agentId = user._id;
  await connect(one.url, token);
  // The presence sample needs somebody online, so the test waits until the connection is recorded
  // in Redis before it runs any job.
  await eventually(async () =>
    expect(await onRedis((client) => client.exists(`pr:s:${user.id}`))).toBe(1),
  );
  // The run is paid but never submitted in this test, which gives the `companies` job a late
  // submission to report.
  await payReportably(company, "2026-10-01", [{ employee: await reportableEmployee(company) }]);
  // The id in this key is made up and belongs to no record created here. The notification is
  // raised so that `hmrc-sweep` has something to resolve.
  const problem = { dedupeKey: `fps.problem:${"a".repeat(24)}:rejected:1` };
  await raise({ ...problem, agentId, code: "fpsRejected", channel: "hmrc.fps.rejected" });
  // The alert is due one hour before `date`. With `date` set to now it was due an hour ago, so it
  // counts as missed and is left to the catch-up job.
  const reminder = { enabled: true, date: new Date(), offset: "1h", repeat: 1 } as const;
  await Notes.create({ ownerId: agentId, ownerType: "agent", title: "Missed", reminder });
  await answeredTicket(agentId, [{ state: "pending" }]);
  // 30 × 86,400,000 ms puts the creation 30 days back, with the address still unverified, so that
  // the cleanup takes the account.
  const unverified = await makeUser({
    emailVerifiedAt: null,
    createdAt: new Date(Date.now() - 30 * 86_400_000),
  });
  // Expired since 1970, so the sweep finds it overdue at any time the test runs.
  const overdueClaim = await CompanyTransfers.create({
    ref: "TR-2026-000001",
    flow: "to_agent",
    status: "unmatched",
    open: false,
    toAgentId: agentId,
    deadlines: { expiresAt: new Date(0) },
  });
  const abandonedUpload = await Files.create({
    agentId,
    ownerId: agentId,
    ownerType: "agent",
    pool: "pool",
    originalName: "abandoned.pdf",
    key: "pool/abandoned.pdf",
    createdAt: new Date(0),
  });

  // The keys are the jobs' names and the values tell whether the job's effect can be seen in the
  // database. A new schedule is covered by adding an entry, and by preparing above whatever it
  // should act on.
  const effects: Record<string, () => Promise<unknown>> = {
    companies: () => isOpen({ agentId, code: "fpsLateEasement" }),
    "hmrc-sweep": async () => !(await isOpen(problem)),
    "reminders-reconcile": () => isOpen({ agentId, code: "noteReminder" }),
    "presence-sample": () => AdminPresenceStats.exists({ "byTenant.tenantId": agentId }),
    "support-deliver": () => isOpen({ agentId, code: "supportReply" }),
    "transfers-sweep": () => CompanyTransfers.exists({ _id: overdueClaim._id, status: "expired" }),
    "unverified-cleanup": async () => !(await Users.exists({ _id: unverified._id })),
    "uploads-cleanup": () => Files.exists({ _id: abandonedUpload._id, status: "failed" }),
  };
  // One job at a time, each awaited until its effect shows. The name is part of the compared
  // object so that a failure says which job didn't do its work.
  for (const [name, hasHappened] of Object.entries(effects)) {
    await scheduleQueue().add(name, {});
    await eventually(async () =>
      expect({ name, done: Boolean(await hasHappened()) }).toEqual({ name, done: true }),
    );
  }
});

test("a reminder alerts once and not early, also when the worker was killed and Redis emptied", async () => {
  const { token, user } = await signedIn("agent");
  const client = await connect(two.url, token);
  // Creates a note whose alert is due in two seconds, and returns that moment. The event is an
  // hour after it and the offset is one hour, so the two cancel out: at + 3,600,000 ms − 1 h = at.
  async function remindSoon(): Promise<number> {
    const at = Date.now() + 2_000;
    const reminder = { enabled: true, date: new Date(at + 3_600_000), offset: "1h", repeat: 1 };
    const { status } = await one.call("POST", "/notes", {
      token,
      body: { title: "Call", reminder },
    });
    expect(status).toBe(201);
    return at;
  }
  // Checks the number of alerts so far and that none came before its time. The client has to have
  // received exactly one event for each time, so an alert sent twice fails as well.
  async function alerted(times: readonly number[]): Promise<void> {
    // A machine that stalls past the alert's time leaves it to the catch-up.
    await scheduleQueue().add("reminders-reconcile", {}, { delay: 20_000 });
    await eventually(() => expect(client.events("notification:new")).toHaveLength(times.length));
    const items = await Notifications.find({ agentId: user._id }).sort("raisedAt").lean();
    // Sorted by when they were raised, the notifications line up with `times`. Each must have
    // `seq` 1, meaning it was raised once, and a `raisedAt` no earlier than its due time.
    expect(
      items.map(({ seq, raisedAt }, index) => [seq, raisedAt.getTime() >= (times[index] ?? 0)]),
    ).toEqual(times.map(() => [1, true]));
  }

  const first = await remindSoon();
  await alerted([first]);

  // SIGKILL gives the worker no chance to tidy up. Its exit is awaited so that it can't handle the
  // second reminder.
  worker.child.kill("SIGKILL");
  await once(worker.child, "exit");
  const second = await remindSoon();
  // Emptied after the second reminder is saved, so whatever was queued for it is lost. The new
  // worker can then know of it only from the database.
  await onRedis((connection) => connection.flushall());
  await startWorker();
  // The first time is passed again because the restarted worker must not repeat the alert that was
  // already given.
  await alerted([first, second]);
});

test("while Redis is down requests still work, and on its return every connection gets one resync", async () => {
  const { token } = await signedIn("agent");
  const clients = [await connect(one.url, token), await connect(two.url, token)];
  await redis.stop();

  // The third client connects while Redis is down, so a new connection is covered as well as the
  // two that lived through the loss.
  clients.push(await connect(one.url, token));
  for (const path of [
    "/notifications",
    "/notifications/sync",
    "/dashboard/summary",
    "/announcements",
  ]) {
    expect((await one.call("GET", path, { token })).status).toBe(200);
  }
  const presence = await one.call("GET", "/presence/team", { token });
  expect(presence.body).toMatchObject({ data: { people: [{ state: "online" }] } });
  // Due tomorrow, so it can't alert during the test. Saving it shows that a note with a reminder
  // is accepted while its alert can't be queued.
  const reminder = {
    enabled: true,
    date: new Date(Date.now() + 86_400_000),
    offset: "1h",
    repeat: 1,
  };
  expect(
    (await one.call("POST", "/notes", { token, body: { title: "Call", reminder } })).status,
  ).toBe(201);
  // Nobody may have been told to resync yet. Otherwise the single one expected below might stem
  // from the loss and not from the return.
  expect(clients.flatMap((client) => client.events("resync"))).toEqual([]);

  // The same port is needed because the running processes were given the address at their start.
  // The variable is reassigned so that the next test and `afterAll` use the new server.
  redis = await startTestRedis(redis.port);
  await eventually(() =>
    expect(clients.map((client) => client.events("resync").length)).toEqual([1, 1, 1]),
  );
});

test("an API process with open sockets stops cleanly, and its people go offline", async () => {
  const { token, user } = await signedIn("agent");
  // A process of its own, since this test ends it and the shared ones are still needed.
  const { child, printed } = spawnServer("api", settings());
  // Until the process has printed its port the address contains "undefined" and the connection
  // fails, so `eventually` simply tries again.
  const client = await eventually(
    () => connect(`http://127.0.0.1:${/listening on port (\d+)/u.exec(printed())?.[1]}`, token),
    200,
  );
  const entries = () => onRedis((connection) => connection.hlen(`pr:s:${user.id}`));
  await eventually(async () => expect(await entries()).toBe(1));
  // The listener is in place before the signal is sent. Added after the exit, it could miss the
  // event and wait forever.
  const reason = new Promise((resolve) => {
    client.socket.once("disconnect", resolve);
  });

  child.kill("SIGTERM");
  // Code 0 and no signal: the process handled SIGTERM and left by itself. Had the signal ended it,
  // the pair would be null and "SIGTERM".
  expect(await once(child, "exit")).toEqual([0, null]);
  // Not "io server disconnect", after which the client would not reconnect by itself.
  expect(await reason).toBe("transport close");
  // Read once, without `eventually`: the entry must be gone by the time the process has exited,
  // and not merely run out some time later.
  expect(await entries()).toBe(0);
});
