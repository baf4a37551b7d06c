/** What the offline check says of an RTI message before it is sent. */
import type { TaxYearLabel } from "./payPeriod.ts";

/** The year's schema refuses something. */
export interface XsdError {
  /** Of the checked body, which has each employee and employment on a line of its own. */
  line?: number;
  /** Which of an FPS's employments that is: "Employee[3]/Employment[1]"; none outside of them. */
  location?: string;
  message: string;
}

/** A broken business rule. A note of the check itself has a message alone. */
export interface RuleError {
  /** HMRC's number of the rule. */
  number?: string;
  type?: string;
  /** Where in the message, as an XPath. */
  location?: string;
  message: string;
}

/** The stored form; without a verdict it says why. */
export type MessageCheck =
  | { validated: false; reason: string }
  | {
      validated: true;
      taxYear: TaxYearLabel;
      valid: boolean;
      wellFormed: boolean;
      xsdErrors: XsdError[];
      schematronErrors: RuleError[];
    };
