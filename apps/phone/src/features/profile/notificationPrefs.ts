/** The switches of the notification settings. They are stored under the type names that the sender looks up. */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import {
  PHONE_NOTIFICATION_TYPES,
  type PhoneNotificationType,
} from "@quorvex/contracts/phoneEvents";
import type { IconName } from "../../components/icons/icons";
import type { TextKey } from "../../i18n/translate";

interface PrefRow {
  id: string;
  icon: IconName;
  label: TextKey;
}

// The sender doesn't tell roles apart, so these two switches of both roles move together.
const REQUESTS = { icon: "inbox", label: "profile.prefRequestUpdates" } as const;
const CHAT = { icon: "chat", label: "profile.prefChatMessages" } as const;

export const PREFS = {
  employee: [
    { id: "n1", icon: "receipt", label: "profile.prefNewPayslip" },
    { id: "n2", icon: "receipt", label: "profile.prefPayslipUpdated" },
    { id: "n3", icon: "doc", label: "profile.prefP60P45" },
    { id: "n4", ...REQUESTS },
    { id: "n5", ...CHAT },
  ],
  employer: [
    { id: "e1", icon: "send", label: "profile.prefPayRunSent" },
    { id: "e2", icon: "alert", label: "profile.prefPayRunNeedsYou" },
    { id: "e3", icon: "bank", label: "profile.prefHmrcDue" },
    { id: "e4", icon: "userplus", label: "profile.prefStaffChanges" },
    { id: "e5", ...REQUESTS },
    { id: "e6", ...CHAT },
  ],
} as const satisfies Record<LinkKind, readonly PrefRow[]>;

export type Pref = (typeof PREFS)[LinkKind][number];

/** The switch that mutes a type, or null if it has none. */
const SWITCH_OF: Record<PhoneNotificationType, Pref["label"] | null> = {
  payslip_published: "profile.prefNewPayslip",
  payslip_corrected: "profile.prefPayslipUpdated",
  p60_ready: "profile.prefP60P45",
  p45_ready: "profile.prefP60P45",
  request_reply: "profile.prefRequestUpdates",
  request_status: "profile.prefRequestUpdates",
  chat_message: "profile.prefChatMessages",
  payrun_submitted: "profile.prefPayRunSent",
  payrun_rejected: "profile.prefPayRunNeedsYou",
  hmrc_due_soon: "profile.prefHmrcDue",
  permissions_updated: null,
  staff_change_done: "profile.prefStaffChanges",
  transfer_update: null,
  security_new_device: null,
  security_token_reuse: null,
  export_failed: null,
};

export const typesOf = ({ label }: Pref): PhoneNotificationType[] =>
  PHONE_NOTIFICATION_TYPES.filter((type) => SWITCH_OF[type] === label);
