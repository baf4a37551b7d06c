/** The problems that the server finds in a row, and the doubts of the reading, beside the fields that can mend them. */
import type { ImportProblem, ImportRowPreview } from "@quorvex/contracts/api/employees";
import { toPenny } from "@quorvex/rules/money/pounds";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "../core/fields.ts";
import type { Corrections } from "../core/matchedTable.ts";
import { isWrongPay, problemText } from "../core/problemText.ts";
import { isPaidByHour, LOWEST_SALARY } from "../core/readPay.ts";
import type { T } from "../texts.ts";
import { type FieldToMend, NONE, type PlannedRow } from "./plannedRow.ts";

const CELLS_TO_MEND = EMPLOYEE_IMPORT_FIELDS.map(({ key }) => key).filter(
  (key) => key !== "payrollId",
);
const MENDABLE: ReadonlySet<string> = new Set(CELLS_TO_MEND);
const PAY_WARNINGS: ReadonlySet<string> = new Set(["pay-missing", "PAY_UNLIKELY"]);
/** Whoever has no pay, or an odd one, needs one of the two amounts. */
const PAY_CELLS: ReadonlySet<FieldKey> = new Set(["salaryType", "fixedSalary", "hourlyPrice"]);
/** A new employee's statement also tells the tax code, and HMRC gets it with the start date. */
const STARTER_WARNINGS: ReadonlySet<string> = new Set(["START_MISSING", "tax-code-missing"]);
/** Where only the town is missing, the user shouldn't have to type it into the address. */
const TOWN_MISSING: ReadonlySet<string> = new Set(["ADDRESS_LINES_MIN", "address-one-line"]);

function textAt(problems: readonly ImportProblem[], key: FieldKey, t: T): string | undefined {
  const problem = problems.find(({ field }) => field === key);
  return problem && problemText(problem, t);
}

/** The problems that aren't in a cell. */
function otherTexts(problems: readonly ImportProblem[], t: T): string[] {
  return problems
    .filter(({ field = "" }) => !MENDABLE.has(field))
    .map((problem) => problemText(problem, t));
}

function fieldsToMend(
  { leavingDate, nameDoubt, hasUnreadRates, existing, payload }: PlannedRow,
  { refusals, warnings }: Pick<ImportRowPreview, "refusals" | "warnings">,
  corrected: Partial<Record<FieldKey, string>>,
  t: T,
): FieldToMend[] {
  const asksForPay =
    refusals.some(isWrongPay) || warnings.some(({ code }) => PAY_WARNINGS.has(code));
  const asksForRates =
    hasUnreadRates || warnings.some(({ code }) => code === "PENSION_RATE_UNLIKELY");
  // The cell may name both loans: "Plan 2 (and PG?)".
  const asksForLoans = corrected.studentLoan !== undefined;
  const asksForStatement =
    !existing && !payload.starterType && warnings.some(({ code }) => STARTER_WARNINGS.has(code));
  // Statements A and B give the same code, each with its own basis.
  const asksForBasis =
    payload.starter?.declaration !== "C" &&
    warnings.some(({ code }) => code === "STARTER_TAX_CODE");
  const asksForTown = [...refusals, ...warnings].some(({ code }) => TOWN_MISSING.has(code));
  return CELLS_TO_MEND.flatMap((key) => {
    const isUnreadable = key === "leavingDate" && leavingDate === null;
    const error = isUnreadable ? t("idStep.issues.leavingDate") : textAt(refusals, key, t);
    const warning = textAt(warnings, key, t);
    const isAsked =
      (asksForPay && PAY_CELLS.has(key)) ||
      (asksForTown && key === "city") ||
      (asksForStatement && key === "starterType") ||
      (asksForBasis && key === "basisNonCumulative") ||
      (asksForLoans && key === "pgLoan") ||
      (nameDoubt && (key === "firstName" || key === "lastName")) ||
      (asksForRates && (key === "employeeRate" || key === "employerRate"));
    const isShown = error || warning || corrected[key] !== undefined || isAsked;
    return isShown ? [{ key, error, warning }] : [];
  });
}

/** A payment multiplies whole pence, so a rate has two decimals. */
function rateWarnings({ payload }: PlannedRow, t: T): ImportProblem[] {
  const { hourlyPrice: exact } = payload;
  if (typeof exact !== "number" || exact === toPenny(exact) || !isPaidByHour(payload)) return [];
  const message = t("idStep.warnings.rate", { exact, rounded: toPenny(exact).toFixed(2) });
  return [{ code: "RATE_ROUNDED", field: "hourlyPrice", message }];
}

function startWarnings({ existing, payload }: PlannedRow, t: T): ImportProblem[] {
  if (existing || payload.dateStarted) return [];
  return [{ code: "START_MISSING", field: "dateStarted", message: t("idStep.warnings.noStart") }];
}

function dateWarnings({ doubtfulDates = NONE }: PlannedRow, t: T): ImportProblem[] {
  const message = t("idStep.warnings.monthFirst");
  return doubtfulDates.map((field) => ({ code: "MONTH_FIRST", field, message }));
}

function nameWarnings(
  { nameDoubt }: PlannedRow,
  { firstName, lastName }: Partial<Record<FieldKey, string>>,
  t: T,
): ImportProblem[] {
  if (!nameDoubt || firstName || lastName) return [];
  const message = t(`idStep.warnings.surname.${nameDoubt}`);
  return [{ code: "NAME_GUESSED", field: "lastName", message }];
}

/** Without a rate, the server takes the usual ones, whatever the cell says. */
function pensionWarnings({ hasUnreadRates, payload }: PlannedRow, t: T): ImportProblem[] {
  if (!hasUnreadRates || payload.employeeRate !== undefined) return [];
  const message = t("idStep.warnings.pensionRate");
  return [{ code: "PENSION_RATE_UNREAD", field: "employeeRate", message }];
}

/** Nothing reduces a salary, or the usual hours, for the weeks that somebody doesn't work. */
function weeksWarnings(
  { weeksAYear: weeks, fullWeek: hours, payload }: PlannedRow,
  { fixedSalary }: Partial<Record<FieldKey, string>>,
  t: T,
): ImportProblem[] {
  if (fixedSalary !== undefined) return [];
  if (weeks) {
    const isHourly = isPaidByHour(payload);
    const message = t(`idStep.warnings.${isHourly ? "partYearHours" : "partYear"}`, { weeks });
    return [{ code: "PART_YEAR", field: isHourly ? "hoursTotal" : "fixedSalary", message }];
  }
  if (!hours) return [];
  const message = t("idStep.warnings.fullWeek", { hours });
  return [{ code: "FULL_WEEK", field: "fixedSalary", message }];
}

function hoursWarnings({ hasDoubtfulHours }: PlannedRow, t: T): ImportProblem[] {
  if (!hasDoubtfulHours) return [];
  return [{ code: "HOURS_SHORT", field: "hoursTotal", message: t("idStep.warnings.shortHours") }];
}

/** The share is missing, so the salary would be too high. */
function shareRefusals(
  { lacksShare }: PlannedRow,
  { fixedSalary }: Partial<Record<FieldKey, string>>,
  t: T,
): ImportProblem[] {
  if (!lacksShare || fixedSalary !== undefined) return [];
  return [{ code: "SHARE_MISSING", field: "fixedSalary", message: t("idStep.issues.share") }];
}

/** Less in a year is rather a rate that was taken for the pay of a week or a month. */
const LOWEST_WITH_UNIT = 1200;

/** The server asks whether a low salary is really that of a year. "£110 pw" has said it. */
function isAnswered({ code, field }: ImportProblem, { hasPayUnit, payload }: PlannedRow): boolean {
  const salary = Number(payload.fixedSalary);
  const isLow = salary >= LOWEST_WITH_UNIT && salary < LOWEST_SALARY;
  return code === "PAY_UNLIKELY" && field === "fixedSalary" && hasPayUnit === true && isLow;
}

/** The file can't say when an apprenticeship began, and a wrong tax code would change the pay. The result says these again. */
const SAID_AGAIN: ReadonlySet<string> = new Set(["BELOW_NMW", "STARTER_TAX_CODE"]);

const SOUND: Pick<ImportRowPreview, "refusals" | "warnings"> = { refusals: [], warnings: [] };

/** Adds what the server said of each row, and the fields that the user has corrected. */
export function withPreview(
  rows: readonly PlannedRow[],
  previews: ReadonlyMap<number, ImportRowPreview>,
  corrections: Corrections,
  t: T,
): PlannedRow[] {
  return rows.map((row) => {
    const { index, leftOut, leavingDate, issues, warnings } = row;
    const { refusals, warnings: doubts } = previews.get(index) ?? SOUND;
    const corrected = corrections.get(index) ?? {};
    const hasWrongPay = refusals.some(isWrongPay);
    const preview = {
      refusals: [...refusals, ...shareRefusals(row, corrected, t)],
      warnings: [
        ...doubts.filter(
          (doubt) => !isAnswered(doubt, row) && !(hasWrongPay && doubt.code === "pay-missing"),
        ),
        ...rateWarnings(row, t),
        ...startWarnings(row, t),
        ...dateWarnings(row, t),
        ...nameWarnings(row, corrected, t),
        ...pensionWarnings(row, t),
        ...weeksWarnings(row, corrected, t),
        ...hoursWarnings(row, t),
      ],
    };
    const hasProblem = preview.refusals.length + preview.warnings.length > 0;
    const isOdd = hasProblem || leavingDate === null || corrections.has(index);
    if (leftOut || !isOdd) return row;
    return {
      ...row,
      // The plan has already said what is wrong with the payroll ID.
      issues: issues.length > 0 ? issues : otherTexts(preview.refusals, t),
      warnings: [...warnings, ...otherTexts(preview.warnings, t)],
      toEnter: [
        ...row.toEnter,
        ...preview.warnings
          .filter(({ code }) => SAID_AGAIN.has(code))
          .map((problem) => problemText(problem, t)),
      ],
      // Whatever stands in the wrong column can only be mended in the file.
      fields: row.hasMovedCells ? NONE : fieldsToMend(row, preview, corrected, t),
    };
  });
}
