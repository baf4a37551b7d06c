/** Which unfinished payroll work blocks a company's move, and which is only a warning. */
import type {
  OpenItem,
  OpenItemCode,
  OpenWork,
  TransferRole,
} from "@quorvex/contracts/companyTransfer";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { addDays, toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { epsDueDate } from "../rti/epsCalendar.ts";

interface Submission {
  _id: { toString(): string };
  submissionStatus?: SubmissionStatus;
}

export interface RunFacts extends Submission {
  payDate?: unknown;
  finalSubmissionChoice?: string;
}

export interface EpsFacts extends Submission {
  /** The start year. */
  taxYear?: number;
  taxMonth?: number;
  isFinal?: boolean;
}

export interface YearEnd {
  /** True only if the company had payroll in the year that ended. */
  inWindow: boolean;
  /**
   * Set by either an accepted final FPS or an accepted final EPS.
   */
  lastYearFinalSent: boolean;
  handedOver: boolean;
}

export interface OpenWorkFacts {
  today: Day;
  batches: readonly RunFacts[];
  eps: readonly EpsFacts[];
  /** How many employees a pay run is being created for. */
  locks: number;
  yearEnd?: YearEnd | null;
  targetDuplicate?: boolean;
  missingModules?: readonly string[];
  targetAgentIdCode?: string;
}

/**
 * 6 April plus 30 days is 6 May, which the `<` below leaves out.
 */
const YEAR_END_DAYS = 30;

export function openItem(code: OpenItemCode, ref: string | null = null): OpenItem {
  return { code, ref };
}

/** 6 April to 5 May. */
export function inYearEndWindow(day: Day): boolean {
  return day < addDays(taxYearOf(day).start, YEAR_END_DAYS);
}

/** Null outside the year-end window. */
export function yearEndOf(
  { today, batches, eps }: Pick<OpenWorkFacts, "today" | "batches" | "eps">,
  handedOver: boolean,
): YearEnd | null {
  if (!inYearEndWindow(today)) return null;
  // Going back the window's length lands in the year that ended from any day inside it: 6 April
  // gives 7 March, and 5 May gives 5 April. A longer window would break this on its last days.
  const { start, end, startYear } = taxYearOf(addDays(today, -YEAR_END_DAYS));
  const runs = batches.filter(({ payDate }) => {
    const day = toYmd(payDate);
    return day !== null && day >= start && day <= end;
  });
  const finalFps = runs
    .filter(isAccepted)
    .some(({ finalSubmissionChoice: choice }) => choice === "year" || choice === "ceased");
  // An EPS has no pay date to filter on, so it is matched by its start year instead.
  const finalEps = eps.filter(isAccepted).some((one) => one.isFinal && one.taxYear === startYear);
  // Runs of any status count as payroll here, even drafts and rejected ones.
  return { inWindow: runs.length > 0, lastYearFinalSent: finalFps || finalEps, handedOver };
}

function isAccepted({ submissionStatus }: Submission): boolean {
  return submissionStatus === "accepted";
}

function isWithHmrc({ submissionStatus }: Submission): boolean {
  return submissionStatus === "submitting" || submissionStatus === "pending";
}

/**
 * Gives at most one item. An accepted run needs none, and a rejected one is left to
 * `rejectedItems`, which has to see the other runs of the same day.
 */
function runItems(run: RunFacts, today: Day): OpenItem[] {
  const id = run._id.toString();
  if (isWithHmrc(run)) return [openItem("OPEN_HMRC_RESPONSE", id)];
  if (isAccepted(run) || run.submissionStatus === "rejected") return [];
  const payDay = toYmd(run.payDate);
  // A run is overdue only from the day after its pay day: on 1 May, an unsent run of 30 April
  // blocks, while one of 1 May is a carried draft. So is a run without a readable pay date.
  return [openItem(payDay !== null && payDay < today ? "FPS_OVERDUE_UNSENT" : "DRAFT_CARRIED", id)];
}

/** One item for each pay day that has a rejected run and no accepted one. */
function rejectedItems(batches: readonly RunFacts[]): OpenItem[] {
  const settledDays = new Set(batches.filter(isAccepted).map(({ payDate }) => toYmd(payDate)));
  return batches.flatMap(({ _id, submissionStatus, payDate }) => {
    const payDay = toYmd(payDate);
    if (submissionStatus !== "rejected" || settledDays.has(payDay)) return [];
    // Marks the day as dealt with, so two rejected runs of one day give a single item, with the ID
    // of the first. Runs without a readable pay date share the key null and count as one day.
    settledDays.add(payDay);
    return [openItem("LAST_REJECTED", _id.toString())];
  });
}

function epsItems(eps: EpsFacts, today: Day): OpenItem[] {
  const { _id, submissionStatus, taxYear, taxMonth } = eps;
  if (isWithHmrc(eps)) return [openItem("OPEN_HMRC_RESPONSE", _id.toString())];
  // A missing year or month gives no due date to compare, so such an EPS is passed over.
  if (submissionStatus !== "ready" || !taxYear || !taxMonth) return [];
  const isOverdue = epsDueDate(taxYear, taxMonth) < today;
  return isOverdue ? [openItem("EPS_OVERDUE_UNSENT", _id.toString())] : [];
}

/**
 * Sorts the facts into what stops the move and what it may carry along. Each run is judged once
 * and its item then goes to one of the two lists by its code.
 */
export function openItems(facts: OpenWorkFacts): OpenWork {
  const { today, batches, eps, yearEnd, missingModules = [] } = facts;
  const ofRuns = batches.flatMap((run) => runItems(run, today));
  const blockers = [
    ...ofRuns.filter(({ code }) => code !== "DRAFT_CARRIED"),
    ...eps.flatMap((one) => epsItems(one, today)),
  ];
  const warnings = [
    ...ofRuns.filter(({ code }) => code === "DRAFT_CARRIED"),
    ...rejectedItems(batches),
  ];
  if (facts.locks > 0) blockers.push(openItem("RUN_LOCKED"));
  if (yearEnd?.inWindow && !yearEnd.lastYearFinalSent) {
    // The same unsent year end only warns once it has been handed over.
    (yearEnd.handedOver ? warnings : blockers).push(openItem("YEAR_END_UNSENT"));
  }
  if (facts.targetDuplicate) blockers.push(openItem("DUPLICATE_AT_TARGET"));
  // All the missing modules go into one item, with their names joined by commas in `ref`.
  if (missingModules.length > 0) warnings.push(openItem("MODULE_MISSING", missingModules.join()));
  if (!facts.targetAgentIdCode) warnings.push(openItem("AGENT_ID_MISSING"));
  return { blockers, warnings };
}

/**
 * Sorting the keys makes the result independent of order, but repeated items still count: a list
 * with an item twice differs from one that has it once.
 */
function keyOf(items: readonly OpenItem[]): string {
  return items
    .map(({ code, ref }) => `${code}:${ref}`)
    .toSorted()
    .join();
}

/** The order doesn't matter. */
export function isSameWork(one: readonly OpenItem[], other: readonly OpenItem[]): boolean {
  return keyOf(one) === keyOf(other);
}

/**
 * `openItems` creates only the first of these two codes.
 */
const SETTLED_BY_NEW_AGENT: readonly OpenItemCode[] = ["DUPLICATE_AT_TARGET", "TARGET_STORAGE"];

/**
 * The blockers that this side is told of. The current agent hears of all, and the new one only of those that it alone can
 * settle: the current agent's daily work is none of its business.
 */
export function blockersOf(role: TransferRole, blockers: readonly OpenItem[]): OpenItem[] {
  return blockers.filter(({ code }) => role === "from" || SETTLED_BY_NEW_AGENT.includes(code));
}
