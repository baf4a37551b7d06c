import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { Advice } from "../payment/advice.ts";
import type { RowSummary } from "../payment/rowSummary.ts";
import type { Facts } from "../payment/runRow.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";

/** A payment that could be calculated. The others have no figures to check, so they have no warnings. */
export interface CalculatedRow extends WorkedRow {
  facts: Facts;
  payment: CalculatedPayment;
  summary: RowSummary;
}

export function isCalculated(worked: WorkedRow): worked is CalculatedRow {
  const { facts, payment, summary, refusal } = worked;
  return Boolean(facts && payment && summary) && !refusal;
}

export interface WarningText {
  text: string;
  /** The sum that the text names, for programs that read the warning. */
  pence?: number;
  /** Buttons that do what the text advises, and one that says that nothing has to be changed. Either ends the warning. */
  advice?: Advice;
  /** For a warning that many people can have at once: the review gives the advice once, with a detail for each of them. */
  parts?: {
    detail: string;
    advice: string;
    /** The details are left out if most people of the run have the warning. */
    isBrief?: true;
  };
}

type Found = string | WarningText;

/** Something in a payment that the user should check before it is sent. */
export interface Warning {
  /**
   * Step 2 shows a warning in the payment's row, unless the row is open and its panel says the same beside buttons. Step 3 shows
   * it in a list above all payments.
   */
  steps: readonly ("details" | "openRow" | "review")[];
  /** True if the payment has no field for the answer: it belongs to the employee's starter information. */
  isAboutStarter?: true;
  /** Null if there is nothing to check. */
  textOf: (payment: CalculatedRow, t: T) => Found | readonly Found[] | null;
}

export type Warnings = Readonly<Record<string, Warning>>;

export const EVERYWHERE = ["details", "openRow", "review"] as const;
/** For what the panel of an open row says too. */
export const OUTSIDE_PANEL = ["details", "review"] as const;
