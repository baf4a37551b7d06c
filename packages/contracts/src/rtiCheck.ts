/** The result of validating an RTI message offline, before it is sent. */
import type { TaxYearLabel } from "./payPeriod.ts";

/** A violation of the tax year's XML schema. */
export interface XsdError {
  /** The line in the validated body, where each employee and employment has a line of its own. */
  line?: number;
  /** The employment at that line, e.g. "Employee[3]/Employment[1]"; absent for a line outside any employment. */
  location?: string;
  message: string;
}

/** A violated business rule. A note from the validator itself has only a message. */
export interface RuleError {
  /** HMRC's number of the rule. */
  number?: string;
  type?: string;
  /** Where in the message, as an XPath. */
  location?: string;
  message: string;
}

/** The stored result. If validation couldn't run, it holds the reason. */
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

/** The employee and the field that an error is about, in a clerk's terms. */
export interface ErrorSubject {
  scope: "employee" | "general";
  /** The entry of the FPS's `employeeData`, counted from 1. */
  employeeIndex: number | null;
  employeeName: string | null;
  /** Checks of earlier releases lack it. */
  employeeId?: string;
  nino: string | null;
  payId: string | null;
  /** The element's name, and how it is shown. */
  field: string | null;
  fieldLabel: string | null;
  /** The employee, the field and the error in one line. */
  summary: string;
}

export type XsdErrorKind = "notExpected" | "missing" | "pattern" | "length" | "invalid";

export type PlacedXsdError = XsdError &
  ErrorSubject & {
    kind: XsdErrorKind;
    /** The rejected value, if the schema error quotes it. */
    value: string | null;
  };

export type PlacedRuleError = RuleError & ErrorSubject;

/** An FPS validation result with each error mapped to its employee. */
export type FpsCheck =
  | Extract<MessageCheck, { validated: false }>
  | (Omit<Extract<MessageCheck, { validated: true }>, "xsdErrors" | "schematronErrors"> & {
      xsdErrors: PlacedXsdError[];
      schematronErrors: PlacedRuleError[];
    });
