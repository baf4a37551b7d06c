/** A private note: only its owner can read it. */
import type { PersonType } from "./account.ts";
import type { ExpandedSubject, Subject, Template, Timestamps } from "./workspace.ts";

export const NOTE_STATUSES = ["normal", "important", "attention"] as const;
export const REMINDER_OFFSETS = ["15m", "30m", "1h", "2h", "5h", "12h", "1d"] as const;
export const REMINDER_REPEATS = [1, 2, 3, 5] as const;
/** The longest title and description. */
export const NOTE_LIMITS = { title: 200, description: 5_000 } as const;

export type NoteStatus = (typeof NOTE_STATUSES)[number];
export type ReminderOffset = (typeof REMINDER_OFFSETS)[number];
export type ReminderRepeat = (typeof REMINDER_REPEATS)[number];

/** Switched on, it has all its fields; switched off, only `enabled`. */
export interface NoteReminder<Instant = string> {
  enabled: boolean;
  /** The moment that the alerts lead up to. */
  date?: Instant;
  /** How long before `date` the first alert falls. */
  offset?: ReminderOffset;
  /** The number of alerts, spread evenly over the offset. */
  repeat?: ReminderRepeat;
}

export interface Note<Id = string, Instant = string> extends Subject<Id>, Timestamps<Instant> {
  _id: Id;
  ownerId: Id;
  ownerType: PersonType;
  type: Template;
  title: string;
  description: string;
  status: NoteStatus;
  reminder: NoteReminder<Instant>;
}

export interface NoteView
  extends Omit<Note, "ownerId" | "ownerType" | keyof Subject>, ExpandedSubject {}
