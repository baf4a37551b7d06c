/** Who has hours in a file or from the phone and isn't in the pay run: the import has named them, but that can be days ago. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { isHoursKind } from "@quorvex/rules/hours/hourLines";
import { hoursOwed, hoursPaidFor } from "@quorvex/rules/hours/hoursAccount";
import { isLeftOut } from "@quorvex/rules/hoursImport/totals/buildApply";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { asSentence, issueText } from "../../hoursImport/importTexts.ts";
import { texts as importTexts } from "../../hoursImport/texts.ts";
import { daysPaidOn } from "../payment/daysPaid.ts";
import { mayBeAdditional, paidSince } from "../payment/owedHours.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import { notAddedNote } from "../run/notAdded.ts";
import { type Candidate, rowSelectable, type RunImport } from "../run/selection.ts";
import { type ReplacedPay, replacedPay, standingImports } from "../run/severalImports.ts";
import type { T } from "../texts.ts";
import type { LeftOut } from "./leftOut.ts";
import { isDue, isDueAtEarlierFrequency, type PaidRun } from "./notPayable.ts";

/** True if another run of the pay period has paid as many hours, as where a company's staff are paid in two runs. */
function hasOtherRunPaid({ facts, flags }: Candidate, hours: number | undefined): boolean {
  const run = flags.openPayrollBatch?.batchId;
  const paid = facts.recentPayrolls.findLast(({ batchId }) => batchId === run);
  return paid !== undefined && (paid.workingHours ?? 0) === (hours ?? 0);
}

type Advice = string | Pick<LeftOut, "advice" | "canAdd">;

const ABOUT_SALARY = new Set(["PAY_DIFFERS", "SALARY_NOT_ADDED"]);

/** Why this person isn't paid the hours that the employer has entered on the phone. Null if none are owed now. */
function whyNotFromPhone(
  candidate: Candidate,
  { worked, standing }: { worked: readonly WorkedRow[]; standing: readonly RunImport[] },
  run: PaidRun,
  t: T,
): Advice | null {
  const { id, facts } = candidate;
  const basis = worked[0]?.basis;
  const days = basis && daysPaidOn(basis.paymentDate, facts, basis);
  // Newer hours are for the next payday.
  const waiting = (basis?.entered?.get(id) ?? []).filter((one) => days && one.start <= days.end);
  const paid = basis ? paidSince(waiting, facts, basis) : [];
  const isOwed = waiting.some((one) => {
    const owed = hoursOwed(one, paid);
    return owed > 0 || (owed < 0 && mayBeAdditional(one.hours, hoursPaidFor(one, paid)));
  });
  // A salary covers the hours.
  if (!isOwed || facts.salaryType !== "hourly") return null;
  if (palOnly(facts)) {
    const freq = normaliseFreq(facts.payrollType);
    if (freq !== null && !run.frequencies.includes(freq)) return null;
    return rowSelectable(candidate)
      ? `${t("leftOut.onPhone")} ${t("leftOut.owed")}`
      : (notAddedNote(candidate, new Map(), t)?.why ?? null);
  }
  if (!rowSelectable(candidate) || !isDue(facts, run)) return null;
  const refused = standing
    .flatMap(({ isFromPhone, skipped }) => (isFromPhone ? skipped : []))
    .findLast(({ employeeId, code }) => employeeId === id && code !== "NOT_SELECTABLE");
  if (!refused)
    return { advice: `${t("leftOut.notTicked")} ${t("leftOut.onPhone")}`, canAdd: true };
  const reason = issueText(importTexts[t.language], refused, "review");
  return `${asSentence(reason)} ${t("leftOut.owed")}`;
}

function whyNotPaid(
  candidate: Candidate,
  { standing, replaced }: { standing: readonly RunImport[]; replaced: readonly ReplacedPay[] },
  run: PaidRun,
  t: T,
): Advice | null {
  const { id, facts } = candidate;
  const hoursT = importTexts[t.language];
  const files = standing.filter(({ isFromPhone }) => !isFromPhone);
  const isInFile = files.some(
    ({ rows, skipped }) => rows.has(id) || skipped.some(({ employeeId }) => employeeId === id),
  );
  if (isInFile && isDueAtEarlierFrequency(candidate, run))
    return t("createPayrollModal.extra.why.changeBack");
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
  const isTheirPayday = freq === null || run.frequencies.includes(freq);
  if (!issue || !isTheirPayday) return null;
  const note = issue.code === "NOT_SELECTABLE" && notAddedNote(candidate, new Map(), t);
  if (note) return note.why;
  const reason = asSentence(issueText(hoursT, issue, "review"));
  // What else the file has for them doesn't say that they get nothing.
  if (isLeftOut(issue)) return { advice: `${t("leftOut.notTicked")} ${reason}`, canAdd: true };
  // An error in their row can't be mended here.
  const isOpen = Boolean(issue.params["column"]) || issue.code === "BELOW_NMW";
  return isOpen ? `${reason} ${t("leftOut.owed")}` : reason;
}

export function hoursNotPaid(
  candidates: readonly Candidate[],
  { imports, worked }: { imports: readonly RunImport[]; worked: readonly WorkedRow[] },
  run: PaidRun,
  t: T,
): LeftOut[] {
  const settled = { standing: standingImports(imports), replaced: replacedPay(imports) };
  const found = candidates.flatMap((candidate): LeftOut[] => {
    const { id, name } = candidate;
    const why =
      whyNotPaid(candidate, settled, run, t) ??
      whyNotFromPhone(candidate, { ...settled, worked }, run, t);
    if (why === null) return [];
    return [{ id, name, ...(typeof why === "string" ? { advice: why } : why) }];
  });
  const unknown = settled.standing.flatMap(({ fileName, withoutRecord = [] }) => {
    const advice = t("leftOut.noRecord", { file: fileName });
    return withoutRecord.map((name): LeftOut => ({ id: null, name, advice }));
  });
  return [...found, ...unknown];
}
