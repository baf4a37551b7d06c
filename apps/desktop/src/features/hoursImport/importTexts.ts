import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { formatDate, formatDateTime } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import { formatNumber } from "../../shared/formats/numbers.ts";
import type { T } from "./texts.ts";

const MONEY_PARAMS = new Set([
  "short",
  "rate",
  "amount",
  "pay",
  "used",
  "file",
  "record",
  "difference",
]);

function paramText(name: string, value: unknown, t: T): string {
  if (Array.isArray(value)) return value.map((one) => paramText(name, one, t)).join(", ");
  if (typeof value === "number") return MONEY_PARAMS.has(name) ? formatMoney(value) : String(value);
  if (typeof value !== "string") return NO_VALUE;
  if (name === "reason") return t.find(`timesheetImport.nmwReasons.${value}`) ?? value;
  if (name === "kind") return t.find(`timesheetImport.mapping.kinds.${value}`) ?? value;
  return isDay(value) ? formatDate(value) : value;
}

/** Some codes have a text for each kind of parameters. */
function variantOf(code: string, params: ImportIssue["params"]): string {
  const has = (name: string) => params[name] !== undefined;
  switch (code) {
    case "AMOUNT_UNCLEAR":
      if (has("isTronc")) return "_TRONC";
      if (has("areOfHours")) return "_HOURS";
      if (has("isRate")) return "_RATE";
      return has("areExpenses") ? "_EXPENSES" : "";
    case "BONUS_EQUALS_PAY":
      if (params["dropped"]) return has("difference") ? "_DROPPED_MORE" : "_DROPPED";
      return params["differs"] ? "_DIFFERS" : "";
    case "COLUMN_NOT_IMPORTED":
      if (has("kind")) return has("amount") ? "_PAY" : "_PAY_HOURS";
      if (has("words")) return "_WORDS";
      if (has("areBreaks")) return "_BREAKS";
      if (has("isBasicPay")) return "_BASIC_PAY";
      if (has("isRolledUp")) return "_ROLLED_UP";
      if (has("isHolidayPay")) return "_HOLIDAY";
      if (has("isRate")) return "_RATE";
      if (has("areTimes")) return "_TIMES";
      if (has("times")) return "_MULTIPLIED";
      if (has("paidOnce")) return "_COUNTED";
      if (has("areExpenses")) return "_EXPENSES";
      if (has("unit")) return params["unit"] === "min" ? "_MINUTES" : "_UNIT";
      return has("text") ? "_TEXT" : "";
    case "HOURS_DIFFER":
      if (has("isTotal")) return "_TOTAL";
      return has("isClock") ? "_CLOCK" : has("header") ? "_COLUMN" : "";
    case "HOURS_FROM_CLOCK":
      return params["amount"] === 0 ? "_ALONE" : "";
    case "HOURS_IMPOSSIBLE":
      return has("days") ? "_MANY" : "";
    case "HOURS_INVALID":
    case "TIME_INVALID":
      return has("text") ? "_TEXT" : "";
    case "HOURS_OLDER":
      return has("start") ? "_PERIOD" : "";
    case "HOURS_OR_MONEY":
      if (has("isSum")) return "_SUM";
      if (has("areDays")) return "_DAYS";
      if (has("hasExtra")) return "_EXTRA";
      if (has("isOtherTime")) return "_TIME";
      return has("isOther") ? "_OTHER" : "";
    case "NAME_DIFFERS":
      if (has("isShared")) return "_SHARED";
      return has("other") ? "_BOTH" : "";
    case "NOT_SELECTABLE":
      return has("why") ? "_WHY" : "";
    case "OPEN_PAYROLL":
      return has("isSameFile") ? "_FILE" : "";
    case "OUTSIDE_PERIOD":
      return params["isPaid"] ? "_PART" : "";
    case "PAY_DIFFERS":
      if (has("isOfHours")) return "_LINES";
      return has("isSalary") ? "_SALARY" : "";
    case "RATE_DIFFERS":
      return `${has("kind") ? "_KIND" : ""}${has("isFilePaid") ? "_PAID" : ""}`;
    case "PAY_LEFT_OUT":
      return has("hours") ? "_HOURS" : "";
    case "REMARK":
      if (has("isOutside")) return "_OUTSIDE";
      if (has("words")) return "_GROUPS";
      return has("isAbove") ? "_ABOVE" : "";
    case "ROWS_ADDED":
      return has("hours") ? "_TOTAL" : "";
    case "SHIFT_REPEATED":
      return has("areOverlapping") ? "_OVERLAP" : "";
    case "UNMATCHED":
      if (has("hasOnlyName")) return "_NAME";
      return has("hasNoId") ? "_NO_ID" : "";
    default:
      return "";
  }
}

/** What a column that isn't imported has for somebody. Mileage can be miles or pounds, so it has no pound sign. */
export function numberText({ number }: ImportIssue["params"]): string | null {
  if (typeof number !== "number") return null;
  return Number.isInteger(number) ? formatNumber(number) : formatMoney(number).replace("£", "");
}

/**
 * The text of a problem that the server found, or of its reason for skipping an employee. In the pay run's review, there are no
 * columns to choose any more.
 */
export function issueText(
  t: T,
  { code, params }: Pick<ImportIssue, "code" | "params">,
  place: "import" | "review" = "import",
): string {
  const values = Object.fromEntries(
    Object.entries(params).map(([name, value]) => [name, paramText(name, value, t)]),
  );
  const key = `timesheetImport.issues.${code}${variantOf(code, params)}`;
  // A column without a heading, named by its letter, isn't among those to choose either.
  const isListed = place === "import" && !/^[A-Z]{1,2}$/u.test(String(params["header"]));
  const inReview = isListed ? undefined : t.find(`${key}_REVIEW`, values);
  const text = inReview ?? t.find(key, values) ?? code;
  const number = numberText(params);
  const detail = [
    number && t("timesheetImport.inFile", { number }),
    values["column"] &&
      params["column"] !== null &&
      t("timesheetImport.inColumn", { column: values["column"] }),
    values["company"] && t("timesheetImport.worksAt", { company: values["company"] }),
    params["fixedByFileRates"] === true && t("timesheetImport.fixedByFileRates"),
  ];
  return [text, ...detail].filter(Boolean).join(" — ");
}

/** Some of the texts are questions. */
export function asSentence(text: string): string {
  return /[.?]$/u.test(text) ? text : `${text}.`;
}

export function errorText(t: T, error: unknown): string {
  if (!error) return "";
  const failure = toFailure<{
    params: { problems?: string[]; line?: number };
    resumesAt: string;
  }>(error);
  if (failure.unconfirmed) return serverErrorText(failure, t);
  const { problems = [], line } = failure.params ?? {};
  if (failure.code === "TIMESHEET_MAPPING_INVALID" && problems.length > 0) {
    return problems
      .map((problem) => t.find(`timesheetImport.mapping.problems.${problem}`) ?? problem)
      .join(" · ");
  }
  const { resumesAt } = failure;
  const time = resumesAt ? formatDateTime(resumesAt) : "";
  const text = t.find(`timesheetImport.errors.${failure.code ?? ""}`, { time });
  if (text) return line ? `${text} (${t("timesheetImport.history.line", { line })})` : text;
  return t.find(`serverErrors.${failure.code ?? ""}`) ?? t("timesheetImport.errors.generic");
}
