/** What an administrator can do to a transfer, and in which state the main API accepts it. */
import type { AdminRole } from "@quorvex/contracts/api/admin/shared";
import type { TransferAction } from "@quorvex/contracts/api/admin/transfers";
import type { OpenItem } from "@quorvex/contracts/companyTransfer";
import type { AdminTransferDetail } from "@quorvex/contracts/companyTransferViews";
import { transition, WAITING } from "@quorvex/rules/transfers/transferRules";
import { detailText, refusalOf } from "../../shared/api/failure.ts";

/**
 * The one further input an action may ask for besides the reason. Its name becomes the key under
 * which the value is sent, so it must match what the main API expects for that action.
 */
export interface ActionField {
  name: string;
  label: string;
  /**
   * "candidates" carries no options of its own, unlike "select": the choices are the companies
   * that match the claim.
   */
  type: "candidates" | "select" | "number" | "text";
  hint?: string;
  options?: { value: string; label: string }[];
  initial?: string;
}

/**
 * One entry of the action table: what the panel shows, who may use it and when. Every name but
 * "ban" is a TransferAction and is sent to the route of that name; a ban concerns the agent and
 * has its own mutation.
 */
export interface Action {
  name: TransferAction | "ban";
  label: string;
  description: string;
  field?: ActionField;
  danger?: boolean;
  /**
   * Left out means that an admin may use it too; actionsFor enforces this apart from accepts.
   */
  superAdminOnly?: boolean;
  /** It ends a case of the admin queue. */
  decides?: boolean;
  /**
   * Looks at the transfer alone and never at the role. It only governs what is offered.
   */
  accepts: (transfer: AdminTransferDetail) => boolean;
}

/**
 * Asks the shared transition rules instead of listing statuses here: a transfer is unfinished
 * while a cancel is still possible. Extend relies on the same test, so a change to the cancel rule
 * moves both actions.
 */
const isUnfinished = ({ status }: AdminTransferDetail) => transition(status, "cancel") !== null;

/**
 * The order here is the order of the offers, because actionsFor only filters. The tests compare
 * the names in sequence.
 */
const ACTIONS: readonly Action[] = [
  {
    name: "assignMatch",
    label: "Choose the company",
    description: "Ties the claim to one of the matching companies and asks its current agent.",
    field: { name: "companyId", label: "Company", type: "candidates" },
    decides: true,
    // The reason alone isn't enough, since it can outlive the case: a cancelled transfer may still
    // carry multi_match and must not be offered a match.
    accepts: ({ status, adminReason }) => status === "unmatched" && adminReason === "multi_match",
  },
  {
    name: "decide",
    label: "Decide for the current agent",
    description: "Answers in the silent agent's place. With every approval in, the company moves.",
    field: {
      name: "decision",
      label: "Decision",
      type: "select",
      options: [
        { value: "approve", label: "Approve the transfer" },
        { value: "reject", label: "Decline the transfer" },
      ],
    },
    decides: true,
    // All four conditions must hold. An accepted transfer whose current agent is pending gets this
    // action only once it is in the queue for the agent's silence; without that, the same transfer
    // offers just extend and cancel to an admin.
    accepts: ({ status, adminQueue, adminReason, approvals }) =>
      adminQueue &&
      adminReason === "from_agent_silent" &&
      WAITING.includes(status) &&
      approvals.fromAgent.state === "pending",
  },
  {
    name: "resolveDispute",
    label: "Resolve the concern",
    description: "Lets the transfer go on from where it stopped, or ends it as declined.",
    field: {
      name: "outcome",
      label: "Outcome",
      type: "select",
      options: [
        { value: "continue", label: "Continue the transfer" },
        { value: "close", label: "Close the transfer" },
      ],
    },
    decides: true,
    accepts: ({ status }) => status === "disputed",
  },
  {
    name: "retry",
    label: "Retry",
    description: "Repeats the move or the reversal that stopped.",
    // The stuck flag counts in any status, because a reversal can stop too: a completed transfer
    // that is stuck while reverting offers a retry, and so does a stuck one in completing. A
    // completing transfer that isn't stuck offers none.
    accepts: ({ status, stuck }) => status === "approved" || stuck,
  },
  {
    name: "extend",
    label: "Extend",
    description: "Moves the expiry on, to at most 60 days after the transfer was created.",
    field: { name: "days", label: "Days", type: "number", hint: "1 to 14", initial: "7" },
    accepts: isUnfinished,
  },
  {
    name: "cancel",
    label: "Cancel transfer",
    description: "Ends the transfer. The agents read only that Quorvex closed it.",
    danger: true,
    accepts: isUnfinished,
  },
  {
    name: "forceComplete",
    label: "Force completion",
    description:
      "Moves the company now, without the current agent's or the director's answer. Only on the client's written instruction.",
    field: {
      name: "evidenceNote",
      label: "Evidence",
      type: "text",
      hint: "Where the client's written instruction is kept",
    },
    danger: true,
    superAdminOnly: true,
    // Stored blockers may be out of date, so they don't hide the action: the main API checks afresh.
    accepts: ({ status, approvals }) =>
      WAITING.includes(status) && approvals.toAgent.state === "approved",
  },
  {
    name: "revert",
    label: "Reverse the move",
    description: "Gives the company back to its previous agent, also after the agents' 7 days.",
    danger: true,
    superAdminOnly: true,
    // Anything sent since the move rules a reversal out. While one is already being applied it
    // can't be asked for again; if it gets stuck, retry takes its place.
    accepts: ({ status, sentSinceMove, revertApplying }) =>
      status === "completed" && !sentSinceMove && !revertApplying,
  },
  {
    name: "ban",
    label: "Ban claims",
    description: "Stops the new agent from claiming any company, and cancels their open claims.",
    field: {
      name: "days",
      label: "Days",
      type: "number",
      hint: "Up to 365; 0 lifts a ban",
      initial: "30",
    },
    danger: true,
    superAdminOnly: true,
    // A ban is aimed at the agent, so no status of the transfer rules it out and it stays on offer
    // even after completion.
    accepts: () => true,
  },
];

/**
 * Returns the actions to offer, in table order. For an accepted transfer that the new agent has
 * approved, a super admin gets extend, cancel, forceComplete and ban, while an admin outside the
 * silent-agent case gets only extend and cancel.
 */
export function actionsFor(transfer: AdminTransferDetail, role: AdminRole | undefined): Action[] {
  // Covers viewers as well as a role that isn't known yet.
  if (role !== "admin" && role !== "super_admin") return [];
  return ACTIONS.filter(
    ({ accepts, superAdminOnly }) =>
      accepts(transfer) && (!superAdminOnly || role === "super_admin"),
  );
}

/** The refusal's message, followed by the codes of its blockers. */
export function failureText(error: unknown): string {
  // An error that isn't a refusal, or a refusal without details, falls back to an empty object and
  // so to no blockers.
  const { blockers = [] } = (refusalOf(error)?.details ?? {}) as { blockers?: OpenItem[] };
  const message = detailText(error, "Failed");
  // With one blocker the text reads "Open payroll work blocks the transfer (OPEN_HMRC_RESPONSE)";
  // several codes are separated by commas. Without blockers the parentheses are left out.
  return blockers.length > 0
    ? `${message} (${blockers.map(({ code }) => code).join(", ")})`
    : message;
}
