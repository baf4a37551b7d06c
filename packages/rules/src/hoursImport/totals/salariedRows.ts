/** Rows of people with a salary: what the hours, the times or the rate are doesn't matter for their basic pay. */
import { saysSalaryIsDue } from "../words/salaryWords.ts";
import type { ImportedRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import { hasRemarks, NEW_SALARY, saysMore, saysSalary } from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";
import { isTotalPay, withoutMonth } from "../words/namedKind.ts";
import { concernsPay } from "../beside/rowNotes.ts";
import { notImported } from "../beside/unreadColumns.ts";

const OTHERS =
  "(?:(?:any|every)(?:body|one) else|all others?|(?:all |the )+other (?:employees|people|staff)|(?:the )?rest(?: of (?:the )?(?:staff|team))?)";
/** Without the month: "Everyone else as" of "Everyone else as January". */
const OTHERS_AS_USUAL = new RegExp(
  `^(?:no changes? (?:for|to) ${OTHERS}|${OTHERS} (?:(?:are|is|paid|stays?|the) )*(?:no changes?|unchanged|(?:same )?as(?: per)?(?: (?:before|last month|normal|usual))?|same))$`,
  "u",
);

/** True for "No changes for anyone else" and "Everyone else as January" below a list of changes: their salaries are due, too. */
export function saysOthersAsUsual(line: string): boolean {
  const words = normHeader(line).replaceAll(
    / ?\b(?:please|thanks|thank you|this (?:month|week))\b/gu,
    "",
  );
  return OTHERS_AS_USUAL.test(withoutMonth(words).trim());
}

/** True for what stands in place of hours, of a time or of a rate. An amount may be due. */
function isInPlaceOfHours({ code, params }: ImportIssue): boolean {
  return code === "HOURS_INVALID" || code === "TIME_INVALID" || params["what"] === "rate";
}

function isNote({ code, params }: ImportIssue): boolean {
  return code === "COLUMN_NOT_IMPORTED" && hasRemarks(normHeader(params["header"]));
}

function asksForSalary(issue: ImportIssue): boolean {
  // "Salary" and an amount, where the file has one column for what something is.
  if (issue.code === "HOURS_MISSING") {
    const code = String(issue.params["payCode"]);
    return saysSalary(normHeader(code)) || isTotalPay(code);
  }
  const isThere = isInPlaceOfHours(issue) || isNote(issue);
  return isThere && saysSalaryIsDue(issue.params["text"]);
}

/** True if "Salary" stands in place of hours, or as a note: the row asks for the salary. */
export function namesSalary(row: Pick<ImportedRow, "issues" | "asksForSalary">): boolean {
  return row.asksForSalary === true || row.issues.some(asksForSalary);
}

/** A new salary is compared with that of the record, so the row needs no other remark. Whoever has an hourly rate has none. */
export function settleNewSalary(row: Pick<ImportedRow, "issues" | "salary">, isSalaried: boolean) {
  if (!NEW_SALARY.test(row.salary?.header ?? "")) return;
  // "From 1 March" needs no word, but "Plus a car allowance" does.
  const isMore = (text: string) => {
    const rest = text.replace(row.salary?.header ?? "", "").replace(/^, £[\d.]+/u, "");
    return concernsPay(rest) || rest.includes("£");
  };
  if (isSalaried)
    row.issues = row.issues.filter(({ code, params }) => {
      const text = String(params["text"]);
      return code !== "HOURS_OLDER" && (!NEW_SALARY.test(text) || isMore(text));
    });
  // A column "New salary" has no remark of its own.
  else if (row.issues.some(({ params }) => NEW_SALARY.test(String(params["text"]))))
    delete row.salary;
}

/** "Salary" in place of the hours says nothing new, and "see note" is a remark. Neither keeps a bonus in the row from being paid. */
export function issuesOfSalaried(issues: readonly ImportIssue[]): ImportIssue[] {
  return issues.flatMap((issue) => {
    if (asksForSalary(issue)) return [];
    const { column: header, text } = issue.params;
    if (!isInPlaceOfHours(issue) || typeof text !== "string") return issue;
    return saysMore(text, normHeader(String(header))) ? notImported({ header, text }) : [];
  });
}
