/** What a validation record says of its run. */
import type { DataProblem } from "@quorvex/contracts/dataProblem";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { FinalDecision } from "@quorvex/rules/rti/finalSubmission";

export function deriveSubmissionStatus(
  validation: FpsValidation | null | undefined,
): "ready" | "draft" {
  const isReady = validation?.validated === true && validation.valid === true && !validation.error;
  return isReady ? "ready" : "draft";
}

/** Other payrolls have taken the run's place since HMRC rejected it. */
const OVERTAKEN: readonly (string | undefined)[] = [
  "PERIOD_ALREADY_PAID",
  "YEAR_TO_DATE_MOVED",
  "YEAR_TO_DATE_SKIPPED",
];

/**
 * The status to keep after a check. A rejected run that has been overtaken stays rejected: as a draft it would hold its
 * pay period again, and stop the run that took it.
 */
export function statusAfterCheck(
  current: SubmissionStatus | null | undefined,
  validation: FpsValidation,
): "ready" | "draft" | "rejected" {
  const isOvertaken = current === "rejected" && OVERTAKEN.includes(validation.detail);
  return isOvertaken ? "rejected" : deriveSubmissionStatus(validation);
}

/** The employer's references make an FPS impossible: each is named with the field where it is entered. */
export function refProblemsValidation(
  problems: readonly DataProblem[],
  warnings: readonly DataProblem[] = [],
): FpsValidation {
  return {
    validated: true,
    valid: false,
    error: false,
    xsdErrors: [],
    schematronErrors: [],
    errors: [...problems],
    warnings: [...warnings],
    detail: problems[0]?.code,
    field: problems[0]?.field,
    reason: problems.map(({ tr }) => tr).join(" "),
    reasonEn: problems.map(({ en }) => en).join(" "),
  };
}

/** A message in both languages as its two halves. */
function apart(message = ""): { tr: string; en: string } {
  const [tr, en] = message.split(" / ");
  return { tr: tr || message, en: en || message };
}

/** A refused final submission holds the run back; its FPS was built without one. */
export function applyFinalDecision(
  validation: FpsValidation,
  decision: Pick<FinalDecision, "errors" | "warnings">,
): FpsValidation {
  const warnings = decision.warnings.map((issue) => ({ ...issue, ...apart(issue.message) }));
  const warned =
    warnings.length > 0
      ? { ...validation, warnings: [...(validation.warnings ?? []), ...warnings] }
      : validation;
  const [refusal] = decision.errors;
  if (!refusal) return warned;
  const { tr: reason, en: reasonEn } = apart(refusal.message);
  const errors = [...(validation.errors ?? []), ...decision.errors];
  return { ...warned, errors, valid: false, reason, reasonEn, detail: refusal.code };
}
