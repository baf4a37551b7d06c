/** The steps of a move that are done, so that a completion can resume after a crash. */
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { type TransferFields, updateWhere } from "../shared/state.ts";

export type JournalStep =
  | "lock"
  | "recheck"
  | "owner"
  | "archive"
  | "carried"
  | "links"
  | "removals"
  | "copies"
  | "phone"
  | "after"
  | "revertPhone";

export function jstep(step: JournalStep, n?: number): CompanyTransfer["journal"][number] {
  return { step, at: new Date(), ...(n !== undefined && { n }) };
}

/** When the step was done; undefined if it wasn't. */
export function doneAt({ journal }: CompanyTransfer, step: JournalStep): Date | undefined {
  return journal.find((entry) => entry.step === step)?.at;
}

/** Records a step once. Null if another caller already has. */
export function record(
  t: CompanyTransfer,
  step: JournalStep,
  { n, set = {} }: { n?: number; set?: TransferFields } = {},
): Promise<CompanyTransfer | null> {
  return updateWhere(
    t,
    { "journal.step": { $ne: step } },
    { $set: set, $push: { journal: jstep(step, n) } },
  );
}
