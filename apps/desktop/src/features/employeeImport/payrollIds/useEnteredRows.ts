import { useState } from "react";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "../core/fields.ts";
import type { PlannedRow } from "./plannedRow.ts";

/**
 * Keeps the fields of every row that the focus has been in. An answer may settle the field that somebody has gone on to, or
 * leave the whole row out: without its field, what is typed there would be lost.
 */
export function useEnteredRows(plan: readonly PlannedRow[]) {
  const [entered, setEntered] = useState<ReadonlyMap<number, ReadonlySet<FieldKey>>>(new Map());
  const rows = plan.map((row) => {
    const kept = entered.get(row.index);
    if (!kept || row.leftOut === "unticked") return row;
    const fields = EMPLOYEE_IMPORT_FIELDS.flatMap(
      ({ key }) => row.fields.find((field) => field.key === key) ?? (kept.has(key) ? { key } : []),
    );
    return { ...row, fields };
  });

  function enter({ index, fields }: PlannedRow) {
    const known = entered.get(index);
    if (known && fields.every(({ key }) => known.has(key))) return;
    setEntered(new Map(entered).set(index, new Set(fields.map(({ key }) => key))));
  }
  return { rows, enter, isEntered: ({ index }: PlannedRow) => entered.has(index) };
}
