/**
 * Spreadsheet keys for the inputs of step 2. An input takes part through `data-cell` (its column),
 * inside an element with `data-row` (the row's id). The focus starts in the open row, or else in the first.
 */
import { focusUnreadable } from "@quorvex/ui/formState.ts";
import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";

interface GridActions {
  toggleRow: (id: string) => void;
  /** False if there is no such page. */
  turnPage: (by: 1 | -1) => boolean;
}

function cellsOf(grid: HTMLElement, column: string): HTMLInputElement[] {
  return [...grid.querySelectorAll<HTMLInputElement>(`[data-cell="${column}"]`)];
}

function enter(cell: HTMLInputElement | undefined): void {
  cell?.focus();
  cell?.select();
  cell?.scrollIntoView({ block: "nearest" });
}

function directionOf({ key, shiftKey }: KeyboardEvent): 1 | -1 | null {
  if (key === "Enter") return shiftKey ? -1 : 1;
  return key === "ArrowDown" ? 1 : key === "ArrowUp" ? -1 : null;
}

export function useGridKeys(
  gridRef: { current: HTMLElement | null },
  { toggleRow, turnPage }: GridActions,
): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const { target: input, key } = event;
    const grid = gridRef.current;
    if (!grid || !(input instanceof HTMLInputElement)) return;
    // Enter in a box must not submit the step by accident.
    if (key === "Enter") event.preventDefault();
    if (key === "Enter" && (event.ctrlKey || event.metaKey)) return input.form?.requestSubmit();

    const column = input.dataset["cell"];
    const by = directionOf(event);
    if (!column || by === null) return;
    event.preventDefault();
    if (event.altKey)
      return toggleRow(input.closest<HTMLElement>("[data-row]")?.dataset["row"] ?? "");

    const cells = cellsOf(grid, column);
    const next = cells[cells.indexOf(input) + by];
    if (next) return enter(next);
    // Turning the page would hide an amount that can't be read, and it would count as empty.
    if (focusUnreadable(grid)) return;
    if (flushSync(() => turnPage(by))) enter(cellsOf(grid, column).at(by === 1 ? 0 : -1));
  });

  useEffect(() => {
    const grid = gridRef.current;
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    grid?.addEventListener("keydown", listener);
    const openRow = grid?.querySelector("[data-row]:has([aria-expanded=true])") ?? grid;
    enter(openRow?.querySelector<HTMLInputElement>("[data-cell]") ?? undefined);
    return () => grid?.removeEventListener("keydown", listener);
  }, [gridRef]);
}
