/** The panel's words for a ticket. The customer's desktop has its own. */
import type { PersonType } from "@quorvex/contracts/account";
import {
  type ReplyDelivery,
  TICKET_STATUSES,
  type TicketCategory,
  type TicketStatus,
} from "@quorvex/contracts/supportTicket";
import type { Priority } from "@quorvex/contracts/workspace";
import type { Tone } from "@quorvex/ui/tone.ts";
import { lookOf, type StateLook } from "../../shared/components/StateBadge.tsx";

/**
 * satisfies demands an entry for each TicketStatus but keeps the exact shape, so hint can still be
 * read below.
 */
const STATUSES = {
  open: { label: "Open", hint: "new, not answered yet", tone: "info" },
  pending: { label: "In progress", hint: "the customer answered — our turn", tone: "warning" },
  answered: { label: "Waiting on customer", hint: "we answered", tone: "neutral" },
  closed: { label: "Closed", hint: "solved", tone: "outline" },
} satisfies Record<TicketStatus, StateLook & { hint: string }>;

export const statusOf = (status: string): StateLook => lookOf(STATUSES, status);

/**
 * The order is that of TICKET_STATUSES, not of the table above.
 */
export const STATUS_OPTIONS = TICKET_STATUSES.map((value) => ({
  value,
  label: STATUSES[value].label,
  description: STATUSES[value].hint,
}));

export const PRIORITY_BADGE = {
  high: { label: "High", tone: "danger" },
  medium: { label: "Medium", tone: "neutral" },
  low: { label: "Low", tone: "outline" },
} satisfies Record<Priority, StateLook>;

export const CATEGORY = {
  payroll: "Payroll / PAYE",
  rti_fps: "RTI / FPS",
  pension: "Pension",
  tax_nic: "Tax & NI",
  employees: "Employees",
  companies: "Companies",
  documents: "Documents & files",
  hmrc: "HMRC connection",
  billing: "Billing",
  account: "Account",
  feature_request: "Feature request",
  technical: "Technical issue",
  other: "Other",
} satisfies Record<TicketCategory, string>;

export const ROLE_LABEL = {
  agent: "Agent",
  employer: "Employer",
  team: "Team member",
} satisfies Record<PersonType, string>;

const MB = 1_048_576;

/**
 * From 1 MB up the size gets one decimal; below that it is in whole kilobytes and at least 1. So
 * 1,536 bytes are 1.5 KB and read "2 KB", while 2,621,440 read "2.5 MB". One byte short of the
 * limit still reads "1024 KB".
 */
export function fileSize(bytes: number): string {
  return bytes >= MB
    ? `${(bytes / MB).toFixed(1)} MB`
    : `${Math.max(1, Math.round(bytes / 1024))} KB`;
}

/**
 * Each text begins with its own separator, so it can be appended as it is.
 */
const MAIL = {
  sent: " · e-mail sent",
  failed: " · e-mail failed",
  skipped: " · no e-mail address",
};

/**
 * Until the state is "done", notified and email are ignored. After that, a failure on either way
 * turns the tone to danger, but a skipped e-mail doesn't: notified with "skipped" stays neutral.
 * Without an e-mail result the text ends after the part about the app.
 */
export function deliveryOf({ state, notified, email }: ReplyDelivery): {
  text: string;
  tone: Tone;
} {
  if (state !== "done") return { text: "Sending notification and e-mail…", tone: "warning" };
  return {
    text:
      (notified ? "Notified in the app" : "App notification failed") +
      ((email && MAIL[email]) ?? ""),
    tone: notified && email !== "failed" ? "neutral" : "danger",
  };
}
