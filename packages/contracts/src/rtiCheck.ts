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

/** Whose error it is, and in which field, by the names that a clerk knows. */
export interface ErrorSubject {
  scope: "employee" | "general";
  /** The entry of the FPS's `employeeData`, counted from 1. */
  employeeIndex: number | null;
  employeeName: string | null;
  nino: string | null;
  payId: string | null;
  /** The element's name, and how it is shown. */
  field: string | null;
  fieldLabel: string | null;
  /** All of it and the error in one line. */
  summary: string;
}

export type XsdErrorKind = "notExpected" | "missing" | "pattern" | "length" | "invalid";

export type PlacedXsdError = XsdError &
  ErrorSubject & {
    kind: XsdErrorKind;
    /** What the schema refused, when it says so. */
    value: string | null;
  };

export type PlacedRuleError = RuleError & ErrorSubject;

/** The check of an FPS with its errors led back to employees. */
export type FpsCheck =
  | Extract<MessageCheck, { validated: false }>
  | (Omit<Extract<MessageCheck, { validated: true }>, "xsdErrors" | "schematronErrors"> & {
      xsdErrors: PlacedXsdError[];
      schematronErrors: PlacedRuleError[];
    });
