/** The audit records of calendar events. */
import type { Request } from "express";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import type { CalendarEvent } from "../../records/office/events.ts";
import type { Expanded } from "../shared/subject.ts";

type ExpandedEvent = Expanded<CalendarEvent>;
type EventNote = CalendarEvent["notes"][number];

/**
 * In UTF-16 units, as `slice` counts them: a note of 200 units keeps its first 80 in the audit
 * record, and a shorter one is kept whole.
 */
const PREVIEW_LENGTH = 80;

/**
 * The part that every record here shares. It reads nothing of the company but its id, so it takes
 * an event with or without its subject expanded.
 */
function entryOf(req: Request, { _id, title, company }: CalendarEvent | ExpandedEvent) {
  return { req, entity: { type: "Event", id: _id, name: title }, companyId: company?._id };
}

/**
 * Needs the expanded event, because the company's name comes from there. An event without a
 * company gets null.
 */
function summaryOf({ title, type, template, company }: ExpandedEvent) {
  return { title, type, template, companyName: company?.companyName ?? null };
}

function noteSummaryOf({ title }: CalendarEvent, { _id, note }: EventNote) {
  return { title, noteId: _id, notePreview: note.slice(0, PREVIEW_LENGTH) };
}

/**
 * The whole event goes into `after`, while `meta` repeats the main values in flat form. A missing
 * frequency or offset becomes null, so those keys are present even when recurrence or the reminder
 * is off.
 */
export function auditCreated(req: Request, event: ExpandedEvent) {
  const { priority, startDate, endDate, attendees, recurrence, reminder } = event;
  return auditLog({
    ...entryOf(req, event),
    action: ACTIONS.EVENT_CREATED,
    after: event,
    meta: {
      ...summaryOf(event),
      priority,
      startDate,
      endDate,
      attendeeCount: attendees.length,
      attendeeNames: attendees.map(({ userName }) => userName),
      recurrenceEnabled: recurrence.enabled,
      recurrenceFrequency: recurrence.frequency ?? null,
      reminderEnabled: reminder.enabled,
      reminderOffset: reminder.offsetMinutes ?? null,
    },
  });
}

export function auditUpdated(req: Request, before: ExpandedEvent, after: ExpandedEvent) {
  const action = ACTIONS.EVENT_UPDATED;
  return auditLog({ ...entryOf(req, after), action, before, after, meta: summaryOf(after) });
}

/**
 * A move changes nothing but the dates, so the old and new ones in `meta` replace full copies of
 * the event. That is why unexpanded events are enough here.
 */
export function auditMoved(req: Request, before: CalendarEvent, after: CalendarEvent) {
  return auditLog({
    ...entryOf(req, after),
    action: ACTIONS.EVENT_MOVED,
    meta: {
      title: after.title,
      previousStart: before.startDate,
      previousEnd: before.endDate,
      newStart: after.startDate,
      newEnd: after.endDate,
    },
  });
}

/**
 * The event is already gone from the collection when this is called, so `before` has to be the
 * copy that the deletion returned.
 */
export function auditDeleted(req: Request, before: ExpandedEvent, reason?: string) {
  const action = ACTIONS.EVENT_DELETED;
  return auditLog({ ...entryOf(req, before), action, before, reason, meta: summaryOf(before) });
}

export function auditNoteAdded(req: Request, event: CalendarEvent, note: EventNote) {
  const action = ACTIONS.EVENT_NOTE_ADDED;
  return auditLog({ ...entryOf(req, event), action, meta: noteSummaryOf(event, note) });
}

export function auditNoteDeleted(
  req: Request,
  event: CalendarEvent,
  note: EventNote,
  reason?: string,
) {
  // The author's name is read from the note itself, so the record shows whose note was removed.
  return auditLog({
    ...entryOf(req, event),
    action: ACTIONS.EVENT_NOTE_DELETED,
    reason,
    meta: { ...noteSummaryOf(event, note), deletedAuthorName: note.authorName },
  });
}
