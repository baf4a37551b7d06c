import { useState } from "react";
import { type KeyedRow, mergeRows, type RowKind } from "./mergeRows.ts";

/**
 * A list that is edited in a form and saved as a whole. When another `stored` list arrives, because a colleague
 * has saved one, the user's changes are laid over it. Without an entry the form starts with a blank one.
 */
export function useRows<Row extends KeyedRow>(
  stored: readonly Row[],
  kind: RowKind<Row>,
  added: readonly Row[] = [],
) {
  const listed = [...stored, ...added];
  const opening = listed.length > 0 ? listed : [kind.blank];
  const [state, setState] = useState({ loaded: stored, rows: opening });
  let { rows } = state;
  if (JSON.stringify(stored) !== JSON.stringify(state.loaded)) {
    rows = mergeRows({ loaded: state.loaded, mine: rows, stored }, kind);
    setState({ loaded: stored, rows });
  }

  function setRows(change: (rows: Row[]) => Row[]): void {
    setState((current) => ({ ...current, rows: change(current.rows) }));
  }
  return {
    rows,
    /** What the form shows without the user's changes. */
    opening,
    setRows,
    add: () => {
      setRows((current) => {
        const key = Math.max(-1, ...[...stored, ...current].map((row) => row.key)) + 1;
        return [...current, { ...kind.blank, key }];
      });
    },
    change: (key: number, changes: Partial<Row>) =>
      setRows((current) => current.map((row) => (row.key === key ? { ...row, ...changes } : row))),
    remove: (key: number) => setRows((current) => current.filter((row) => row.key !== key)),
  };
}
