/** The panel's words for the main API's transfer codes. */
import type {
  OpenItemCode,
  TransferActorType,
  TransferAdminReason,
  TransferApprovals,
  TransferFlow,
  TransferStatus,
} from "@quorvex/contracts/companyTransfer";
import type { StateLook } from "../../shared/components/StateBadge.tsx";

/**
 * The satisfies clause makes the compiler demand a look for each TransferStatus and refuse an
 * unknown key, while the exact type of each entry is kept. Some words differ from their code on
 * purpose of display: requested reads "Waiting" and rejected reads "Declined".
 */
export const STATUS = {
  draft: { label: "Draft", tone: "outline" },
  requested: { label: "Waiting", tone: "neutral" },
  accepted: { label: "Accepted", tone: "neutral" },
  approved: { label: "Approved — finishing", tone: "neutral" },
  disputed: { label: "Under review", tone: "danger" },
  completing: { label: "Moving", tone: "neutral" },
  completed: { label: "Completed", tone: "info" },
  rejected: { label: "Declined", tone: "outline" },
  cancelled: { label: "Cancelled", tone: "outline" },
  expired: { label: "Expired", tone: "outline" },
  reverted: { label: "Reversed", tone: "outline" },
  unmatched: { label: "No match", tone: "outline" },
} satisfies Record<TransferStatus, StateLook>;

/**
 * Keyed by the party that began the transfer. A flow added to the contract fails to compile until
 * it has words here.
 */
export const FLOW = {
  from_agent: "Current agent started",
  to_agent: "New agent claimed",
  director: "Director started",
} satisfies Record<TransferFlow, string>;

/**
 * Why a transfer waits for an administrator. The browser test finds its row by the wording for
 * dispute, so a change to that text must be made there too.
 */
export const REASON = {
  multi_match: "References match companies at more than one agent",
  from_agent_silent: "Current agent did not answer (director approved)",
  dispute: "Current agent raised a concern",
  young_owner_reject: "A new director declined",
} satisfies Record<TransferAdminReason, string>;

/**
 * The type is taken from the current agent's approval. An approval given by an administrator has
 * its own state, admin, and keeps the success tone but says who gave it.
 */
export const APPROVAL = {
  pending: { label: "Waiting", tone: "neutral" },
  approved: { label: "Approved", tone: "success" },
  admin: { label: "Approved by Quorvex", tone: "success" },
  rejected: { label: "Declined", tone: "danger" },
  not_required: { label: "Not required", tone: "outline" },
} satisfies Record<TransferApprovals["fromAgent"]["state"], StateLook>;

/**
 * Sentences for the codes of open work. A refused action shows the bare codes instead, through
 * failureText, so one blocker can appear in the panel in either form.
 */
export const OPEN_ITEM = {
  OPEN_HMRC_RESPONSE: "HMRC hasn't answered a submission yet.",
  FPS_OVERDUE_UNSENT: "A payday has passed without its FPS.",
  EPS_OVERDUE_UNSENT: "An EPS is overdue and hasn't been sent.",
  RUN_LOCKED: "A pay run is being made right now.",
  YEAR_END_UNSENT: "Last year's final submission hasn't been sent.",
  DUPLICATE_AT_TARGET: "The new agent already has a company with these references.",
  TARGET_STORAGE: "The new agent has too little storage for the chosen files.",
  COMPANY_CHANGED: "The company has changed agent or been removed since the request.",
  NOT_TRANSFERABLE: "The company can't move: it must be an active client with a running scheme.",
  DRAFT_CARRIED: "An unsent pay run moves too. The new agent must review it.",
  LAST_REJECTED: "HMRC rejected the last submission.",
  MODULE_MISSING: "The new agent hasn't switched on a module that the company uses.",
  AGENT_ID_MISSING: "The new agent hasn't entered an HMRC agent ID.",
} satisfies Record<OpenItemCode, string>;

/**
 * Who performed an event. Like the status table it must cover the whole contract type, so a new
 * kind of actor needs a label before the panel compiles.
 */
export const ACTOR = {
  agent: "Agent",
  team: "Team member",
  director: "Director",
  admin: "Quorvex admin",
  system: "System",
} satisfies Record<TransferActorType, string>;

/**
 * These begin a sentence, hence the capital and the article. The keys aren't tied to a contract
 * type, so the compiler doesn't compare them with one.
 */
export const PARTY = { from: "The current agent", to: "The new agent", director: "The director" };

/**
 * Keyed by plain strings, unlike the tables above: the compiler reports neither a missing event
 * nor a misspelt one, and a lookup of an unlisted name gives undefined at run time. A new event in
 * the history therefore has to be added here by hand.
 */
export const EVENT: Readonly<Record<string, string>> = {
  create: "Created",
  submit: "Sent to the new agent",
  accept: "Accepted by the new agent",
  approve: "Approved",
  reject: "Declined",
  cancel: "Cancelled",
  expire: "Expired",
  extend: "Extended",
  director_start: "Started by the director",
  director_approve: "Approved by the director",
  director_reject_young: "Declined by a new director",
  dispute: "Concern raised",
  dispute_continue: "Concern overruled",
  from_agent_silent: "No answer from the current agent",
  assign_match: "Company chosen",
  admin_approve: "Approved for the current agent",
  admin_retry: "Retried",
  blocked: "Blocked by open work",
  lock: "Move started",
  unlock: "Move stopped",
  complete: "Move completed",
  revert_request: "Reversal requested",
  revert: "Reversed",
};

/**
 * Progress of a move or its reversal, again keyed by plain strings. The phone step has a second
 * key for the way back, so that its text can name the direction.
 */
export const STEP: Readonly<Record<string, string>> = {
  lock: "Company locked",
  recheck: "Open work checked again",
  owner: "Company given to the new agent",
  archive: "Archive opened for the previous agent",
  carried: "Unsent pay runs marked for review",
  links: "Shared links handed over",
  removals: "Previous agent's access removed",
  copies: "Files and documents copied",
  phone: "Phone requests and chats moved",
  after: "Everyone notified",
  revertPhone: "Phone requests and chats moved back",
};
