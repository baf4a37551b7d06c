/** The thread in which HTML is cleaned. */
import { answerQuestions } from "../workerThread.ts";
import { rebuildHtml, type SanitizeKind, type SanitizeOptions } from "./htmlSanitize.ts";

export interface SanitizeQuestion {
  kind: SanitizeKind;
  html: string;
  options: SanitizeOptions;
}

// The first run costs the most, so it comes before any that is timed.
rebuildHtml("rich", "<p>ready</p>");

/** Null refuses the input. */
answerQuestions(({ kind, html, options }: SanitizeQuestion): string | null => {
  try {
    return rebuildHtml(kind, html, options);
  } catch {
    return null;
  }
});
