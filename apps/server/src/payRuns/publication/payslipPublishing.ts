/**
 * The interface for publishing payslips to the phone app. A later folder implements it, so the process passes
 * it in.
 */
export interface Published {
  published: number;
  skipped: number;
  results: readonly { corrected?: boolean }[];
}

/** Publishes every payslip of an accepted run. Skips those already published and unchanged. */
export type PublishBatch = (batchId: string, by: "user") => Promise<Published>;
