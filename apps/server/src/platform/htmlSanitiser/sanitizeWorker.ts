/** The sanitiser's worker process. */
import { answerParent } from "../childProcesses/answerParent.ts";
import { rebuildHtml, type SanitizeKind, type SanitizeOptions } from "./htmlSanitize.ts";

export interface SanitizeQuestion {
  kind: SanitizeKind;
  html: string;
  options: SanitizeOptions;
}

export interface SanitizeAnswer {
  /** Null for a refused input. */
  html: string | null;
}

// Warm-up: the first run is the slowest, and must not count against a job's timeout.
rebuildHtml("rich", "<p>ready</p>");

function answerTo({ kind, html, options }: SanitizeQuestion): SanitizeAnswer {
  try {
    return { html: rebuildHtml(kind, html, options) };
  } catch {
    return { html: null };
  }
}

answerParent((question: SanitizeQuestion) => Promise.resolve(answerTo(question)));
