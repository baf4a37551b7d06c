/** One item of an account's inbox. It holds no text: clients have a text for each code and fill in the parameters. */
import type { PersonType } from "./account.ts";
import type { RecordId, StoredDate } from "./employee.ts";
import type { Day } from "./payPeriod.ts";

/** "company": for its owner and for the team member who looks after it. "user": for one person. */
export type NotificationAudience = "company" | "user";
export type NotificationSeverity = "info" | "warning" | "critical";

/** What an item is about. `categoryOf` in the rules says which of the reader's alert switches holds for each. */
export type NotificationTopic =
  | "hmrc"
  | "deadline"
  | "employee"
  | "reminder"
  | "support"
  | "transfer"
  | "team"
  | "request"
  | "mobile";
export type NotificationChannel = `${NotificationTopic}.${string}`;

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
  /** A `NotificationChannel`, or one of a newer server. */
  channel: string;
  severity: NotificationSeverity;
  /** Grows as the condition gets worse. */
  stage: number;
  /** A `NotificationCode`, or one of a newer server. */
  code: string;
  params: NotificationParams;
  /** Where a click leads in the desktop. */
  link: string | null;
  dueDate: Day | null;
  /** Identifies the condition. There is one item for each key, however often the condition is detected. */
  dedupeKey: string;
  /** When the item last became unread for its readers. */
  raisedAt: Instant;
  /** How many times the item has become unread. */
  seq: number;
  /** When the condition ended. */
  resolvedAt: Instant | null;
  /** The user who caused the item; that user gets no alert. */
  actorId: Id | null;
  readBy: NotificationMark<Id, Instant>[];
  dismissedBy: NotificationMark<Id, Instant>[];
  expiresAt: Instant | null;
  createdAt: Instant;
  updatedAt: Instant;
}
