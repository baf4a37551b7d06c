/** An event in a tenant's calendar. */
import type {
  Authored,
  CompanyName,
  EmployeeName,
  Owned,
  Priority,
  Subject,
  Template,
  Timestamps,
} from "./workspace.ts";

export const EVENT_TYPES = ["meeting", "task", "reminder", "client", "other"] as const;
export const RECURRENCE_FREQUENCIES = ["daily", "weekly", "monthly", "yearly"] as const;
export const RECURRENCE_END_TYPES = ["never", "onDate", "afterCount"] as const;

export type EventType = (typeof EVENT_TYPES)[number];
export type RecurrenceFrequency = (typeof RECURRENCE_FREQUENCIES)[number];
export type RecurrenceEndType = (typeof RECURRENCE_END_TYPES)[number];

/** The longest texts and lists, and the largest numbers, that a request may bring. */
export const EVENT_LIMITS = {
  title: 500,
  description: 10_000,
  note: 5_000,
  notes: 500,
  attendees: 500,
  /** The name or the e-mail address of one of them. */
  attendee: 320,
  interval: 1_000,
  offsetMinutes: 366 * 24 * 60,
} as const;

/** Stored as the client names it: nobody is looked up. An attendee sent as text has only a name. */
export interface Attendee<Id = string> {
  userId?: Id | null;
  userType?: string;
  userName: string;
  email?: string | null;
}

/** A recurrence that is switched off holds only `enabled`. */
export interface Recurrence<Instant = string> {
  enabled: boolean;
  frequency?: RecurrenceFrequency;
  /** Every n-th day, week, month or year, counted from the start. */
  interval?: number;
  /** Weekly only: 0 is Monday, 6 is Sunday. Empty means the weekday of the start. */
  daysOfWeek?: number[];
  /** Monthly only. Absent means the day of the start. */
  dayOfMonth?: number;
  endType?: RecurrenceEndType;
  /** With "onDate": an occurrence may start up to one day after this instant. */
  endDate?: Instant;
  /** With "afterCount": the number of occurrences, the first included. */
  count?: number;
}

/** A reminder that is switched off holds only `enabled`. */
export interface EventReminder {
  enabled: boolean;
  /** How long before each occurrence the alert falls; 0 is at its start. */
  offsetMinutes?: number;
  notified?: boolean;
}

export interface EventNote<Id = string, Instant = string> extends Authored<Id> {
  _id: Id;
  note: string;
  createdAt: Instant;
}

export interface CalendarEvent<Id = string, Instant = string>
  extends Owned<Id>, Subject<Id>, Timestamps<Instant> {
  _id: Id;
  /** The tenant. */
  agentId: Id;
  type: EventType;
  priority: Priority;
  template: Template;
  title: string;
  description: string;
  /** For a recurring event, the start of the series. */
  startDate: Instant;
  /** Never compared with the start. */
  endDate: Instant | null;
  allDay: boolean;
  attendees: Attendee<Id>[];
  recurrence: Recurrence<Instant>;
  reminder: EventReminder;
  notes: EventNote<Id, Instant>[];
}

/** Some routes send the employee, or the company too, as a bare id. */
export interface EventView<Company = CompanyName, Employee = EmployeeName> extends Omit<
  CalendarEvent,
  "agentId" | "notes" | keyof Subject
> {
  company: Company | null;
  employee: Employee | null;
  notes: Omit<EventNote, "authorEmail">[];
}
