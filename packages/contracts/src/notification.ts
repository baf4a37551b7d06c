/** One item of an account's inbox. It holds no text: clients have one for each code, which the values fill. */
import type { PersonType } from "./account.ts";
import type { RecordId, StoredDate } from "./employee.ts";
import type { Day } from "./payPeriod.ts";

/** "company": for its owner and for the team member who looks after it. "user": for one person. */
export type NotificationAudience = "company" | "user";
export type NotificationSeverity = "info" | "warning" | "critical";

export type NotificationParam = string | number | boolean | null | (string | number)[];
export type NotificationParams = Record<string, NotificationParam>;

export interface NotificationMark<Id = RecordId, Instant = StoredDate> {
  userId: Id;
  at: Instant;
}

export interface Notification<Id = RecordId, Instant = StoredDate> {
  _id: Id;
  /** The account owner whose inbox holds it. */
  agentId: Id;
  audience: NotificationAudience;
  recipientId: Id | null;
  recipientType: PersonType | null;
  companyId: Id | null;
  /** Parted by points; the first part decides the reader's preferences. */
  channel: string;
  severity: NotificationSeverity;
  /** Grows as the condition gets worse. */
  stage: number;
  code: string;
  params: NotificationParams;
  /** Where a click leads in the desktop. */
  link: string | null;
  dueDate: Day | null;
  /** The condition that it tells of: one item for each, however often it is found. */
  dedupeKey: string;
  /** When it was last new to its readers. */
  raisedAt: Instant;
  /** How often it was new to them. */
  seq: number;
  /** Since when the condition is gone. */
  resolvedAt: Instant | null;
  /** Whose own doing it was: no alert for them. */
  actorId: Id | null;
  readBy: NotificationMark<Id, Instant>[];
  dismissedBy: NotificationMark<Id, Instant>[];
  expiresAt: Instant | null;
  createdAt: Instant;
  updatedAt: Instant;
}
