/** The signed-in person's inbox and alert preferences. */
import type { Notification } from "../notification.ts";
import { route, type Success } from "./route.ts";

/** A position in a list ordered by time and id: 13 digits of epoch milliseconds, "_", the record id. */
export type TimeIdCursor = string;

export interface NotificationView extends Pick<
  Notification<string, string>,
  | "_id"
  | "channel"
  | "severity"
  | "stage"
  | "code"
  | "params"
  | "link"
  | "dueDate"
  | "companyId"
  | "raisedAt"
  | "seq"
  | "actorId"
> {
  read: boolean;
}

/** Open deadlines and HMRC problems in the whole inbox. */
export interface InboxCounts {
  open: number;
  urgent: number;
  companies: number;
}

export interface UnreadCount {
  unreadCount: number;
}

export interface InboxPage extends UnreadCount {
  /** Newest first. */
  items: NotificationView[];
  counts: InboxCounts;
  nextCursor: TimeIdCursor | null;
}

export interface InboxSync extends UnreadCount {
  /** New, escalated and reopened items, oldest first. */
  items: NotificationView[];
  counts: InboxCounts;
  serverTime: string;
  nextCursor: TimeIdCursor;
  /** Sync again from `nextCursor`. */
  more: boolean;
}

export const PREFERENCE_CATEGORIES = [
  "hmrc",
  "deadlines",
  "employees",
  "reminders",
  "chat",
] as const;
export type PreferenceCategory = (typeof PREFERENCE_CATEGORIES)[number];

/** Preferences only decide which items pop up as alerts; the inbox always shows every item. */
export interface NotificationPreferences {
  desktop: boolean;
  sound: boolean;
  categories: Record<PreferenceCategory, boolean>;
}

export interface PreferenceChange {
  desktop?: boolean;
  sound?: boolean;
  categories?: Partial<NotificationPreferences["categories"]>;
}

export const PREF_DEFAULT: Readonly<NotificationPreferences> = {
  desktop: true,
  sound: true,
  categories: { hmrc: true, deadlines: true, employees: true, reminders: true, chat: true },
};

export const notificationsApi = {
  sync: route("GET", "/notifications/sync").typed<{
    /** Without `since`: the last 24 hours. */
    query: { since?: TimeIdCursor };
    response: Success<InboxSync>;
  }>(),
  preferences: route("GET", "/notifications/preferences").typed<{
    response: Success<NotificationPreferences>;
  }>(),
  setPreferences: route("PUT", "/notifications/preferences").typed<{
    body: PreferenceChange;
    response: Success<NotificationPreferences>;
  }>(),
  readAll: route("POST", "/notifications/read-all").typed<{
    /** The cursor's own item is included. */
    body: { before?: TimeIdCursor };
    response: Success<UnreadCount>;
  }>(),
  list: route("GET", "/notifications").typed<{
    query: { before?: TimeIdCursor; companyId?: string; unread?: "1"; limit?: number };
    response: Success<InboxPage>;
  }>(),
  read: route("POST", "/notifications/:id/read").typed<{ response: Success<UnreadCount> }>(),
  dismiss: route("POST", "/notifications/:id/dismiss").typed<{ response: Success<UnreadCount> }>(),
};
