/** Headings that ask the opposite of their field: a yes below "Opted out" is a no to the pension. */
import type { FieldKey } from "./fields.ts";
import { _norm } from "./headers.ts";
import { meaningOf } from "./words.ts";

/** "Student loan finished" and "No student loan". */
const NO_LOAN = { heading: /^no|finished|ended|stopped|repaid/u, yes: "no", no: "yes" };

/** What a yes and a no below the heading say of the field. */
const OPPOSITES: Partial<Record<FieldKey, { heading: RegExp; yes: string; no: string }>> = {
  workplacePension: {
    heading: /^(?!.*opt(?:ed)?in).*(?:opt(?:ed|ing)?out|not(?:in|enrol))/u,
    yes: "opt-out",
    no: "opt-in",
  },
  basisNonCumulative: {
    heading: /^(?!.*(?:non|w1|wk1|week1)).*cumulative/u,
    yes: "cumulative",
    no: "week 1",
  },
  studentLoan: NO_LOAN,
  pgLoan: NO_LOAN,
};

function oppositeOf(key: FieldKey, heading: string) {
  const opposite = OPPOSITES[key];
  return opposite?.heading.test(_norm(heading)) ? opposite : undefined;
}

/** The cell in the field's own words, if its heading turns a yes or a no round. */
export function withHeadingsSense(key: FieldKey, heading: string, cell: string): string {
  const answer = meaningOf("yesNo", cell);
  return (answer && oppositeOf(key, heading)?.[answer as "yes" | "no"]) || cell;
}

/** A yes or a no to the field, in words that mean the same below the heading. */
export function asBelowHeading(key: FieldKey, heading: string, typed: string): string {
  const answer = meaningOf("yesNo", typed);
  return (answer && oppositeOf(key, heading)?.[answer === "yes" ? "no" : "yes"]) || typed;
}
