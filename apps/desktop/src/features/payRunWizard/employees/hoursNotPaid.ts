/** Who has hours in a file and isn't in the pay run: the import has named them, but that can be days ago. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isHoursKind } from "@quorvex/rules/hours/hourLines";
import { isLeftOut } from "@quorvex/rules/hoursImport/totals/buildApply";
import { asSentence, issueText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import { notAddedNote } from "../run/notAdded.ts";
import { type Candidate, rowSelectable, type RunImport } from "../run/selection.ts";
import { type ReplacedPay, replacedPay, standingImports } from "../run/severalImports.ts";
import type { T } from "../texts.ts";
import type { PaidRun } from "./notPayable.ts";

/** True if another run of the pay period has paid as many hours, as where a company's staff are paid in two runs. */
function hasOtherRunPaid({ facts, flags }: Candidate, hours: number | undefined): boolean {
  const run = flags.openPayrollBatch?.batchId;
  const paid = facts.recentPayrolls.findLast(({ batchId }) => batchId === run);
  return paid !== undefined && (paid.workingHours ?? 0) === (hours ?? 0);
}

const ABOUT_SALARY = new Set(["PAY_DIFFERS", "SALARY_NOT_ADDED"]);

function whyNotPaid(
  candidate: Candidate,
  { standing, replaced }: { standing: readonly RunImport[]; replaced: readonly ReplacedPay[] },
  { frequencies }: PaidRun,
  t: T,
): string | null {
  const { id, facts } = candidate;
  const hoursT = importTexts[t.language];
  const files = standing.filter(({ isFromPhone }) => !isFromPhone);
  const withHours = files.filter(({ rows }) =>
    rows.get(id)?.hourLines.some(({ kind }) => isHoursKind(kind)),
  );
  const file = withHours.at(-1) ?? files.findLast(({ rows }) => rows.has(id));
  if (file && hasOtherRunPaid(candidate, file.rows.get(id)?.workingHours)) return null;
  if (file && rowSelectable(candidate)) return t("leftOut.hasHours", { file: file.fileName });
  const own = replaced.find(({ employeeIds }) => employeeIds.includes(id));
  if (own) {
    const { part, before, now } = own;
    return hoursT(`timesheetImport.replaced.${part}`, { before, now });
  }
  // Another salary in the file doesn't keep anybody out of the pay run, and `notTicked` knows whose salary is due.
  const issue = files
    .flatMap(({ skipped }) => skipped)
    .findLast(({ employeeId, code }) => employeeId === id && !ABOUT_SALARY.has(code));
  const freq = normaliseFreq(facts.payrollType);
  // The file of a weekly run can have monthly staff, who aren't due.
  const isDue = freq === null || frequencies.includes(freq);
  if (!issue || !isDue) return null;
  const note = issue.code === "NOT_SELECTABLE" && notAddedNote(candidate, new Map(), t);
  if (note) return note.why;
  const reason = asSentence(issueText(hoursT, issue, "review"));
  // What else the file has for them doesn't say that they get nothing.
  if (isLeftOut(issue)) return `${t("leftOut.notTicked")} ${reason}`;
  // An error in their row can't be mended here.
  return issue.params["column"] ? `${reason} ${t("leftOut.owed")}` : reason;
}

/** Their names, by the reason. */
export function hoursNotPaid(
  candidates: readonly Candidate[],
  imports: readonly RunImport[],
  run: PaidRun,
  t: T,
): ReadonlyMap<string, string[]> {
  const found = new Map<string, string[]>();
  if (imports.length === 0) return found;
  const settled = { standing: standingImports(imports), replaced: replacedPay(imports) };
  for (const candidate of candidates) {
    const why = whyNotPaid(candidate, settled, run, t);
    if (why) found.set(why, [...(found.get(why) ?? []), candidate.name]);
  }
  for (const { fileName, withoutRecord = [] } of settled.standing)
    if (withoutRecord.length > 0)
      found.set(t("leftOut.noRecord", { file: fileName }), [...withoutRecord]);
  return found;
}
