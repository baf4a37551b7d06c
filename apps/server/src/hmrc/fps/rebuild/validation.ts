/** Derives a run's status from its FPS validation record. */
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

/** The codes which mean that other payrolls have replaced a rejected run. */
const OVERTAKEN: readonly (string | undefined)[] = [
  "PERIOD_ALREADY_PAID",
  "YEAR_TO_DATE_MOVED",
  "YEAR_TO_DATE_SKIPPED",
];

/**
 * The status to store after validation. A replaced rejected run stays rejected: as a draft it would occupy
 * its pay period again and block its replacement.
 */
export function statusAfterCheck(
  current: SubmissionStatus | null | undefined,
  validation: FpsValidation,
): "ready" | "draft" | "rejected" {
  const isOvertaken = current === "rejected" && OVERTAKEN.includes(validation.detail);
  return isOvertaken ? "rejected" : deriveSubmissionStatus(validation);
}

/** A failed validation for invalid employer references, each with the field where it is entered. */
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

/** Splits a bilingual message into Turkish and English. */
function apart(message = ""): { tr: string; en: string } {
  const [tr, en] = message.split(" / ");
  return { tr: tr || message, en: en || message };
}

/** A refused final submission blocks the run. Its FPS was built without the final-submission indicators. */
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
