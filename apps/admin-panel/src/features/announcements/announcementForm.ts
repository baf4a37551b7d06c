/** The form's values, the request made from them, and the words for levels and targets. */
import type { PersonType } from "@quorvex/contracts/account";
import type { AnnouncementInput, TargetInput } from "@quorvex/contracts/api/admin/announcements";
import type { AnnouncementLevel } from "@quorvex/contracts/api/announcements";
import { toInstant } from "../../shared/localTime.ts";

/**
 * The list and the preview both take their labels from here. The satisfies check demands an entry
 * for every level, while as const keeps each tone a literal type that the badge can accept.
 */
export const LEVELS = {
  info: { label: "Info", hint: "bell only", tone: "neutral" },
  important: { label: "Important", hint: "bell + system notification", tone: "warning" },
  urgent: {
    label: "Urgent",
    hint: `red strip + system notification, closed with "I've read it"`,
    tone: "danger",
  },
} as const satisfies Record<AnnouncementLevel, object>;

export const ROLE_OPTIONS = [
  { value: "agent", label: "Agents" },
  { value: "employer", label: "Employers" },
  { value: "team", label: "Managers (team members)" },
] as const;

export interface ChosenAccount {
  agentId: string;
  name: string;
}

/**
 * Role and account keep their values whatever kind is chosen, so switching kind back and forth
 * loses nothing. targetOf decides which of them is sent.
 */
export interface Values {
  title: string;
  body: string;
  level: AnnouncementLevel;
  kind: TargetInput["kind"];
  role: PersonType;
  account: ChosenAccount | null;
  link: string;
  expiresAt: string;
}

export const EMPTY: Values = {
  title: "",
  body: "",
  level: "info",
  kind: "all",
  role: "agent",
  account: null,
  link: "",
  expiresAt: "",
};

/**
 * Each entry is false when the field is fine and the message to show when it isn't. A title of
 * spaces counts as missing, and an account is demanded only when kind is agent.
 */
export const problemsOf = ({ title, kind, account }: Values) => ({
  title: !title.trim() && "Enter a title.",
  account: kind === "agent" && !account && "Choose an account.",
});

/**
 * Sends only the field that belongs to the kind, so an account chosen earlier doesn't leak into a
 * request for a role or for everyone.
 */
function targetOf({ kind, role, account }: Values): TargetInput {
  if (kind === "role") return { kind, role };
  return kind === "agent" ? { kind, agentId: account?.agentId } : { kind };
}

/**
 * Expects values that problemsOf has passed, as it checks nothing itself. A blank link becomes
 * undefined rather than an empty string.
 */
export function requestOf(values: Values): AnnouncementInput {
  return {
    title: values.title.trim(),
    body: values.body.trim(),
    level: values.level,
    target: targetOf(values),
    link: values.link.trim() || undefined,
    expiresAt: toInstant(values.expiresAt),
  };
}

/**
 * An account without a name is shown by the end of its id, so 64f0c2a91b reads "Account c2a91b". A
 * role missing from ROLE_OPTIONS falls back to its raw value.
 */
export function targetText({ kind, role, agentId }: TargetInput, name?: string | null): string {
  if (kind === "all") return "Everyone";
  if (kind === "agent") return name ?? `Account ${agentId?.slice(-6) ?? ""}`;
  return ROLE_OPTIONS.find(({ value }) => value === role)?.label ?? role ?? "";
}
