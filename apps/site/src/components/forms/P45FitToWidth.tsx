"use client";

import { type ReactNode, useEffect, useRef } from "react";
import { keepFitted, shrinkToFit } from "../document/fitToWidth.ts";

const SHEET_GAP_PX = 16;

function fitSheets(container: HTMLElement): void {
  for (const sheet of container.querySelectorAll<HTMLElement>(".p45-sheet")) {
    const scale = shrinkToFit(sheet, container);
    // A scaled sheet keeps its full height in the layout, so the margin takes the difference back.
    // The next sheet's top margin would add to a negative one, so a scaled sheet has none.
    const unusedPx = sheet.offsetHeight * (1 - (scale ?? 1));
    sheet.style.marginBottom = scale === null ? "" : `${SHEET_GAP_PX - unusedPx}px`;
    sheet.style.marginTop = scale === null ? "" : "0";
  }
}

/** Shrinks A4 sheets to a narrow screen. The print rules undo it. */
export function P45FitToWidth({ children }: { children: ReactNode }) {
  const containerRef = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const container = containerRef.current;
    return container ? keepFitted(() => fitSheets(container)) : undefined;
  }, []);
  return (
    <div ref={containerRef} className="p45-fit">
      {children}
    </div>
  );
}
