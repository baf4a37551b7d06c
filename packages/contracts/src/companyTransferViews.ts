/** A company transfer as an agent and as an administrator see it. */
import type {
  CompanyTransfer,
  NotTransferableReason,
  OpenWork,
  TodoKey,
  TransferAdminReason,
  TransferApprovals,
  TransferCarry,
  TransferDispute,
  TransferFlow,
  TransferHistoryEntry,
  TransferRole,
  TransferStatus,
} from "./companyTransfer.ts";

export type TransferNextAction = "accept" | "submit" | "approve" | "wait" | "none";

type ApprovalView<Party extends keyof TransferApprovals, Instant> = Pick<
  TransferApprovals<string, Instant>[Party],
  "state" | "at"
>;

export interface TransferCompany {
  id: string;
  name: string;
  employeeCount: number;
  payeRefMasked: string;
}

type ChosenCounts = "files" | "documents" | "linksMoving" | "linksClosing";

/** Until the current agent approves a claim, the claimant's view is the same with and without a match. */
export interface TransferSideView<Instant = string> {
  id: string;
  ref: string;
  flow: TransferFlow;
  myRole: TransferRole;
  status: Exclude<TransferStatus, "unmatched">;
  createdAt: Instant;
  updatedAt: Instant;
  /** `fromAgentAdminAt` is for the current agent only. */
  deadlines: { expiresAt: Instant | null; fromAgentAdminAt?: Instant };
  /**
   * A waiting claimant gets only `payeRefMasked`: what it typed, masked. Empty for a claim by code. After the transfer,
   * an office that doesn't have the company gets no `employeeCount`, and the last name that it knew.
   */
  company: (Partial<TransferCompany> & Pick<TransferCompany, "payeRefMasked">) | null;
  counterpart: { officeName: string } | null;
  approvals: {
    fromAgent: ApprovalView<"fromAgent", Instant>;
    toAgent: ApprovalView<"toAgent", Instant>;
    director: ApprovalView<"director", Instant> & { required: boolean };
  };
  openItems: OpenWork;
  nextAction: TransferNextAction;
  carry: Pick<TransferCarry, ChosenCounts> & Partial<TransferCarry<Instant>>;
  lastPeriod: CompanyTransfer["lastPeriod"] | null;
  completedAt: Instant | null;
  revertibleUntil: Instant | null;
  closedReason: string | null;
  /** For the new agent: what the director wrote to them. */
  directorNote?: string;
}

/** "OPEN": another transfer of the company is open. The others last for good. */
export type RevertObstacle = "SENT" | "TIME_OVER" | "MOVED_ON" | "OPEN";

export interface TransferView<Instant = string> extends TransferSideView<Instant> {
  /** The viewer's own ticked rows. */
  todoDone: TodoKey[];
  revertRequest: { byMe: boolean; at: Instant | null } | null;
  canRevert: boolean;
  /** Why the reversal that an agent has asked for can't happen now. */
  revertObstacle: RevertObstacle | null;
}

/** A file or document that the current agent may copy to the new one. */
export interface TransferFileEntry {
  id: string;
  kind: "file" | "document";
  name: string;
  /** Bytes; 0 for a document. */
  size: number;
  employeeName: string;
}

export interface TransferPreflight extends OpenWork {
  transferable: boolean;
  /** "OPEN": only an open transfer is in the way. */
  reason: NotTransferableReason | "OPEN" | null;
  openTransferId: string | null;
  links: { moving: number; closing: number };
  lastPeriod: { taxYear: string; period: string } | null;
  hasDirector: boolean;
  files: TransferFileEntry[];
  documents: TransferFileEntry[];
}

export interface AdminTransfer<Instant = string> {
  id: string;
  ref: string;
  flow: TransferFlow;
  status: TransferStatus;
  open: boolean;
  adminQueue: boolean;
  adminReason: TransferAdminReason | null;
  companyId: string | null;
  companyName: string;
  fromOffice: string;
  toOffice: string;
  fromAgentId: string | null;
  toAgentId: string;
  createdAt: Instant;
  updatedAt: Instant;
  expiresAt: Instant | null;
  fromAgentAdminAt: Instant | null;
  completedAt: Instant | null;
  revertibleUntil: Instant | null;
  /** A completion or a revert has made no progress for too long. */
  stuck: boolean;
  revertStuck: boolean;
  revertApplying: boolean;
  approvals: {
    fromAgent: ApprovalView<"fromAgent", Instant>;
    toAgent: ApprovalView<"toAgent", Instant>;
    director: Pick<TransferApprovals["director"], "required" | "state">;
  };
}

type Request = "byType" | "at" | "reason";

export interface AdminTransferDetail<Instant = string> extends AdminTransfer<Instant> {
  history: Required<Omit<TransferHistoryEntry<string, Instant>, "actorId" | "ip">>[];
  journal: { step: string; at: Instant; n: number | null }[];
  openItems: OpenWork;
  carry: TransferCarry<Instant>;
  revertRequest: Pick<CompanyTransfer<string, Instant>["revertRequest"], Request> | null;
  dispute: Pick<TransferDispute<string, Instant>, Request> | null;
  /** Empty unless `adminReason` is "multi_match". */
  candidates: { companyId: string; companyName: string; office: string }[];
  sentSinceMove: boolean;
}

export interface AdminTransferStats {
  open: number;
  completing: number;
  stuck: number;
  disputed: number;
  adminQueue: number;
  last30: { completed: number; rejected: number; expired: number };
}
