/** The alerts of notes, events and tasks. Times are epoch milliseconds; `key` is the alert's inbox key. */
import type { EventReminder } from "@quorvex/contracts/calendarEvent";
import type { NoteReminder } from "@quorvex/contracts/note";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { ReminderAlertJob, TaskAlertKind } from "@quorvex/contracts/queueJobs";
import type { TaskStatus } from "@quorvex/contracts/task";
import { addDays } from "../calendar/days.ts";
import { DAY_MS, epochMs, londonDay, londonTime, MINUTE_MS } from "./londonTime.ts";
import {
  computeReminderSchedule,
  eventOccurrences,
  type RepeatingEvent,
} from "./reminderSchedule.ts";

/** A yearly event's next occurrence always lies inside it. */
const EVENT_HORIZON_MS = 400 * DAY_MS;
export const TASK_ACTIVE: readonly TaskStatus[] = ["todo", "inProgress"];
export const TASK_ALERT_HOUR = 9;
/** How long after its due time a task still alerts as overdue. */
export const OVERDUE_MS = 8 * DAY_MS;

interface Identified {
  _id: { toString(): string };
}
export interface RemindedNote extends Identified {
  reminder?: NoteReminder<Date | string> | null;
}
export interface RemindedEvent extends Identified, RepeatingEvent {
  reminder?: EventReminder | null;
}
export interface RemindedTask extends Identified {
  status: TaskStatus;
  dueDate?: Date | string | null;
  assignee?: { userId?: unknown } | null;
}

export interface NoteFire {
  at: number;
  key: string;
}
export interface EventFire extends NoteFire {
  /** The start of the occurrence. */
  occ: number;
}
/** A window from `at` up to, but not including, `until`. */
export interface TaskFire extends NoteFire {
  kind: TaskAlertKind;
  due: Day;
  until: number;
}

export function noteKey({ _id }: Identified, at: number): string {
  return `note:${_id.toString()}:${new Date(at).toISOString()}`;
}

export function eventKey({ _id }: Identified, occ: number): string {
  return `event:${_id.toString()}:${new Date(occ).toISOString()}`;
}

/** The start of the occurrence that an event's key names. */
export function occurrenceOf(key: string): number {
  return Date.parse(key.split(":").slice(2).join(":"));
}

export function taskKey({ _id }: Identified, kind: TaskAlertKind, due: Day): string {
  return `task:${_id.toString()}:${kind}:${due}`;
}

export function noteFires(note: RemindedNote): NoteFire[] {
  if (!note.reminder?.enabled) return [];
  const { date, offset, repeat } = note.reminder;
  const times = computeReminderSchedule(date, offset, repeat);
  return times.map((at) => ({ at, key: noteKey(note, at) }));
}

export function nextNoteFire(note: RemindedNote, afterMs: number): NoteFire | null {
  return noteFires(note).find(({ at }) => at > afterMs) ?? null;
}

/** The event's alerts after `afterMs`, up to and including `untilMs`. */
export function eventFires(event: RemindedEvent, afterMs: number, untilMs: number): EventFire[] {
  if (!event.reminder?.enabled) return [];
  const leadMs = Math.round(Math.max(0, event.reminder.offsetMinutes || 0) * MINUTE_MS);
  const starts = eventOccurrences(event, afterMs + leadMs + 1, untilMs + leadMs);
  return starts.map((occ) => ({ at: occ - leadMs, occ, key: eventKey(event, occ) }));
}

export function nextEventFire(event: RemindedEvent, afterMs: number): EventFire | null {
  return eventFires(event, afterMs, afterMs + EVENT_HORIZON_MS)[0] ?? null;
}

export function isEventFire(event: RemindedEvent, occ: number, at: number): boolean {
  return eventFires(event, at - 1, at).some((fire) => fire.occ === occ);
}

export function taskFires(task: RemindedTask): TaskFire[] {
  const dueMs = epochMs(task.dueDate);
  if (!TASK_ACTIVE.includes(task.status) || Number.isNaN(dueMs) || !task.assignee?.userId)
    return [];
  const due = londonDay(dueMs).ymd;
  const window = (kind: TaskAlertKind, daysFromDue: number, until: number): TaskFire => {
    const at = londonTime(addDays(due, daysFromDue), TASK_ALERT_HOUR);
    return { kind, due, at, until, key: taskKey(task, kind, due) };
  };
  return [
    window("taskDueTomorrow", -1, londonTime(due, 0)),
    window("taskOverdue", 1, dueMs + OVERDUE_MS),
  ];
}

export interface NextTaskOptions {
  /** Only the windows after this one. */
  firedKind?: TaskAlertKind;
  /** Only a window that hasn't started yet. */
  futureOnly?: boolean;
}

/** A window that is already open alerts at once. */
export function nextTaskFire(
  task: RemindedTask,
  nowMs: number,
  { firedKind, futureOnly }: NextTaskOptions = {},
): TaskFire | null {
  const windows = taskFires(task);
  const next = windows
    .slice(windows.findIndex(({ kind }) => kind === firedKind) + 1)
    .find(({ at, until }) => (futureOnly ? at : until) > nowMs);
  return next ? { ...next, at: Math.max(next.at, nowMs) } : null;
}

/** The same alert always gets the same job id. The queue refuses a colon in an id. */
export function jobIdOf({ kind, id, at, occ, taskKind, due }: ReminderAlertJob): string {
  return kind === "task" ? `task-${id}-${taskKind}-${due}` : `${kind}-${id}-${occ ?? at}`;
}
