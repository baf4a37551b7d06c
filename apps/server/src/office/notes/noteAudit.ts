/** The audit records of notes. */
import type { Request } from "express";
import { fullName } from "../../core/audit/actor.ts";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import type { Note } from "../../records/office/notes.ts";
import type { Expanded } from "../shared/subject.ts";

type ExpandedNote = Expanded<Note>;

/** Notes are private, but colleagues can read the audit log: the note's text stays out of it. */
function snapshotOf({ description: _private, ...snapshot }: ExpandedNote) {
  return snapshot;
}

/**
 * The note's title goes into the log as the entity's name. Without a company, `companyId` is
 * undefined here, while `detailsOf` writes null.
 */
function entryOf(req: Request, note: ExpandedNote) {
  return {
    req,
    entity: { type: "Note", id: note._id, name: note.title },
    companyId: note.company?._id,
  };
}

function summaryOf({ type, title, company }: ExpandedNote) {
  return { noteType: type, title, companyName: company?.companyName ?? null };
}

/**
 * Ids become hex strings and missing values become null, so a note without a company or employee
 * still has these keys. `|| null` also turns an empty name into null.
 */
function detailsOf(note: ExpandedNote) {
  return {
    ...summaryOf(note),
    status: note.status,
    companyId: note.company?._id.toHexString() ?? null,
    employeeId: note.employee?._id.toHexString() ?? null,
    employeeName: fullName(note.employee) || null,
    reminderEnabled: note.reminder.enabled,
  };
}

export function auditCreated(req: Request, note: ExpandedNote): Promise<void> {
  // A reminder that is switched off holds `enabled: false` alone, so the other three fall back to
  // null.
  const { date = null, offset = null, repeat = null } = note.reminder;
  return auditLog({
    ...entryOf(req, note),
    action: ACTIONS.NOTE_CREATED,
    after: snapshotOf(note),
    meta: {
      ...detailsOf(note),
      reminderDate: date,
      reminderOffset: offset,
      reminderRepeat: repeat,
    },
  });
}

/**
 * `entryOf` takes the note as it is after the change, so a renamed note is logged under its new
 * title. A change to the description alone leaves no trace of the text in either snapshot.
 */
export function auditUpdated(req: Request, before: ExpandedNote, after: ExpandedNote) {
  return auditLog({
    ...entryOf(req, after),
    action: ACTIONS.NOTE_UPDATED,
    before: snapshotOf(before),
    after: snapshotOf(after),
    meta: summaryOf(after),
  });
}

export function auditDeleted(req: Request, note: ExpandedNote, reason?: string): Promise<void> {
  return auditLog({
    ...entryOf(req, note),
    action: ACTIONS.NOTE_DELETED,
    before: snapshotOf(note),
    reason,
    meta: { ...detailsOf(note), createdAt: note.createdAt },
  });
}
