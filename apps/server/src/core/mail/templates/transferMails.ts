/** System mails about moving a company from one agent to another. */
import { fmtDate, hello, labelledList, paragraph } from "./blocks.ts";
import type { Templates } from "./template.ts";

/**
 * Each phrase completes "Company move <ref> ..." in both the subject and the first paragraph. The
 * keys are also the type of `outcome`, so a new outcome starts here.
 */
const OUTCOMES = {
  rejected: "was declined",
  cancelled: "was cancelled",
  expired: "has expired",
};

/**
 * Whole sentences for the administrator. Their keys give the type of `reason` in
 * "transfer-admin-queue".
 */
const QUEUE_REASONS = {
  multi_match: "A claim matches companies of more than one agent.",
  multi_match_one_agent: "A claim matches more than one company.",
  dispute: "One of the parties has disputed the move.",
  from_agent_silent: "The current agent did not answer in time.",
  young_owner_reject:
    "The move was refused by an owner who was linked to the company less than 14 days ago.",
};

/** A claim that matched several companies ends like any other one, so that its claimant doesn't notice. */
const EXPIRING: readonly string[] = ["multi_match", "multi_match_one_agent"];

/**
 * A Map and not an object, because the codes arrive as plain strings: `get` gives undefined for an
 * unknown one, and `OTHER_BLOCKER` takes its place.
 */
const BLOCKERS = new Map([
  ["OPEN_HMRC_RESPONSE", "A submission is still waiting for HMRC's answer."],
  ["FPS_OVERDUE_UNSENT", "A pay run is past its pay day and has not been sent to HMRC."],
  ["EPS_OVERDUE_UNSENT", "An Employer Payment Summary is overdue and has not been sent to HMRC."],
  ["RUN_LOCKED", "A pay run is being created for the company's employees."],
  ["YEAR_END_UNSENT", "HMRC has not accepted a final submission for the last tax year."],
  [
    "DUPLICATE_AT_TARGET",
    "The new agent must deactivate its own company with the same PAYE references, without sending its pay runs. If people were paid in it, keep it, and have this move cancelled.",
  ],
  [
    "TARGET_STORAGE",
    "The files chosen for copying do not fit in the new agent's storage. The new agent must free some.",
  ],
  ["COMPANY_CHANGED", "The company no longer belongs to the agent named in the request."],
  ["NOT_TRANSFERABLE", "The company can no longer be moved."],
]);
const OTHER_BLOCKER = "Other payroll work is still open.";

/**
 * The variables of each transfer mail. Several names may be empty, because their templates have
 * wording to fall back on; the `required` lists show which values may not.
 */
export interface TransferMailVars {
  "transfer-request": {
    firstName: string;
    ref: string;
    counterpartOffice: string;
    deadline: Date;
    /** Only for a claim, which is mailed to the company's current agent. */
    companyName?: string;
  };
  "transfer-closed": {
    firstName: string;
    ref: string;
    outcome: keyof typeof OUTCOMES;
    reason: string;
    /** For a claimant who doesn't know whether its references have matched a company. */
    isBlindClaim?: boolean;
  };
  /** `items` are blocker codes. */
  "transfer-blocked": { firstName: string; ref: string; items: readonly string[] };
  "transfer-completed": {
    firstName: string;
    ref: string;
    companyName: string;
    fromOffice: string;
    toOffice: string;
    completedAt: Date;
    /** English sentences. */
    todo: readonly string[];
  };
  "transfer-admin-queue": { ref: string; reason: keyof typeof QUEUE_REASONS };
}

export const TRANSFER_MAILS: Templates<TransferMailVars> = {
  "transfer-request": {
    subject: ({ ref }) => `Company move ${ref} needs your answer`,
    // `companyName` decides which way the request runs. With it, the reader is the current agent
    // and is asked to give the company up. Without it, the reader is asked to take a company over,
    // and the mail doesn't name the company. Passing the name in the second case would turn the
    // meaning round.
    body: ({ firstName, ref, counterpartOffice, deadline, companyName }) => [
      hello(firstName),
      paragraph(
        companyName
          ? `${counterpartOffice || "Another agent"} has asked to take over the payroll of ${companyName} from you.`
          : `You have been asked to take over the payroll of a company from ${counterpartOffice || "another agent"}.`,
      ),
      paragraph(`Please open company move ${ref} in Quorvex and answer by ${fmtDate(deadline)}.`),
    ],
    required: ["ref", "deadline"],
  },
  "transfer-closed": {
    subject: ({ ref, outcome }) => `Company move ${ref} ${OUTCOMES[outcome]}`,
    // An empty `reason` yields an empty block, which adds a blank line to the HTML and nothing to
    // the text. The hint about the references needs both conditions: a blind claimant whose move
    // was declined or cancelled doesn't get it. It asks for a check without saying whether the
    // references matched.
    body: ({ firstName, ref, outcome, reason, isBlindClaim }) => [
      hello(firstName),
      paragraph(`Company move ${ref} ${OUTCOMES[outcome]}. No company has changed agent.`),
      reason ? paragraph(`Reason given: ${reason}`) : "",
      paragraph(
        `If the move is still wanted, a new request can be started in Quorvex.${
          isBlindClaim && outcome === "expired" ? " Check both references." : ""
        }`,
      ),
    ],
    required: ["ref", "outcome"],
  },
  "transfer-blocked": {
    subject: ({ ref }) => `Company move ${ref} is waiting for open work`,
    // Codes become sentences first and are then made unique, so different codes with the same
    // sentence give one bullet. RUN_LOCKED and two unknown codes give two bullets: the pay run
    // sentence and "Other payroll work is still open." The Set keeps the order of first
    // appearance. An empty `items` passes the check for required values, and the list with its
    // label is then left out.
    body: ({ firstName, ref, items }) => [
      hello(firstName),
      paragraph(`Company move ${ref} is approved, but it cannot be completed yet.`),
      labelledList("It is waiting because:", [
        ...new Set(items.map((code) => BLOCKERS.get(code) ?? OTHER_BLOCKER)),
      ]),
      paragraph("Please open the move in Quorvex and deal with these as soon as you can."),
    ],
    required: ["ref", "items"],
  },
  "transfer-completed": {
    subject: ({ ref }) => `Company move ${ref} is complete`,
    body: ({ firstName, companyName, fromOffice, toOffice, completedAt, todo }) => [
      hello(firstName),
      paragraph(
        `The payroll of ${companyName || "the company"} moved from ${fromOffice || "its previous agent"} to ${toOffice || "its new agent"} on ${fmtDate(completedAt)}.`,
      ),
      labelledList("What to do next:", todo),
      paragraph(
        "If this was a mistake, either agent can ask in Quorvex to reverse the move within seven days.",
      ),
    ],
    required: ["ref", "completedAt"],
  },
  "transfer-admin-queue": {
    subject: ({ ref }) => `Company move ${ref} needs an administrator`,
    // For "dispute" the mail adds that the move does not expire while it is waiting. For the two
    // reasons in `EXPIRING` that would be untrue, so the sentence is left out. A reason without an
    // entry adds nothing after "waiting for a decision."
    body: ({ ref, reason }) => [
      hello(),
      paragraph(`Company move ${ref} is waiting for a decision. ${QUEUE_REASONS[reason] ?? ""}`),
      paragraph(
        EXPIRING.includes(reason)
          ? "Please review it in the admin panel."
          : "Please review it in the admin panel. It does not expire while it is waiting.",
      ),
    ],
    required: ["ref"],
  },
};
