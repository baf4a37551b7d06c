/**
 * Whether the FPS of a pay run is the final one of its tax year, or of a ceased PAYE scheme. The user says so
 * for every run; it is never guessed from dates (RTI data items 41, 108, 109 and 119).
 */
import type {
  FinalChoice,
  FinalSubmission,
  FinalSubmissionIssue,
  OpenEmployee,
  UnsentBatch,
} from "@quorvex/contracts/finalSubmission";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "../calendar/days.ts";
import { taxMonth, taxYearOf } from "../calendar/taxCalendar.ts";
import { CEASED_IN_FUTURE_RULE, ceasedDayOf } from "./schemeCeased.ts";

export const FINAL_CHOICES = ["none", "year", "ceased"] as const satisfies readonly FinalChoice[];

export interface FinalInput {
  choice?: unknown;
  payDate?: unknown;
  today: Day;
  schemeCeased?: { status?: unknown; date?: unknown } | null;
  /** Another FPS or an EPS of the payday's tax year was final, and is with HMRC or accepted. */
  finalAlreadySent?: boolean;
  /** Other runs of that year that aren't sent. */
  unsentBatches?: UnsentBatch[];
  /** Employees without a leaving date. */
  openEmployees?: OpenEmployee[];
  closedYearCorrection?: boolean;
}

export interface FinalDecision {
  finalSubmission: FinalSubmission | null;
  /** At most one of each. */
  errors: FinalSubmissionIssue[];
  warnings: FinalSubmissionIssue[];
}

/** Defaults to "none" if empty. Null for an invalid choice. */
export function normaliseFinalChoice(choice: unknown): FinalChoice | null {
  if (choice === undefined || choice === null || choice === "") return "none";
  return FINAL_CHOICES.find((known) => known === choice) ?? null;
}

/** True for a payday from 6 March to 5 April, where the year's final submission belongs. */
export function inTaxMonth12(payDate: unknown): boolean {
  const payday = toYmd(payDate);
  return payday !== null && taxMonth(payday) === 12;
}

function inSameTaxYear(a: Day | null, b: Day | null): boolean {
  return a !== null && b !== null && taxYearOf(a).startYear === taxYearOf(b).startYear;
}

/** The choice that the desktop preselects. */
export function defaultFinalChoice(run: Pick<FinalInput, "payDate" | "schemeCeased">): FinalChoice {
  return inSameTaxYear(ceasedDayOf(run.schemeCeased), toYmd(run.payDate)) ? "ceased" : "none";
}

type Answer = FinalSubmission | Omit<FinalSubmissionIssue, "field">;

function ceasedFinal(input: FinalInput): Answer {
  const ceasedOn = ceasedDayOf(input.schemeCeased);
  if (ceasedOn === null) return { code: "FPS_CEASED_NOT_SET" };
  if (ceasedOn > input.today)
    return { code: "FPS_CEASED_DATE_FUTURE", rule: CEASED_IN_FUTURE_RULE };
  if (!inSameTaxYear(ceasedOn, toYmd(input.payDate))) return { code: "FPS_CEASED_DATE_YEAR" };
  const employees = input.openEmployees ?? [];
  if (employees.length > 0) return { code: "FPS_CEASED_LEAVER_MISSING", employees };
  return { becauseSchemeCeased: true, dateSchemeCeased: ceasedOn, forYear: true };
}

function yearFinal(input: FinalInput): Answer {
  if (!inTaxMonth12(input.payDate)) return { code: "FPS_FINAL_TOO_EARLY" };
  const batches = input.unsentBatches ?? [];
  return batches.length > 0 ? { code: "FPS_FINAL_UNSENT", batches } : { forYear: true };
}

function answerFor(choice: "year" | "ceased", input: FinalInput): Answer {
  if (input.closedYearCorrection === true) return { code: "FPS_FINAL_NOT_ALLOWED" };
  if (input.finalAlreadySent === true) return { code: "FPS_FINAL_ALREADY" };
  return choice === "ceased" ? ceasedFinal(input) : yearFinal(input);
}

/** True if the scheme ceased in the run's tax year and that hasn't been reported to HMRC yet. */
function misses(input: FinalInput): boolean {
  const settled = input.finalAlreadySent === true || input.closedYearCorrection === true;
  return !settled && inSameTaxYear(ceasedDayOf(input.schemeCeased), toYmd(input.payDate));
}

/** What a run's FPS carries as its final submission, or why it may not carry it. */
export function decideFpsFinal(input: FinalInput): FinalDecision {
  const field = "FinalSubmission";
  const none = { finalSubmission: null, errors: [], warnings: [] };
  const choice = normaliseFinalChoice(input.choice);
  if (choice === null) return { ...none, errors: [{ code: "FPS_FINAL_CHOICE_INVALID", field }] };
  if (choice === "none") {
    return misses(input) ? { ...none, warnings: [{ code: "FPS_CEASED_NOT_MARKED", field }] } : none;
  }
  const answer = answerFor(choice, input);
  return "code" in answer
    ? { ...none, errors: [{ ...answer, field }] }
    : { ...none, finalSubmission: answer };
}

/** A flag of a stored FPS: "yes" as it is sent, or true. */
export function isYes(value: unknown): boolean {
  return value === true || value === "yes";
}

export interface DatedBatch {
  taxYearStart?: number | null;
  payDate?: unknown;
  fpsJSON?: {
    employeeData?: readonly ({ payment?: { paymentDate?: unknown } | null } | null)[];
  } | null;
}

/** The start year of a run's tax year; older runs tell it only by their paydays. */
export function yearOfBatch(batch: DatedBatch): number | null {
  if (batch.taxYearStart) return batch.taxYearStart;
  const paydays = (batch.fpsJSON?.employeeData ?? []).map((entry) => entry?.payment?.paymentDate);
  const payday = [batch.payDate, ...paydays].map(toYmd).find((day) => day !== null);
  return payday ? taxYearOf(payday).startYear : null;
}
