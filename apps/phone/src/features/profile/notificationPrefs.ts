/** The switches of the notification settings. They are stored under the type names that the sender looks up. */
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import type { PhoneNotificationType } from "@quorvex/contracts/phoneEvents";
import type { IconName } from "../../components/icons/icons";
import type { TextKey } from "../../i18n/translate";

export interface PrefRow {
  id: string;
  icon: IconName;
  label: TextKey;
  types: readonly PhoneNotificationType[];
}

// The sender doesn't tell roles apart, so these two switches of both roles move together.
const REQUESTS = {
  icon: "inbox",
  label: "profile.prefRequestUpdates",
  types: ["request_reply", "request_status"],
} as const;
const CHAT = { icon: "chat", label: "profile.prefChatMessages", types: ["chat_message"] } as const;

export const PREFS: Record<LinkKind, readonly PrefRow[]> = {
  employee: [
    { id: "n1", icon: "receipt", label: "profile.prefNewPayslip", types: ["payslip_published"] },
    {
      id: "n2",
      icon: "receipt",
      label: "profile.prefPayslipUpdated",
      types: ["payslip_corrected"],
    },
    { id: "n3", icon: "doc", label: "profile.prefP60P45", types: ["p60_ready", "p45_ready"] },
    { id: "n4", ...REQUESTS },
    { id: "n5", ...CHAT },
  ],
  employer: [
    { id: "e1", icon: "send", label: "profile.prefPayRunSent", types: ["payrun_submitted"] },
    { id: "e2", icon: "alert", label: "profile.prefPayRunNeedsYou", types: ["payrun_rejected"] },
    { id: "e3", icon: "bank", label: "profile.prefHmrcDue", types: ["hmrc_due_soon"] },
    { id: "e4", icon: "userplus", label: "profile.prefStaffChanges", types: ["staff_change_done"] },
    { id: "e5", ...REQUESTS },
    { id: "e6", ...CHAT },
  ],
};
