/** The sanitiser's worker thread. */
import { answerQuestions } from "../workerThread.ts";
import { rebuildHtml, type SanitizeKind, type SanitizeOptions } from "./htmlSanitize.ts";

export interface SanitizeQuestion {
  kind: SanitizeKind;
  html: string;
  options: SanitizeOptions;
}

// Warm-up: the first run is the slowest, and must not count against a job's timeout.
rebuildHtml("rich", "<p>ready</p>");

/** Answers null to refuse the input. */
answerQuestions(({ kind, html, options }: SanitizeQuestion): string | null => {
  try {
    return rebuildHtml(kind, html, options);
  } catch {
    return null;
  }
});
