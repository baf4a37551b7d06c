/**
 * What this room needs of the publication of payslips to the phone app, which joins after this one: the process that has
 * both hands it over.
 */
export interface Published {
  published: number;
  skipped: number;
  results: readonly { corrected?: boolean }[];
}

/** Publishes every payslip of an accepted run; those that are published as they are stay. */
export type PublishBatch = (batchId: string, by: "user") => Promise<Published>;
