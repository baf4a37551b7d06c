import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";

/** A warning that many people can have at once: the list above all payments gives the advice only once. */
export interface AdvisedText {
  /** What differs from person to person. */
  detail: string;
  advice: string;
}

/** Something in a payment that the user should check before it is sent. */
export interface Warning {
  /** Step 2 shows a warning in the payment's row, and step 3 also in a list above all payments. */
  steps: readonly ("details" | "review")[];
  /** Null if there is nothing to check. */
  textOf: (
    payment: WorkedRow,
    t: T,
  ) => string | AdvisedText | readonly (string | AdvisedText)[] | null;
}

export type Warnings = Readonly<Record<string, Warning>>;

export const EVERYWHERE = ["details", "review"] as const;
