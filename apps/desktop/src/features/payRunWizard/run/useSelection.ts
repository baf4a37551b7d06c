import type { ImportedPayRow } from "@quorvex/contracts/hoursImport";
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
  type RunImport,
  type Ticks,
  toggleSelectAll,
  withImport,
} from "./selection.ts";

/** The state of step 1: the ticks and the imported hours. */
export function useSelection(
  employees: readonly Facts[],
  paymentDate: Day,
  initial: { ticks: Ticks; imports: readonly RunImport[] },
) {
  const t = useT(texts);
  const [ticks, setTicks] = useState(initial.ticks);
  const [imports, setImports] = useState(initial.imports);
  const importedRows = useMemo(() => new Map(imports.flatMap(({ rows }) => [...rows])), [imports]);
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
    imports,
    /** By employee id. */
    importedRows,
    /** Forgets the ticks that the payday doesn't allow. From step 2 on, a tick means a row. */
    dropIdleTicks: () => setTicks(new Map(chosen.map(({ id }) => [id, ticks.get(id) ?? "normal"]))),
    dropImport: (importId: string) =>
      setImports((current) => current.filter((one) => one.importId !== importId)),
    toggleAll(listed: readonly Candidate[]) {
      const toggled = toggleSelectAll(candidates, listed, ticks);
      setTicks(toggled.ticks);
      if (toggled.isOverLimit)
        toast.info(t("createPayrollModal.employeeSearch.runLimit", { max: MAX_MULTI_EMPLOYEES }));
    },
    /** Ticks the employees of the import. */
    applyImport: (rows: readonly ImportedPayRow[], source: Omit<RunImport, "rows">) => {
      const { kept, notSelectable } = admitImport(candidates, rows);
      const skipped = [...source.skipped, ...notSelectable];
      setImports((current) => withImport(current, { ...source, rows: kept, skipped }));
      setTicks(
        (current) =>
          new Map([...current, ...[...kept.keys()].map((id) => [id, "normal"] as const)]),
      );
      return { selected: kept.size, notSelectable, rows: kept };
    },
  };
}
