/** What reaches a phone without its asking: notifications and live events. Both carry only ids and numbers. */

export const PHONE_NOTIFICATION_TYPES = [
  "payslip_published",
  "payslip_corrected",
  "p60_ready",
  "p45_ready",
  "request_reply",
  "request_status",
  "chat_message",
  "payrun_submitted",
  "payrun_rejected",
  "hmrc_due_soon",
  "permissions_updated",
  "staff_change_done",
  "transfer_update",
  "security_new_device",
  "security_token_reuse",
  "export_failed",
] as const;

export type PhoneNotificationType = (typeof PHONE_NOTIFICATION_TYPES)[number];

/** The kind of record that a notification's `refId` points to. */
export type NotificationRefKind =
  | "publication"
  | "request"
  | "conversation"
  | "transfer"
  | "payrun"
  | "p45"
  | "p60";

/** Only an explicit false mutes a type. */
export type PhoneNotificationPrefs = Record<string, boolean>;

export interface PhoneLiveEvents {
  "notification:new": { id: string };
  "link:update": { linkId: string; removed?: true };
  "export:failed": Record<string, never>;
  "session:revoked": Record<string, never>;
  "chat:message": { conversationId: string; messageId: string; seq: number };
  "chat:update": { conversationId: string; messageId: string };
  "chat:read": { conversationId: string; seq: number };
}

export const PHONE_QUEUES = {
  push: "mobile-push",
  reminders: "mobile-reminders",
  publish: "mobile-publish",
} as const;

export interface PushJob {
  notificationId: string;
}

export interface RequestReminderJob {
  requestId: string;
}

export type PublishTrigger = "auto" | "user" | "payday";

export interface PublishJob {
  batchId: string;
  by?: PublishTrigger;
}
