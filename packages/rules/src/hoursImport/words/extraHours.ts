/** Hours that come on top of a salary: the heading of their column, or the title or the name of the file, says it. */
import { monthNamed, weekdayNamed } from "../../calendar/dayWords.ts";
import { foldText } from "../../text/search.ts";

const EXTRA =
  /\b(?:(?:additional|extra) (?:h(?:ou)?rs?|shifts?|time|work)|over-?\s?time(?: h(?:ou)?rs?)?|ek (?:mesai|saat)\w*|fazla (?:mesai|calisma)\w*)\b/gu;
/** "Overtime claim form, week ending 3 January". Beside anything else, such as "and" or "after", there may be other hours, too. */
const BESIDE = new Set(
  "beginning c claim claimed claims commencing date e ending for form forms from list log month monthly nd of paid payroll rd record report sheet sheets st staff starting summary th the this timesheet timesheets to total w wb wc we week weekly wk worked".split(
    " ",
  ),
);

/** True for "Extra hours January" and "Overtime", but not for "Hours and overtime". */
export function areExtraHours(text: string, companyName = ""): boolean {
  const folded = foldText(text);
  const rest = folded.replaceAll(EXTRA, " ");
  const company: readonly string[] = foldText(companyName).match(/\p{L}+/gu) ?? [];
  const isKnown = (word: string) =>
    BESIDE.has(word) || company.includes(word) || monthNamed(word) > 0 || weekdayNamed(word) >= 0;
  const hasOthers = /[&+%£*×]|(?<![\d.])\d\.\d+(?![\d.])/u.test(rest);
  return rest !== folded && !hasOthers && (rest.match(/\p{L}+/gu) ?? []).every(isKnown);
}
