/** Who may use the phone app: accounts, links, Viewer permissions and invitations. */
import type { MobileSettings } from "./company.ts";

export const LINK_KINDS = ["employee", "employer"] as const;
export const LINK_ROLES = ["owner", "viewer"] as const;
/** A link in one of these is listed and can be removed. Only "active" gives access to data. */
export const LISTED_LINK_STATUSES = ["active", "pending_admin", "suspended"] as const;
export const LINK_STATUSES = [...LISTED_LINK_STATUSES, "revoked"] as const;
export const ACCOUNT_STATUSES = ["active", "locked", "deleted"] as const;

/** What a Viewer can be allowed to see and do. Every stored or returned list follows this order. */
export const PERMISSION_KEYS = [
  "view.personPay",
  "view.requestAmounts",
  "view.payments",
  "view.personalDetails",
  "view.ownerFiles",
  "act.upload",
  "act.requests",
  "act.staffChanges",
  "act.chat",
  "act.hours",
] as const;

/** The most companies that one invitation can name. */
export const MAX_GROUP_COMPANIES = 20;
/** A bulk invitation reads only this many employee ids. */
export const MAX_BULK_INVITES = 200;
/** The letters and digits of an invitation letter's code. */
export const CODE_LEN = 12;

export type LinkKind = (typeof LINK_KINDS)[number];
export type LinkRole = (typeof LINK_ROLES)[number];
export type LinkStatus = (typeof LINK_STATUSES)[number];
export type PhoneAccountStatus = (typeof ACCOUNT_STATUSES)[number];
export type PermissionKey = (typeof PERMISSION_KEYS)[number];

export interface PermissionEntry {
  key: PermissionKey;
  group: "view" | "act";
  /** Whether the key is preselected for a new Viewer. */
  default: boolean;
}

export interface ViewerPermissions {
  permissions: PermissionKey[];
  permissionsVersion: number;
}

/** A company's switches, with the defaults filled in. */
export type PhoneSwitches = Required<MobileSettings>;

/** A link as its own account sees it after accepting an invitation or confirming a discovered job. */
export interface LinkView {
  id: string;
  kind: LinkKind;
  companyId: string;
  employeeId?: string;
  role?: LinkRole;
  status: LinkStatus;
  /** Employer links only: the keys in force. */
  permissions?: PermissionKey[];
  linkedAt?: string;
}

export type AnswerKind = "dob" | "nino" | "companyNo" | "utr" | "code";
/** `dob` is "YYYY-MM-DD". */
export type InviteAnswers = Partial<Record<AnswerKind, string>>;

export interface InviteItem {
  inviteId: string;
  companyName: string;
  /** Employers only. */
  role?: LinkRole;
  /** An employee gives all of these answers, an employer any one of them. */
  needs: AnswerKind[];
  state: "pending" | "locked" | "linked" | "pending_admin";
  lockedUntil?: string;
}

export interface InviteGroupView {
  kind: LinkKind;
  /** Masked; empty for a letter to somebody without an address. */
  email: string;
  items: InviteItem[];
}

export interface ResolvedLetterCode extends InviteGroupView {
  inviteRef: string;
  /** Stands in for the invitation token, for ten minutes and one acceptance. */
  exchangeToken: string;
}

export interface AcceptedInvite {
  link: LinkView;
  item: { inviteId: string; state: "linked" | "pending_admin" };
}

/** An unlinked employee record that has the account's e-mail address. */
export interface DiscoveredItem {
  candidateId: string;
  companyName: string;
  /** "YYYY-MM". */
  startMonth: string | null;
  needs: AnswerKind[];
}

/** The same person's record at another company of the agent. */
export interface RelatedEmployee {
  employeeId: string;
  companyId: string;
  companyName: string;
  /** "YYYY-MM-DD". */
  start: string | null;
  end: string | null;
  state: "current" | "left";
  emailMasked: string;
  selectable: boolean;
  reason?: "app_off" | "linked";
}

/** Another company of the agent that the same person could own. */
export interface ContactCandidate {
  companyId: string;
  companyName: string;
  emailMasked: string;
  selectable: boolean;
  reason?: "app_off" | "transfer_open";
}

/** Addresses are masked. */
export interface EmployeePhoneAccess {
  enabled: boolean;
  link?: { linkId: string; status: LinkStatus; linkedAt?: string; email: string };
  invite?: { sentAt: string; expiresAt: string; email: string };
}

interface ContactFields {
  /** Masked. */
  email: string;
  role: LinkRole;
  /** Viewers only. */
  permissions?: PermissionKey[];
}

export interface LinkedContact extends ContactFields {
  linkId: string;
  status: LinkStatus;
  /** Viewers only: send it back as `expectedVersion`. */
  permissionsVersion?: number;
}

export interface InvitedContact extends ContactFields {
  inviteId: string;
  status: "invited";
  /** When it was last mailed: masked addresses can look the same. */
  sentAt: string;
}

export interface CompanyPhoneAccess {
  settings: PhoneSwitches;
  contacts: (LinkedContact | InvitedContact)[];
  counts: { employeesLinked: number; invited: number };
}

export interface SentGroup {
  id: string;
  /** Includes the companies taken over from an earlier invitation. */
  companies: number;
}

/** Handed out once and stored nowhere: pass it straight to the letter's PDF route. */
export interface InviteLetter {
  code: string;
  url: string;
  companies: string[];
}

export type BulkSkipCode = "NOT_FOUND" | "APP_OFF" | "NO_EMAIL" | "LEFT" | "LINKED" | "ERROR";

/** An Owner link as the platform's administrators see it. */
export interface PendingOwnerView {
  linkId: string;
  companyId: string;
  companyName: string;
  agentOffice: string;
  invitedEmail: string;
  accountStatus: PhoneAccountStatus | null;
  /** The company's address and its directors', to compare with `invitedEmail`. */
  companyEmails: string[];
  createdAt: string;
}

export interface OwnerDecision extends PendingOwnerView {
  status: "active" | "revoked";
  decision: "approved" | "rejected";
}

export interface PhoneAccountView {
  id: string;
  email: string;
  status: PhoneAccountStatus;
  lockedReason: string | null;
  deviceCount: number;
  linkCount: number;
  createdAt: string;
  lastLoginAt: string | null;
}
