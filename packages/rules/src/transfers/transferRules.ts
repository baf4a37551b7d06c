/** The life cycle of a company transfer: its statuses, its approvals and whose turn it is. */
import {
  type CompanyTransfer,
  type NotTransferableReason,
  OPEN_TRANSFER_STATUSES,
  type TransferRole,
  type TransferStatus,
} from "@quorvex/contracts/companyTransfer";
import type { TransferNextAction } from "@quorvex/contracts/companyTransferViews";
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "../calendar/days.ts";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";

export const DAY_MS = 86_400_000;

export const DAYS = {
  /** A request expires after this time. */
  life: 14,
  /** A one-time transfer code expires after this time. */
  code: 7,
  /** After the director's approval the current agent has this long to answer; then an admin decides. */
  fromAgentSilent: 7,
  /** The two agents may revert a move for this long. */
  revert: 7,
  /** No extension takes a request past this age. */
  longestLife: 60,
  /**
   * An Owner linked for fewer days than this can't start a move, and that Owner's refusal goes to an admin.
   */
  youngOwner: 14,
} as const;

export function daysAfter(instant: Date, days: number): Date {
  return new Date(instant.getTime() + days * DAY_MS);
}

const UNFINISHED = ["draft", "requested", "accepted", "approved", "disputed", "unmatched"] as const;

const EVENTS = {
  submit: { from: ["draft"], to: "requested" },
  accept: { from: ["requested"], to: "accepted" },
  approve: { from: ["requested", "accepted"], to: "approved" },
  reject: { from: ["requested", "accepted", "disputed"], to: "rejected" },
  cancel: { from: UNFINISHED, to: "cancelled" },
  expire: { from: UNFINISHED, to: "expired" },
} as const satisfies Record<string, { from: readonly TransferStatus[]; to: TransferStatus }>;

export type TransferEvent = keyof typeof EVENTS;

/** The status after the event, or null if the event isn't allowed in this status. */
export function transition(status: TransferStatus, event: TransferEvent): TransferStatus | null {
  const { from, to } = EVENTS[event];
  return from.some((allowed) => allowed === status) ? to : null;
}

export function isOpen(status: TransferStatus): boolean {
  return OPEN_TRANSFER_STATUSES.some((open) => open === status);
}

/** The statuses in which approvals can be given. */
export const WAITING: readonly TransferStatus[] = EVENTS.approve.from;

export interface MovableCompany {
  owner?: boolean;
  registryType?: string;
  status?: string;
  disabledAt?: unknown;
  schemeCeased?: { status?: boolean } | null;
}

/** Why the company can't change its agent, or null if it can. */
export function notTransferable(company: MovableCompany | null): NotTransferableReason | null {
  if (!company) return "INACTIVE";
  if (company.owner) return "OWNER";
  if (company.registryType === "employer") return "EMPLOYER";
  if (company.status !== "active" || company.disabledAt) return "INACTIVE";
  return company.schemeCeased?.status ? "CEASED" : null;
}

type AnyTransfer = CompanyTransfer<unknown, unknown>;
type Answered = Pick<AnyTransfer, "flow" | "approvals">;

function fromAgentAgreed({ approvals }: Answered): boolean {
  return approvals.fromAgent.state === "approved" || approvals.fromAgent.state === "admin";
}

export function approvalsComplete(t: Answered & Pick<AnyTransfer, "attestation">): boolean {
  const { toAgent, director } = t.approvals;
  if (toAgent.state !== "approved") return false;
  const directorAgreed = director.state === "approved";
  if (t.flow === "from_agent") {
    return director.required ? directorAgreed : t.attestation.clientInstruction;
  }
  return fromAgentAgreed(t) && (directorAgreed || (t.flow === "to_agent" && !director.required));
}

export function nextAction(
  { flow, status, approvals }: Answered & Pick<AnyTransfer, "status">,
  role: TransferRole,
): TransferNextAction {
  if (status === "unmatched") return role === "to" ? "wait" : "none";
  if (!isOpen(status)) return "none";
  if (role === "to") {
    return status === "requested" && approvals.toAgent.state === "pending" ? "accept" : "wait";
  }
  if (status === "draft") return "submit";
  const mustAnswer = flow !== "from_agent" && approvals.fromAgent.state === "pending";
  return mustAnswer && status !== "disputed" ? "approve" : "wait";
}

/** True while this side's answer is what the transfer waits for. */
export function hasToAnswer(
  t: Answered & Pick<AnyTransfer, "status">,
  role: TransferRole,
): boolean {
  return !["wait", "none"].includes(nextAction(t, role));
}

/** A claimant must not learn whether its claim matched a company until the current agent agrees. */
export function toSeesCompany(t: Answered): boolean {
  return t.flow !== "to_agent" || fromAgentAgreed(t);
}

/** A draft that the owner never sent, even if it has been cancelled or has expired. Only its own office knows it. */
export function isUnsentDraft({ flow, approvals }: Answered): boolean {
  return flow === "from_agent" && approvals.fromAgent.state === "pending";
}

const REMINDER_AGES = [7, 5, 1] as const;
const LAST_REMINDER_DAYS = 2;

/** Which reminder a waiting request is due for; null before the first. */
export function reminderStage(createdAt: Date, expiresAt: Date, now: Date): string | null {
  const wholeDays = (from: Date, to: Date) => Math.floor((to.getTime() - from.getTime()) / DAY_MS);
  if (wholeDays(now, expiresAt) <= LAST_REMINDER_DAYS) return "last";
  const age = REMINDER_AGES.find((days) => wholeDays(createdAt, now) >= days);
  return age ? `d${age}` : null;
}

/** The previous agent keeps its archive until the end of the tax year after the move's. */
export function archiveUntil(movedAt: Date): Day {
  return taxYearFromStart(taxYearOf(ukToday(movedAt)).startYear + 1).end;
}
