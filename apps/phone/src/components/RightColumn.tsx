import type { ReactNode } from "react";
import { Column } from "./Stack";

/** The right end of a row that shows an amount above a badge. */
export function RightColumn({ children }: { children: ReactNode }) {
  return (
    <Column gap={4} style={{ alignItems: "flex-end" }}>
      {children}
    </Column>
  );
}
