/** Writes the inbox item of one personal reminder. Jobs and the catch-up use the same keys, so it alerts once. */
import type { PersonType } from "@quorvex/contracts/account";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { TaskAlertKind } from "@quorvex/contracts/queueJobs";
import { eventKey, noteKey, taskKey } from "@quorvex/rules/reminders/reminderNext";
import { raise, type RaiseResult } from "../../../core/notifications/notify.ts";
import { isoOrNull } from "../../../platform/isoTime.ts";
import type { Picked } from "../../../platform/database/pick.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Teams } from "../../../records/accounts/teams.ts";
import type { CalendarEvent } from "../../../records/office/events.ts";
import type { Note } from "../../../records/office/notes.ts";
import type { Task } from "../../../records/office/tasks.ts";

/**
 * Defines which fields of a note, an event and a task are needed for reminders, and turns such a
 * record into a call of `raise`. The lists serve both as the database selection in the sources and
 * as the basis of the record types, so a newly used field has to be added to its list first. The
 * dedupe key ties an item to its record, and later checks find and compare items by it.
 */
export const NOTE_FIELDS = ["title", "ownerId", "ownerType", "reminder"] as const;
export const EVENT_FIELDS = [
  "title",
  "ownerId",
  "ownerType",
  "agentId",
  "startDate",
  "recurrence",
  "reminder",
] as const;
export const TASK_FIELDS = ["title", "agentId", "status", "dueDate", "assignee"] as const;

export type RemindedNote = Picked<Note, (typeof NOTE_FIELDS)[number]>;
export type RemindedEvent = Picked<CalendarEvent, (typeof EVENT_FIELDS)[number]>;
export type RemindedTask = Picked<Task, (typeof TASK_FIELDS)[number]>;

/** Longer than any alert can be caught up, so an expired item is never written again. */
const PERSONAL = { audience: "user", ttlDays: 30 } as const;

/**
 * An owner who is not a team member is their own tenant. For a team member the result is null when
 * the team record is gone or names no agent.
 */
export async function agentOfOwner(ownerId: AnyId, ownerType: PersonType): Promise<AnyId | null> {
  if (ownerType !== "team") return ownerId;
  return (await Teams.findById(ownerId).select("agentId").lean())?.agentId ?? null;
}

/**
 * The tenant is passed in because a note holds just its owner.
 */
export function raiseNote(note: RemindedNote, agentId: AnyId, at: number): Promise<RaiseResult> {
  return raise({
    ...PERSONAL,
    agentId,
    recipientId: note.ownerId,
    recipientType: note.ownerType,
    channel: "reminder.note",
    code: "noteReminder",
    params: { title: note.title, at: isoOrNull(note.reminder.date) },
    link: "/notes",
    dedupeKey: noteKey(note, at),
  });
}

/**
 * `occurrence` is the start of this instance of the event, not the time of the alert, so the item
 * shows when the event begins.
 */
export function raiseEvent(event: RemindedEvent, occurrence: number): Promise<RaiseResult> {
  return raise({
    ...PERSONAL,
    agentId: event.agentId,
    recipientId: event.ownerId,
    recipientType: event.ownerType,
    channel: "reminder.event",
    code: "eventReminder",
    params: { title: event.title, at: isoOrNull(occurrence) },
    link: "/calendar",
    dedupeKey: eventKey(event, occurrence),
  });
}

/**
 * `kind` is the item's code and also goes into the key with the due day, so an overdue alert does
 * not share a key with another kind for that day.
 */
export function raiseTask(task: RemindedTask, kind: TaskAlertKind, due: Day): Promise<RaiseResult> {
  return raise({
    ...PERSONAL,
    agentId: task.agentId,
    recipientId: task.assignee?.userId,
    recipientType: task.assignee?.userType,
    channel: "reminder.task",
    severity: kind === "taskOverdue" ? "warning" : "info",
    code: kind,
    params: { title: task.title, due },
    link: "/tasks",
    dueDate: due,
    dedupeKey: taskKey(task, kind, due),
  });
}
