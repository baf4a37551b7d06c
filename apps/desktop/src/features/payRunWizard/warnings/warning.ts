import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";

/** Something in a payment that the user should check before it is sent. */
export interface Warning {
  /** Step 2 shows a warning in the payment's row, and step 3 also in a list above all payments. */
  steps: readonly ("details" | "review")[];
  /** Null if there is nothing to check. */
  textOf: (payment: WorkedRow, t: T) => string | readonly string[] | null;
}

export type Warnings = Readonly<Record<string, Warning>>;

export const EVERYWHERE = ["details", "review"] as const;
