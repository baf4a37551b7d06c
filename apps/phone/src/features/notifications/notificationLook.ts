/*
 * Maps a notification type to the icon and tone shown for it. The list and the banner share one
 * table and differ in a single type; a type that isn't in the table gets the bell.
 */
import type { PhoneNotificationType } from "@quorvex/contracts/phoneEvents";
import type { IconName } from "../../components/icons/icons";
import type { Tone } from "../../theme/tokens";

interface Look {
  icon: IconName;
  tone: Tone;
  /** Its banner has a stripe. */
  isImportant?: boolean;
}

/**
 * The satisfies clause makes a contract type without an entry a compile error, while the declared
 * type lets any string be looked up and may yield undefined.
 */
const NOTIF_ICON: Partial<Record<string, Look>> = {
  payslip_published: { icon: "receipt", tone: "green", isImportant: true },
  payslip_corrected: { icon: "receipt", tone: "amber" },
  p60_ready: { icon: "doc", tone: "green" },
  p45_ready: { icon: "doc", tone: "green" },
  request_reply: { icon: "chat", tone: "violet", isImportant: true },
  request_status: { icon: "inbox", tone: "violet" },
  chat_message: { icon: "chat", tone: "violet" },
  transfer_update: { icon: "swap", tone: "amber", isImportant: true },
  permissions_updated: { icon: "shield", tone: "violet" },
  payrun_submitted: { icon: "send", tone: "violet" },
  payrun_rejected: { icon: "alert", tone: "rose", isImportant: true },
  hmrc_due_soon: { icon: "bank", tone: "amber" },
  staff_change_done: { icon: "check", tone: "green" },
  security_new_device: { icon: "shield", tone: "rose" },
  security_token_reuse: { icon: "shield", tone: "rose" },
  export_failed: { icon: "alert", tone: "rose" },
} satisfies Record<PhoneNotificationType, Look>;

const GENERIC: Look = { icon: "bell", tone: "violet" };

export const listLook = (type: string): Look => NOTIF_ICON[type] ?? GENERIC;
/**
 * In the list "export_failed" is a rose alert; as a banner it is the violet bell.
 */
export const bannerLook = (type: string): Look =>
  type === "export_failed" ? GENERIC : listLook(type);
