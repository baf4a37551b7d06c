/** Notes, events and tasks behind one interface, so that planning, jobs and catch-up are written once. */
import type { ReminderAlertJob, ReminderKind } from "@quorvex/contracts/queueJobs";
import { DAY_MS, londonDay } from "@quorvex/rules/reminders/londonTime";
import {
  type EventFire,
  eventFires,
  nextEventFire,
  nextNoteFire,
  nextTaskFire,
  occurrenceOf,
  type NextTaskOptions,
  type NoteFire,
  noteFires,
  OVERDUE_MS,
  TASK_ACTIVE,
  TASK_ALERT_HOUR,
  type TaskFire,
  taskFires,
} from "@quorvex/rules/reminders/reminderNext";
import { eventOccurrences } from "@quorvex/rules/reminders/reminderSchedule";
import type { QueryFilter } from "mongoose";
import type { RaiseResult } from "../../../core/notifications/notify.ts";
import { pick } from "../../../platform/database/pick.ts";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import type { Notification } from "../../../records/core/notifications.ts";
import { type CalendarEvent, Events } from "../../../records/office/events.ts";
import { type Note, Notes } from "../../../records/office/notes.ts";
import { type Task, Tasks } from "../../../records/office/tasks.ts";
import {
  agentOfOwner,
  EVENT_FIELDS,
  NOTE_FIELDS,
  raiseEvent,
  raiseNote,
  raiseTask,
  type RemindedEvent,
  type RemindedNote,
  type RemindedTask,
  TASK_FIELDS,
} from "./reminderItems.ts";

/**
 * Streams records from the database and wraps each in a `Reminded`, which works out its alerts
 * from the rules package. The filters in `SOURCES` make a rough selection; `nextAlert` and
 * `dueAlerts` then decide by exact times. An `Alert` carries the job to queue, the key to look for
 * and the write itself, so the worker and the catch-up produce the same item. A wrapped record is
 * a snapshot: read it again to see later edits.
 */
export const KINDS = ["note", "event", "task"] as const satisfies readonly ReminderKind[];

/** A note's or an event's alert is not written any later than this. */
const LATE_MS = DAY_MS;

/**
 * Both ends of the range are the same instant, so just an occurrence at that very time counts.
 */
const startsAt = (event: RemindedEvent, occurrence: number) =>
  eventOccurrences(event, occurrence, occurrence).length > 0;

export interface Alert {
  job: ReminderAlertJob;
  key: string;
  write(): Promise<RaiseResult>;
}

/**
 * A query that feeds `isCurrent` must select these fields; a task's check also reads
 * `recipientId`.
 */
export type ReminderItem = Pick<Notification, "agentId" | "dedupeKey" | "recipientId">;

export interface Reminded {
  id: string;
  /** The reminder is switched on, or the task is still open. */
  isLive: boolean;
  agentId(): Promise<AnyId | null>;
  nextAlert(after: number, options?: NextTaskOptions): Alert | null;
  /** The alerts that are due by `now + earlyMs` and not too old to write. */
  dueAlerts(now: number, earlyMs?: number): Alert[];
  /** Whether the item still describes the record, which may have been edited since. */
  isCurrent(item: ReminderItem): boolean;
}

interface Source {
  byIds(ids: readonly string[]): AsyncIterable<Reminded>;
  /** Records that may have an alert due now. */
  due(now: number): AsyncIterable<Reminded>;
  /** Records that may have an alert to come. */
  upcoming(now: number): AsyncIterable<Reminded>;
}

function remindedNote(note: RemindedNote): Reminded {
  const id = String(note._id);
  const agentId = () => agentOfOwner(note.ownerId, note.ownerType);
  const alertOf = ({ at, key }: NoteFire): Alert => ({
    job: { kind: "note", id, at },
    key,
    // The tenant is looked up at writing time. A missing one is returned as a result, not thrown,
    // so the alert job ends instead of being retried.
    async write() {
      const agent = await agentId();
      return agent ? raiseNote(note, agent, at) : { ok: false, reason: "no-agent" };
    },
  });
  return {
    id,
    isLive: note.reminder?.enabled,
    agentId,
    nextAlert(after) {
      const fire = nextNoteFire(note, after);
      return fire && alertOf(fire);
    },
    // With `now` at Tuesday 12:00 and `earlyMs` at 60,000, this takes alerts after Monday 12:00
    // and up to Tuesday 12:01. One at exactly Monday 12:00 is too old.
    dueAlerts: (now, earlyMs = 0) =>
      noteFires(note)
        .filter(({ at }) => at > now - LATE_MS && at <= now + earlyMs)
        .map(alertOf),
    // Compares with the keys the note yields now, so an item for a time since changed no longer
    // fits.
    isCurrent: ({ dedupeKey }) => noteFires(note).some(({ key }) => key === dedupeKey),
  };
}

function remindedEvent(event: RemindedEvent): Reminded {
  const id = String(event._id);
  const alertOf = ({ at, occ, key }: EventFire): Alert => ({
    job: { kind: "event", id, at, occ },
    key,
    write: () => raiseEvent(event, occ),
  });
  return {
    id,
    isLive: event.reminder?.enabled,
    agentId: async () => event.agentId,
    nextAlert(after) {
      const fire = nextEventFire(event, after);
      return fire && alertOf(fire);
    },
    // The window is handed to `eventFires` instead of filtering afterwards, because a repeating
    // event can have a long run of alerts.
    dueAlerts: (now, earlyMs = 0) => eventFires(event, now - LATE_MS, now + earlyMs).map(alertOf),
    // By its start alone: another lead time doesn't outdate an alert.
    isCurrent: ({ dedupeKey }) => startsAt(event, occurrenceOf(dedupeKey)),
  };
}

function remindedTask(task: RemindedTask): Reminded {
  const id = String(task._id);
  const alertOf = ({ at, kind, due, key }: TaskFire): Alert => ({
    job: { kind: "task", id, at, taskKind: kind, due },
    key,
    write: () => raiseTask(task, kind, due),
  });
  return {
    id,
    isLive: TASK_ACTIVE.includes(task.status),
    agentId: async () => task.agentId,
    // Tasks alone use the options; notes and events plan from `after`.
    nextAlert(after, options) {
      const fire = nextTaskFire(task, after, options);
      return fire && alertOf(fire);
    },
    // A task alert is bounded by its own `until`, not by `LATE_MS`. With `at` 1000, `until` 5000
    // and no early margin, it is due at 1000 and at 4999 but no longer at 5000.
    dueAlerts: (now, earlyMs = 0) =>
      taskFires(task)
        .filter(({ at, until }) => at <= now + earlyMs && now < until)
        .map(alertOf),
    // The key holds the due day but not the assignee.
    isCurrent: ({ dedupeKey, recipientId }) =>
      isSameId(recipientId, task.assignee?.userId) &&
      taskFires(task).some(({ key }) => key === dedupeKey),
  };
}

interface SourceSpec<T, Found> {
  read: (filter: QueryFilter<T>) => AsyncIterable<Found>;
  reminded: (record: Found) => Reminded;
  /** Null when no record can be due. */
  due: (now: number) => QueryFilter<T> | null;
  upcoming: (now: number) => QueryFilter<T>;
}

function sourceOf<T, Found>(spec: SourceSpec<T, Found>): Source {
  // A generator, so no query runs until someone iterates. A null filter yields nothing and skips
  // the database.
  async function* stream(filter: QueryFilter<T> | null): AsyncGenerator<Reminded> {
    if (!filter) return;
    for await (const record of spec.read(filter)) yield spec.reminded(record);
  }
  return {
    byIds: (ids) => stream({ _id: { $in: ids } }),
    due: (now) => stream(spec.due(now)),
    upcoming: (now) => stream(spec.upcoming(now)),
  };
}

const between = (from: number, to: number) => ({ $gte: new Date(from), $lte: new Date(to) });
const ENABLED = { "reminder.enabled": true };
/**
 * Uses the same status list as a task's `isLive`. In MongoDB, `$ne: null` also leaves out tasks
 * that lack the field.
 */
const ASSIGNED = { status: { $in: TASK_ACTIVE }, "assignee.userId": { $ne: null } };

/**
 * A repeating event passes whatever its start date, since its first day may be long past while
 * later ones are still to come.
 */
const eventsFrom = (from: number): QueryFilter<CalendarEvent> => ({
  ...ENABLED,
  $or: [{ "recurrence.enabled": true }, { startDate: { $gt: new Date(from) } }],
});

export const SOURCES: Readonly<Record<ReminderKind, Source>> = {
  note: sourceOf<Note, RemindedNote>({
    read: (filter) => pick(Notes, NOTE_FIELDS).find(filter).cursor(),
    reminded: remindedNote,
    due: (now) => ({ ...ENABLED, "reminder.date": between(now - LATE_MS, now + 2 * DAY_MS) }),
    upcoming: (now) => ({ ...ENABLED, "reminder.date": { $gt: new Date(now) } }),
  }),
  event: sourceOf<CalendarEvent, RemindedEvent>({
    read: (filter) => pick(Events, EVENT_FIELDS).find(filter).cursor(),
    reminded: remindedEvent,
    // No upper bound: an alert may come months before its event.
    due: (now) => eventsFrom(now - LATE_MS),
    upcoming: eventsFrom,
  }),
  task: sourceOf<Task, RemindedTask>({
    read: (filter) => pick(Tasks, TASK_FIELDS).find(filter).cursor(),
    reminded: remindedTask,
    // The hour is London's, not the server's. Before `TASK_ALERT_HOUR` the catch-up reads no tasks
    // at all.
    due: (now) =>
      londonDay(now).hour < TASK_ALERT_HOUR
        ? null
        : { ...ASSIGNED, dueDate: between(now - OVERDUE_MS, now + 2 * DAY_MS) },
    // Reaches back by `OVERDUE_MS` because a task whose due date has passed can still have its
    // overdue alert ahead.
    upcoming: (now) => ({ ...ASSIGNED, dueDate: { $gte: new Date(now - OVERDUE_MS) } }),
  }),
};

/**
 * Callers check the id first, as Mongoose throws when it can't cast one. Returning from inside the
 * loop also closes the stream after the first record.
 */
export async function readReminded(kind: ReminderKind, id: string): Promise<Reminded | null> {
  for await (const record of SOURCES[kind].byIds([id])) return record;
  return null;
}
