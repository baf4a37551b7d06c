/*
 * Tests the planning, alerting, catch-up and repair of reminders against a test database and a
 * test Redis. The tests save notes, events and tasks through their models, call `sync`,
 * `scanReminders` or `reconcileReminders`, and then compare the jobs in the queue with the
 * unresolved notifications. They share one database, one queue and the `consumer` variable, so
 * stored data is cleared before a test and the consumer closed after it. Jobs are processed only
 * once a test starts the consumer; until then they stay in the queue, where their times can be
 * read.
 */
import { Types } from "mongoose";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { startTestDatabase, type TestDatabase } from "../../../../test/database.ts";
import { eventually } from "../../../../test/eventually.ts";
import { makeTeamMember } from "../../../../test/people.ts";
import { startTestRedis, type TestRedis } from "../../../../test/redis.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { consume, type RunningConsumers } from "../../../platform/redis/consumers.ts";
import { closeQueues, connectionOf } from "../../../platform/redis/queues.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { Events } from "../../../records/office/events.ts";
import { Notes } from "../../../records/office/notes.ts";
import { Tasks } from "../../../records/office/tasks.ts";
import { alertProcessor } from "./alertProcessor.ts";
import { scanReminders } from "./catchUp.ts";
import { sync, syncSoon } from "./planReminder.ts";
import { reconcileReminders } from "./reconcileReminders.ts";
import { REMINDER_QUEUE, reminderQueue } from "./reminderQueue.ts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const agentId = new Types.ObjectId();
/**
 * Spread into notes, events and tasks alike. The agent is both the owner and the agent here; a
 * test for a team member overrides the owner's two fields.
 */
const owner = { ownerId: agentId, ownerType: "agent", agentId, title: "Call the bank" } as const;

let redis: TestRedis;
let database: TestDatabase;
let consumer: RunningConsumers | undefined;
const flushRedis = () => connectionOf(reminderQueue()).flushall();

// The order matters: the settings take the URL of the Redis that has just started, and the queue
// is first opened after they are loaded.
beforeAll(async () => {
  redis = await startTestRedis();
  loadTestSettings({ REDIS_URL: redis.url, REALTIME_REDIS: "off" });
  database = await startTestDatabase();
  await reminderQueue().waitUntilReady();
});
beforeEach(() => Promise.all([database.clear(), flushRedis()]));
// The optional call covers tests that run before any consumer was started.
afterEach(() => consumer?.close());
// The queues are closed first, while their Redis still runs.
afterAll(async () => {
  await closeQueues();
  await Promise.all([database.stop(), redis.stop()]);
});

/**
 * From this call on, jobs are processed in the background, so assertions about their effects have
 * to wait with `eventually`.
 */
function startConsumer(): void {
  consumer = consume([
    { logTag: "test", queue: REMINDER_QUEUE, processor: alertProcessor, options: {} },
  ]);
}

/**
 * Finished and failed jobs aren't listed, so an empty result means that nothing is left to run.
 */
const jobs = () => reminderQueue().getJobs(["delayed", "waiting", "active"]);
const jobTimes = async () => (await jobs()).map(({ data }) => data.at);
/**
 * A filter on null also matches notifications that have no `resolvedAt` field.
 */
const openItems = () => Notifications.find({ resolvedAt: null }).lean();
/**
 * Moves the delayed jobs to the waiting ones, so that a job runs before its time without a fake
 * clock.
 */
const runJobsNow = () => reminderQueue().promoteJobs();

/** Its first alert is at `at`, an hour before the note's time. */
const noteReminder = (at: number, repeat: 1 | 2 = 1) =>
  ({ enabled: true, date: new Date(at + HOUR), offset: "1h", repeat }) as const;
/**
 * The alert is due `offsetMinutes` before `startMs`.
 */
const makeEvent = (startMs: number, offsetMinutes: number) =>
  Events.create({
    ...owner,
    startDate: new Date(startMs),
    reminder: { enabled: true, offsetMinutes },
  });
/**
 * Makes a new user id at each call, so assigning a task again means another person.
 */
const assignee = () => ({ userId: new Types.ObjectId(), userType: "team" as const });
const makeTask = (dueMs: number) =>
  Tasks.create({ ...owner, dueDate: new Date(dueMs), assignee: assignee() });

test("a note has one job, that of its last save, and none once its reminder is off", async () => {
  const at = Date.now() + DAY;
  const note = await Notes.create({ ...owner, reminder: noteReminder(at) });
  await sync("note", note._id);
  // This isn't awaited, so its work may overlap the save and the `sync` below. Whichever finishes
  // last, one job may remain, with the new time.
  syncSoon("note", note._id);
  await note.set({ reminder: noteReminder(at + HOUR) }).save();
  await sync("note", note._id);
  expect(await jobTimes()).toEqual([at + HOUR]);

  await note.set({ reminder: { enabled: false } }).save();
  await sync("note", note._id);
  expect(await jobTimes()).toEqual([]);
  // The job list wouldn't show other keys left behind under this prefix, so Redis is asked
  // directly.
  expect(await connectionOf(reminderQueue()).keys("rem:*")).toEqual([]);
});

test("a job alerts a member under their agent, plans the repeat, and deleting the note resolves the item", async () => {
  const member = await makeTeamMember({ agentId });
  const doc = { ownerId: member._id, ownerType: "team" } as const;
  const at = Date.now() - MINUTE;
  // `doc` comes after `owner` and replaces the owner's id and type, while `agentId` stays: the
  // member owns the note, under their agent.
  const note = await Notes.create({ ...owner, ...doc, reminder: noteReminder(at, 2) });
  // The first alert was due a minute ago. With `after` one millisecond before it, that alert is
  // still the next one to plan.
  await sync("note", note._id, { after: at - 1 });
  startConsumer();
  // The first job has run and planned the second alert, half an hour after the first, which is 29
  // minutes from now.
  await eventually(async () => expect(await jobTimes()).toEqual([at + 30 * MINUTE]));
  // The job has already written the first alert, so the scan must not write it again.
  expect(await scanReminders()).toEqual({ fired: 0 });
  expect(await openItems()).toMatchObject([
    { agentId, recipientId: member._id, code: "noteReminder", seq: 1 },
  ]);

  await note.deleteOne();
  // The note can no longer be read, so the call says that it is gone and passes its owner along.
  await sync("note", note._id, { gone: true, doc });
  expect([await openItems(), await jobTimes()]).toEqual([[], []]);
});

test("an event's waiting job is replaced when only the lead time changes", async () => {
  const start = Date.now() + DAY;
  const event = await makeEvent(start, 15);
  await sync("event", event._id);
  // The start stays the same and the alert moves from 15 to 60 minutes before it, so a check of
  // the start alone would miss this change.
  await event.set("reminder.offsetMinutes", 60).save();
  await sync("event", event._id);
  expect(await jobTimes()).toEqual([start - HOUR]);
});

test("a job that runs too early writes nothing and delays itself to the record's present time", async () => {
  const start = Date.now() + DAY;
  const event = await makeEvent(start, 15);
  await sync("event", event._id);
  // No `sync` follows, so the queued job still has the time 15 minutes before the start, while the
  // record now asks for 5.
  await event.set("reminder.offsetMinutes", 5).save();
  await runJobsNow();
  startConsumer();
  await eventually(async () => {
    expect(await reminderQueue().getDelayed()).toMatchObject([
      { data: { at: start - 5 * MINUTE } },
    ]);
  });
  expect(await openItems()).toEqual([]);
});

test("an overdue task follows its assignee and its due day", async () => {
  const task = await makeTask(Date.now() - 3 * DAY);
  startConsumer();
  const alertsAssignee = async (seq: number) => {
    await sync("task", task._id);
    // Built anew at each call, so after a reassignment it expects the new assignee.
    const expected = [{ code: "taskOverdue", recipientId: task.assignee?.userId, seq }];
    await eventually(async () => {
      // Matching an array also checks its length, so exactly one item may be open.
      expect(await openItems()).toMatchObject(expected);
      expect(await jobs()).toEqual([]);
    });
  };
  await alertsAssignee(1);
  // A new title changes neither the assignee nor the due day, so the same alert stays and `seq`
  // remains 1.
  await task.set({ title: "Call the bank again" }).save();
  await alertsAssignee(1);
  // The next check finds one open item, that of the new assignee, so the former one's must be
  // closed.
  await task.set({ assignee: assignee() }).save();
  await alertsAssignee(2);

  // No job has to run for this: `sync` itself resolves the item before it returns.
  await task.set({ dueDate: new Date(Date.now() + 30 * DAY) }).save();
  await sync("task", task._id);
  expect(await openItems()).toEqual([]);
});

test("an alert goes when its note or event is moved, and comes back when it is moved back", async () => {
  const now = Date.now();
  const at = now - MINUTE;
  const note = await Notes.create({ ...owner, reminder: noteReminder(at) });
  // With a lead of 15 minutes, a start in 14 minutes puts the event's alert one minute ago, like
  // the note's.
  const start = now + 14 * MINUTE;
  const event = await makeEvent(start, 15);
  const codes = async () => (await openItems()).map(({ code }) => code).toSorted();
  const both = ["eventReminder", "noteReminder"];
  await scanReminders();
  expect(await codes()).toEqual(both);

  // Another lead time doesn't change when the event starts.
  await event.set("reminder.offsetMinutes", 5).save();
  // At 5 minutes the alert would be due in 9 minutes, yet the open item stays because the start
  // hasn't moved.
  await sync("event", event._id);
  await sync("note", note._id);
  expect(await codes()).toEqual(both);
  // The scan after the move back needs this lead: at 5 minutes the event's alert wouldn't be due
  // yet and only the note's would fire.
  await event.set("reminder.offsetMinutes", 15).save();

  // Counts from the original times and not from the last move, so `move(0)` puts both records
  // back.
  const move = async (by: number) => {
    await note.set({ reminder: noteReminder(at + by) }).save();
    await event.set({ startDate: new Date(start + by) }).save();
  };
  await move(6 * HOUR);
  await sync("event", event._id);
  await sync("note", note._id);
  expect(await codes()).toEqual([]);
  await move(0);
  // The alerts have the same times as the resolved ones, so a resolved item must not keep its
  // alert from being written again.
  expect(await scanReminders()).toEqual({ fired: 2 });
  expect(await codes()).toEqual(both);
  // A move whose sync was lost.
  await move(6 * HOUR);
  await scanReminders();
  expect(await codes()).toEqual([]);
});

test("the catch-up writes the last 24 hours once, tasks from 09:00, and survives a broken record", async () => {
  // Keeps the expected error out of the test output and records it for the check below.
  const errors = vi.spyOn(console, "error").mockImplementation(() => {});
  // In June the United Kingdom is an hour ahead of UTC, so this is 09:00 there, the hour from
  // which tasks are alerted.
  const now = Date.parse("2026-06-10T08:00:00Z");
  // Goes past the model, whose validation doesn't run on a direct insert, to store a `repeat` that
  // the scan can't handle.
  await Notes.collection.insertOne({
    ...owner,
    reminder: { ...noteReminder(now - HOUR), repeat: 1e10 },
  });
  // Its alert is 25 hours old and so outside the 24 hours; the next note's, at 23 hours, is
  // inside.
  await Notes.create({ ...owner, reminder: noteReminder(now - 25 * HOUR) });
  const note = await Notes.create({ ...owner, reminder: noteReminder(now - 23 * HOUR) });
  // The lead is 30 days and the start 29 days and 23 hours away, so the alert was due an hour ago.
  await makeEvent(now + 29 * DAY + 23 * HOUR, 30 * 24 * 60);
  // Due tomorrow, today and yesterday. The task due today gets no alert at this hour.
  const [, , overdue] = await Promise.all([1, 0, -1].map((days) => makeTask(now + days * DAY)));

  // At 08:59 local time just the note and the event fire; a minute later the two tasks follow.
  expect(await scanReminders({ now: now - MINUTE })).toEqual({ fired: 2 });
  expect(await scanReminders({ now })).toEqual({ fired: 2 });
  expect(await scanReminders({ now })).toEqual({ fired: 0 });
  expect(errors).toHaveBeenCalled();

  // Changes whose sync was lost.
  await note.deleteOne();
  await overdue?.set({ assignee: assignee() }).save();
  // The one new alert is for the overdue task's new assignee. The deleted note's item is resolved
  // in the same scan.
  expect(await scanReminders({ now })).toEqual({ fired: 1 });
  expect((await openItems()).map(({ code }) => code).toSorted()).toEqual([
    "eventReminder",
    "taskDueTomorrow",
    "taskOverdue",
  ]);
  expect(await Notifications.findOne({ code: "taskOverdue" })).toMatchObject({
    recipientId: overdue?.assignee?.userId,
  });
});

test("the reconciler restores the jobs of an emptied Redis, and leaves a due job alone", async () => {
  const now = Date.now();
  const note = await Notes.create({ ...owner, reminder: noteReminder(now - MINUTE, 2) });
  await Promise.all([makeEvent(now + DAY, 15), makeTask(now + 30 * DAY)]);
  // No consumer runs in this test, so the job for the alert of a minute ago stays in the queue.
  await sync("note", note._id, { after: now - HOUR });
  // The note's due alert is written and its job kept; the event and the task, never synced, get
  // the two new jobs.
  expect(await reconcileReminders({ now })).toEqual({ fired: 1, added: 2, checked: 3, failed: 0 });
  expect(await jobTimes()).toContain(now - MINUTE);

  await flushRedis();
  // The database still holds the note's first alert, so nothing fires, but all three records need
  // a job again.
  expect(await reconcileReminders({ now })).toEqual({ fired: 0, added: 3, checked: 3, failed: 0 });
  expect(await reconcileReminders({ now })).toMatchObject({ added: 0 });
});
