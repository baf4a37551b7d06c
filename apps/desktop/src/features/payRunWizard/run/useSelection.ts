import type { ImportApplied, ImportedPayRow } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toast } from "@quorvex/ui/toast.ts";
import { useCallback, useMemo, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { Facts } from "./runRow.ts";
import {
  admitImport,
  type Candidate,
  candidateOf,
  isTicked,
  MAX_MULTI_EMPLOYEES,
  type Ticks,
  toggleSelectAll,
} from "./selection.ts";

export interface ImportInfo {
  fileName: string;
  rows: ReadonlyMap<string, ImportedPayRow>;
  skipped: ImportApplied["skipped"];
}

/** The state of step 1: the ticks and the imported hours. */
export function useSelection(
  employees: readonly Facts[],
  paymentDate: Day,
  preselectedId: string | undefined,
) {
  const t = useT(texts);
  const [ticks, setTicks] = useState<Ticks>(
    () => new Map(preselectedId ? [[preselectedId, "normal"]] : []),
  );
  const [importInfo, setImportInfo] = useState<ImportInfo | null>(null);
  const candidates = useMemo(
    () => employees.map((facts) => candidateOf(facts, paymentDate)),
    [employees, paymentDate],
  );
  const chosen = useMemo(
    () => candidates.filter((candidate) => isTicked(candidate, ticks)),
    [candidates, ticks],
  );

  const setTick = useCallback((id: string, tick: "normal" | "extra" | null) => {
    setTicks((current) => {
      const next = new Map(current);
      if (tick) next.set(id, tick);
      else next.delete(id);
      return next;
    });
  }, []);

  return {
    candidates,
    chosen,
    ticks,
    setTick,
    importInfo,
    /** Forgets the ticks that the payday doesn't allow. From step 2 on, a tick means a row. */
    dropIdleTicks: () => setTicks(new Map(chosen.map(({ id }) => [id, ticks.get(id) ?? "normal"]))),
    dropImport: () => setImportInfo(null),
    toggleAll(listed: readonly Candidate[]) {
      const toggled = toggleSelectAll(candidates, listed, ticks);
      setTicks(toggled.ticks);
      if (toggled.isOverLimit)
        toast.info(t("createPayrollModal.employeeSearch.runLimit", { max: MAX_MULTI_EMPLOYEES }));
    },
    /** Replaces an earlier import, and ticks the employees of this one. */
    applyImport: (
      rows: readonly ImportedPayRow[],
      { fileName, skipped }: Omit<ImportInfo, "rows">,
    ) => {
      const { kept, notSelectable } = admitImport(candidates, rows);
      setImportInfo({ fileName, rows: kept, skipped: [...skipped, ...notSelectable] });
      setTicks(
        (current) =>
          new Map([...current, ...[...kept.keys()].map((id) => [id, "normal"] as const)]),
      );
      return { selected: kept.size, notSelectable };
    },
  };
}
