/** Brings a typed pay run back after a session that ended by itself. */
import type { FinalChoice } from "@quorvex/contracts/finalSubmission";
import type { Day } from "@quorvex/contracts/payPeriod";
import { useEffect, useEffectEvent, useState } from "react";
import {
  dropUnfinished,
  keepUnfinished,
  unfinishedWork,
} from "../../../shared/session/unfinishedWork.ts";
import { useUser } from "../../../shared/session/useSession.ts";
import type { Facts, RunRow } from "./runRow.ts";
import type { RunImport, Ticks } from "./selection.ts";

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

/** The run that was interrupted on this page. Undefined unless there is one. */
export function useInterruptedRun(path: string): InterruptedRun | undefined {
  const userId = useUser()?._id;
  const [run] = useState(() => {
    const work = unfinishedWork(userId);
    return work?.path === path ? (work.state as InterruptedRun) : undefined;
  });
  useEffect(() => {
    if (run) dropUnfinished();
  }, [run]);
  return run;
}

/** `run` is null while there is nothing to keep. */
export function useKeepInterrupted(path: string, run: InterruptedRun | null): void {
  // The store forgets the user before the page closes.
  const [userId] = useState(useUser()?._id);
  const keep = useEffectEvent(() => {
    if (userId && run) keepUnfinished({ userId, path, state: run });
  });
  useEffect(() => () => keep(), []);
}
