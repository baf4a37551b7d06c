/** One move of a company from its current agent ("from") to a new agent ("to"). */
import type { Day } from "./payPeriod.ts";

/** Who starts: the current agent, the new agent with a claim, or the director in the phone app. */
export const TRANSFER_FLOWS = ["from_agent", "to_agent", "director"] as const;

export const OPEN_TRANSFER_STATUSES = [
  "draft",
  "requested",
  "accepted",
  "approved",
  "disputed",
  "completing",
] as const;

/** "unmatched": a claim that didn't match exactly one company. */
export const TRANSFER_STATUSES = [
  ...OPEN_TRANSFER_STATUSES,
  "completed",
  "rejected",
  "cancelled",
  "expired",
  "reverted",
  "unmatched",
] as const;

/** Why a transfer waits for the platform's administrators. */
export const TRANSFER_ADMIN_REASONS = [
  "multi_match",
  "from_agent_silent",
  "dispute",
  "young_owner_reject",
] as const;

/** The checklist rows that each side ticks after a move. */
export const TODO_KEYS = {
  from: ["hmrc_remove"],
  to: [
    "hmrc_auth",
    "pension_provider",
    "carried_drafts",
    "rejected_submissions",
    "closed_links",
    "year_end",
    "modules",
  ],
} as const;

/** Characters. A note is as long as a reason. */
export const TRANSFER_LIMITS = { reason: 500 } as const;

/** "from": the agent that the company leaves. "to": the agent that takes it over. */
export type TransferRole = keyof typeof TODO_KEYS;
export type TodoKey = (typeof TODO_KEYS)[TransferRole][number];

/** "OWNER": the agent's own firm. "EMPLOYER": the company of an employer account. */
export type NotTransferableReason = "OWNER" | "EMPLOYER" | "INACTIVE" | "CEASED";

export type TransferErrorCode =
  | "TRANSFER_FORBIDDEN"
  | "TRANSFER_NOT_FOUND"
  | "TRANSFER_STATE"
  | "TRANSFER_ALREADY_OPEN"
  | "TRANSFER_NOT_TRANSFERABLE"
  | "TRANSFER_TARGET_NOT_FOUND"
  | "TRANSFER_ALREADY_YOURS"
  | "TRANSFER_RATE"
  | "TRANSFER_DECLARATION_REQUIRED"
  | "TRANSFER_BLOCKED"
  | "TRANSFER_BAD_INPUT"
  | "TRANSFER_BAD_REASON"
  | "TRANSFER_BAD_TEAM"
  | "TRANSFER_REVERT_CLOSED"
  | "TRANSFER_STEP_UP_REQUIRED"
  | "TRANSFER_DIRECTOR_OFF"
  | "TRANSFER_DIRECTOR_TOO_NEW"
  | "TRANSFER_CODE_FAILED"
  | "TRANSFER_SERVER_ERROR";

export interface TransferErrorBody {
  success: false;
  code: TransferErrorCode;
  message: string;
  /** TRANSFER_RATE: seconds until a try may pass. */
  retryAfter?: number;
  /** TRANSFER_BLOCKED */
  blockers?: OpenItem[];
  /** TRANSFER_NOT_TRANSFERABLE */
  reason?: NotTransferableReason;
  /** TRANSFER_BAD_INPUT */
  field?: string;
}

export type TransferFlow = (typeof TRANSFER_FLOWS)[number];
export type TransferStatus = (typeof TRANSFER_STATUSES)[number];
export type TransferAdminReason = (typeof TRANSFER_ADMIN_REASONS)[number];
export type TransferActorType = "agent" | "team" | "director" | "admin" | "system";

export type OpenItemCode =
  | "OPEN_HMRC_RESPONSE"
  | "FPS_OVERDUE_UNSENT"
  | "EPS_OVERDUE_UNSENT"
  | "RUN_LOCKED"
  | "YEAR_END_UNSENT"
  | "DUPLICATE_AT_TARGET"
  | "TARGET_STORAGE"
  | "COMPANY_CHANGED"
  | "NOT_TRANSFERABLE"
  | "DRAFT_CARRIED"
  | "LAST_REJECTED"
  | "MODULE_MISSING"
  | "AGENT_ID_MISSING";

/** Open payroll work. `ref` is a record id, a reason code or a number, as text. */
export interface OpenItem {
  code: OpenItemCode;
  ref: string | null;
}

/** Blockers stop a move. With warnings it goes ahead, and the new agent must look at them. */
export interface OpenWork {
  blockers: OpenItem[];
  warnings: OpenItem[];
}

type Answer = "pending" | "approved" | "rejected";

export interface Signed<Id, Instant> {
  by: Id | null;
  at: Instant | null;
}

export interface TransferApprovals<Id = string, Instant = string> {
  /** "admin": the platform decided for the current agent. */
  fromAgent: Signed<Id, Instant> & { state: Answer | "admin" | "not_required"; note: string };
  toAgent: Signed<Id, Instant> & {
    state: Answer;
    note: string;
    hmrcAuthorisedDeclared: boolean;
    /** The new agent's team member who gets the company. */
    teamIdAtY: Id | null;
  };
  director: {
    required: boolean;
    state: Answer | "not_required";
    linkId: Id | null;
    accountId: Id | null;
    at: Instant | null;
    note: string;
    stepUp: string | null;
    ip: string | null;
    device: string | null;
  };
}

/** What moves with the company, and how far the copying has got. */
export interface TransferCarry<Instant = string> {
  files: number;
  documents: number;
  linksMoving: number;
  linksClosing: number;
  filesCopied: number;
  documentsCopied: number;
  copyFailed: number;
  copyAttempts: number;
  copyingAt: Instant | null;
}

export interface TransferDispute<Id = string, Instant = string> extends Signed<Id, Instant> {
  byType: "from" | "director" | null;
  reason: string;
  resolvedBy: Id | null;
  resolvedAt: Instant | null;
  outcome: "continue" | "close" | null;
  /** The status that the transfer returns to on "continue". */
  fromStatus: TransferStatus | null;
  /** The platform has overruled that side once; it can't raise the concern again. */
  clearedFrom: boolean;
  clearedDirector: boolean;
}

export interface TransferHistoryEntry<Id = string, Instant = string> {
  at: Instant;
  actorType: TransferActorType;
  actorId?: Id | null;
  from?: TransferStatus | null;
  to: TransferStatus;
  event: string;
  note?: string;
  ip?: string | null;
}

export interface CompanyTransfer<Id = string, Instant = string> {
  _id: Id;
  /** Such as "TR-2026-000042". */
  ref: string;
  /** `companyId` and `fromAgentId` are null only for an unmatched claim. */
  companyId: Id | null;
  fromAgentId: Id | null;
  toAgentId: Id;
  flow: TransferFlow;
  status: TransferStatus;
  /** True exactly while the status is one of `OPEN_TRANSFER_STATUSES`. */
  open: boolean;
  adminQueue: boolean;
  adminReason: TransferAdminReason | null;
  initiatedBy: {
    type: Exclude<TransferActorType, "system">;
    id: Id;
    at: Instant;
    /** Counts what the same person has started. Transfers of earlier releases have none. */
    startNo?: number;
  };
  approvals: TransferApprovals<Id, Instant>;
  /** The current agent's declaration that the client instructed the move. */
  attestation: Signed<Id, Instant> & { clientInstruction: boolean };
  /** How the new agent found the company. What a claimant typed is stored only in masked form. */
  lookup: { method: "code" | "refs" | "direct"; maskedRef: string };
  options: {
    copyFileIds: Id[];
    copyDocumentIds: Id[];
    yearEndHandedOver: boolean;
    archiveUntil: Day | null;
  };
  /** `checkedAt` is null until the open work has been checked. */
  openItems: OpenWork & { checkedAt: Instant | null };
  carry: TransferCarry<Instant>;
  /** After `fromAgentAdminAt`, the platform decides for a current agent who hasn't answered. */
  deadlines: { expiresAt: Instant | null; fromAgentAdminAt: Instant | null };
  dispute: TransferDispute<Id, Instant>;
  /** The companies that an ambiguous claim matched. Read only with `select("+candidates")`. */
  candidates?: Id[];
  /** The company before the move, for a reversal. */
  before: { teamID: Id | null; payrollIdFrozen: boolean };
  /** The completion steps already done, so that a crashed completion can resume. */
  journal: { step: string; at: Instant; n?: number }[];
  /** The last period that the current agent reported to HMRC. */
  lastPeriod: { taxYear: string | null; period: string | null };
  completedAt: Instant | null;
  revertibleUntil: Instant | null;
  revertRequest: Signed<Id, Instant> & { byType: TransferRole | null; reason: string };
  revertedAt: Instant | null;
  revertApplyingAt: Instant | null;
  revertAttempts: number;
  revertBy: "agents" | "admin" | null;
  /** The phone app's requests and chats could not follow the move or its revert yet. The sweep retries. */
  phoneHookDue: boolean;
  /** The ticked keys of both sides' to-do lists. */
  todoDone: TodoKey[];
  closedReason: string;
  history: TransferHistoryEntry<Id, Instant>[];
  createdAt: Instant;
  updatedAt: Instant;
}
