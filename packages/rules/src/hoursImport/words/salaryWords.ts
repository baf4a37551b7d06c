import { normHeader } from "../cells/headers.ts";

const SAYS_SALARY =
  /^(?:(?:annual|as|fixed|monthly|normal|on|pay|per|salary|same|usual|wages|weekly) )*(?:contract|fixed|normal|pay|salar(?:y|ied)|usual|wages?)$/u;
const SAYS_UNCHANGED =
  /^(?:no changes?|(?:normal|usual) (?:hours|month|week)|paid as (?:normal|usual)|(?:same )?as (?:before|last (?:month|time|week)))$/u;

/** True for "Salary as usual" and "Same as last week", but not for "Salary?". */
export function saysSalaryIsDue(text: unknown): boolean {
  if (typeof text !== "string" || text.includes("?")) return false;
  return [SAYS_SALARY, SAYS_UNCHANGED].some((words) => words.test(normHeader(text)));
}
