/** How a request's kind and status are shown, and the order of the lists. */
import { type ClientRequestRow, CLOSED_STATUSES } from "@quorvex/contracts/serviceRequest";
import type { Translator } from "../../i18n/translate";

/**
 * `statusLook` falls back to the `open` entry for a status that has none here, so that entry has
 * to stay.
 */
const STATUS = {
  open: { tone: "neutral", label: "requests.statusOpen" },
  in_progress: { tone: "blue", label: "requests.statusInProgress" },
  waiting_client: { tone: "amber", label: "requests.statusWaiting" },
  resolved: { tone: "green", label: "requests.statusResolved" },
  rejected: { tone: "red", label: "requests.statusRejected" },
  withdrawn: { tone: "neutral", label: "requests.statusWithdrawn" },
} as const;

/**
 * A kind that arrives as a plain string may have no entry here. Read it through `kindLook` instead
 * of indexing this directly.
 */
export const KINDS = {
  payslip_query: { icon: "receipt", label: "requests.kindPayslipQuery" },
  details_change: { icon: "edit", label: "requests.kindDetailsChange" },
  document_request: { icon: "doc", label: "requests.kindDocumentRequest" },
  question: { icon: "help", label: "requests.kindQuestion" },
  correction: { icon: "alert", label: "requests.kindCorrection" },
  support: { icon: "help", label: "requests.kindSupport" },
  starter: { icon: "userplus", label: "requests.kindStarter" },
  leaver: { icon: "out", label: "requests.kindLeaver" },
  change: { icon: "edit", label: "requests.kindChange" },
} as const;

/**
 * Shares its label with `question` but not its icon, so an unknown kind such as "appeal" reads as
 * a question under the inbox icon.
 */
const UNKNOWN_KIND = { icon: "inbox", label: "requests.kindQuestion" } as const;

export const CATEGORY_VALUES = {
  hours: "requests.catHours",
  overtime: "requests.catOvertime",
  missing_pay: "requests.catMissingPay",
  tax_code: "requests.catTaxCode",
  ni: "requests.catNi",
  pension: "requests.catPension",
  deduction: "requests.catDeduction",
  statutory_pay: "requests.catStatutoryPay",
  other: "requests.catOther",
} as const;

export const DOC_VALUES = {
  employment_letter: "requests.docEmploymentLetter",
  p60_copy: "requests.docP60",
  p45_copy: "requests.docP45",
  other: "requests.docOther",
} as const;

export const REASON_LABEL = {
  resigned: "staff.reasonResigned",
  dismissed: "staff.reasonDismissed",
  redundancy: "staff.reasonRedundancy",
  retired: "staff.reasonRetired",
  death: "staff.reasonDeath",
  end_of_contract: "staff.reasonEndOfContract",
  other: "staff.reasonOther",
} as const;

export const RES_LABEL = {
  applied: "requests.resApplied",
  no_change: "requests.resNoChange",
  next_payroll: "requests.resNextPayroll",
  corrected: "requests.resCorrected",
  declined: "requests.resDeclined",
} as const;

// An installed app can be older than the service, so both lookups have a fallback.
export const statusLook = (status: string) =>
  Object.hasOwn(STATUS, status) ? STATUS[status as keyof typeof STATUS] : STATUS.open;
/**
 * `Object.hasOwn` skips inherited names. With a plain index, a kind of "toString" would find a
 * function instead of falling back.
 */
export const kindLook = (kind: string) =>
  Object.hasOwn(KINDS, kind) ? KINDS[kind as keyof typeof KINDS] : UNKNOWN_KIND;

/**
 * Takes any string. A status that isn't in `CLOSED_STATUSES`, including an unknown one, counts as
 * not closed.
 */
export const isClosed = (status: string): boolean => CLOSED_STATUSES.some((one) => one === status);
export const kindLabel = (kind: string, t: Translator): string => t(kindLook(kind).label);
/**
 * `||` rather than `??`, so that an empty subject also gives way to the label of the kind.
 */
export const titleOf = ({ subject, kind }: ClientRequestRow, t: Translator): string =>
  subject || kindLabel(kind, t);

/** Whom an employer's request is about, unless its title says so. An employee's own requests don't name them. */
export const aboutOf = ({ source, subject, employeeName }: ClientRequestRow): string | undefined =>
  source === "employer" && employeeName && employeeName !== subject ? employeeName : undefined;

/**
 * Waiting is tested before closed, so it wins whatever `CLOSED_STATUSES` holds. An unknown status
 * ends up "violet", like the other requests that aren't closed.
 */
export function rowTone(status: string) {
  if (status === "waiting_client") return "amber";
  return isClosed(status) ? "muted" : "violet";
}

/**
 * Returns a new array and leaves `rows` as it was, so cached lists can be passed in. Both filters
 * keep the given order within their group.
 */
export function waitingFirst<Row extends { status: string }>(rows: readonly Row[]): Row[] {
  const isWaiting = ({ status }: Row): boolean => status === "waiting_client";
  return [...rows.filter(isWaiting), ...rows.filter((row) => !isWaiting(row))];
}

/** Of the first and the last word. */
export function initialsOf(name: string): string {
  // Trimming first matters: a leading space would otherwise make the first part empty and lose its
  // initial.
  const [first = "", ...others] = name.trim().split(/\s+/u);
  // "Mary Ann Reed" gives "MR", as middle words are skipped. A single word has no `others`, so
  // "reed" gives "R", and a blank name gives "?".
  return (first.charAt(0) + (others.at(-1) ?? "").charAt(0)).toUpperCase() || "?";
}
