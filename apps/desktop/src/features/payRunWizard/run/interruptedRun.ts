import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Facts, RunRow } from "./runRow.ts";
import type { RunImport, Ticks } from "./selection.ts";

/** A typed pay run whose session ended by itself. */
export interface InterruptedRun {
  paymentDate: Day;
  step: "employees" | "details" | "review";
  ticks: Ticks;
  imports: readonly RunImport[];
  rows: readonly RunRow[];
  hasEdits: boolean;
  finalChoice: FinalChoice | null;
  /** The records that the rows were worked out on. They may have changed since. */
  factsById: ReadonlyMap<string, Facts>;
}
