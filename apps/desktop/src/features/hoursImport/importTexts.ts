import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { rangesOf } from "@quorvex/rules/calendar/dayRanges";
import { isDay } from "@quorvex/rules/calendar/workingDays";
import { kindOfAbsence } from "@quorvex/rules/hoursImport/rows/absenceColumn";
import { saysLeaving, UNPAID_TIME } from "@quorvex/rules/hoursImport/words/harmlessColumns";
import { namedKind } from "@quorvex/rules/hoursImport/words/namedKind";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { formatDate, formatDateTime } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { absencesToAddOf } from "./preview.ts";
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

/** "Annual review, 2027-02-01": a date in Excel is written so. */
const DAY = /\b\d{4}-\d\d-\d\d\b/gu;

function paramText(name: string, value: unknown, t: T): string {
  if (Array.isArray(value)) return value.map((one) => paramText(name, one, t)).join(", ");
  if (typeof value === "number") return MONEY_PARAMS.has(name) ? formatMoney(value) : String(value);
  if (typeof value !== "string") return NO_VALUE;
  if (name === "reason") return t.find(`timesheetImport.nmwReasons.${value}`) ?? value;
  if (name === "kind") return t.find(`timesheetImport.mapping.kinds.${value}`) ?? value;
  return value.replaceAll(DAY, (day) => (isDay(day) ? formatDate(day) : day));
}

/** A long sickness, and another week of the file, are said by their first and last day. */
function rangesText(ranges: readonly DayRange[]): string {
  const texts = ranges.map(({ start, end }) =>
    Array.from(new Set([start, end]), (day) => formatDate(day)).join(" – "),
  );
  return texts.join(", ");
}

/** Some codes have a text for each kind of parameters: the first of these that an issue has counts. */
const VARIANTS: Partial<Record<string, Record<string, string>>> = {
  AMOUNT_UNCLEAR: {
    isTronc: "_TRONC",
    areOfHours: "_HOURS",
    isRate: "_RATE",
    isTakenOff: "_TAKEN_OFF",
    areExpenses: "_EXPENSES",
  },
  BONUS_EQUALS_PAY: { difference: "_DROPPED_MORE", dropped: "_DROPPED" },
  COLUMN_NOT_IMPORTED: {
    amount: "_PAY",
    isExtra: "_EXTRA_HOURS",
    kind: "_PAY_HOURS",
    words: "_WORDS",
    areBreaks: "_BREAKS",
    isBasicPay: "_BASIC_PAY",
    isRolledUp: "_ROLLED_UP",
    areTimes: "_TIMES",
    paidOnce: "_COUNTED",
    areExpenses: "_EXPENSES",
    unit: "_UNIT",
    isTakenOff: "_TAKEN_OFF",
    areHoursPaid: "_SICK",
    text: "_TEXT",
  },
  HOURS_DIFFER: { isClock: "_CLOCK", header: "_COLUMN" },
  HOURS_IMPOSSIBLE: { days: "_MANY" },
  HOURS_INVALID: { text: "_TEXT" },
  HOURS_OLDER: { start: "_PERIOD" },
  HOURS_OR_MONEY: { isSum: "_SUM", hasExtra: "_EXTRA", isOtherTime: "_TIME" },
  NAME_DIFFERS: { isShared: "_SHARED", other: "_BOTH" },
  NOT_SELECTABLE: { why: "_WHY" },
  OPEN_PAYROLL: { isSameFile: "_FILE" },
  OUTSIDE_PERIOD: { isPaid: "_PART" },
  PAY_DIFFERS: { isFilePaid: "_PAID", newSalary: "_RISE", isSalary: "_SALARY" },
  PAY_LEFT_OUT: { hours: "_HOURS" },
  REMARK: { payDate: "_PAY_DATE", words: "_OUTSIDE" },
  SICK_NO_ABSENCE: { hours: "_PAID" },
  ROWS_ADDED: { hours: "_TOTAL", isOneName: "_NAME" },
  ROWS_LEFT_OUT: { days: "_DAYS" },
  TIME_INVALID: { text: "_TEXT" },
  UNMATCHED: { hasOnlyName: "_NAME", hasNoId: "_NO_ID" },
};

function variantOf(code: string, params: ImportIssue["params"]): string {
  const has = (name: string) => params[name] !== undefined;
  if (code === "RATE_DIFFERS")
    return `${has("kind") ? "_KIND" : ""}${has("isFilePaid") ? "_PAID" : ""}`;
  const [header, text] = [String(params["header"]), String(params["text"])];
  if (code === "COLUMN_NOT_IMPORTED" && has("isTakenOff") && UNPAID_TIME.test(header))
    return "_UNPAID_TIME";
  if (code === "COLUMN_NOT_IMPORTED" && has("text")) {
    if (saysLeaving(text, header)) return "_LEAVING";
    if (kindOfAbsence(text) === "holiday") return "_HOLIDAY";
  }
  if (code === "HOURS_FROM_CLOCK") return params["amount"] === 0 ? "_ALONE" : "";
  return Object.entries(VARIANTS[code] ?? {}).find(([name]) => has(name))?.[1] ?? "";
}

/** “Holiday pay” and “Bonus (£)”, but not “Days to pay” nor “Bonus %”. */
const ENDS_WITH_MONEY =
  /(?:£|(?<!\bto )\b(?:amount|bonus(?:es)?|commission|expenses|pay|payment|wages))[^a-z%]*$/iu;

/** “Unpaid leave, 1 day” and “Unpaid leave, 12/10/2026 – 13/10/2026” say how long it was. */
const SAYS_HOW_LONG = /\b(?:leave|absen\w+)\b.*\d(?: ?(?:days?|h(?:ou)?rs?|weeks?)\b|\/\d)/iu;

/** What a column that isn't imported has for somebody. Mileage can be miles or pounds, so it has no pound sign. */
export function numberText({ number, header, isBasicPay }: ImportIssue["params"]): string | null {
  if (typeof number !== "number") return null;
  const areDays = Number.isInteger(number) && number > 0 && number <= 31;
  if (areDays && SAYS_HOW_LONG.test(String(header))) return null;
  if (isBasicPay || ENDS_WITH_MONEY.test(String(header))) return formatMoney(number);
  return Number.isInteger(number) ? formatNumber(number) : formatMoney(number).replace("£", "");
}

/** True for “Annual leave (days): 3”. */
function hasDaysOff({ notes }: ImportIssue["params"]): boolean {
  const texts = Array.isArray(notes) ? notes.map(String) : [];
  return texts.some((note) => namedKind(note) === "holiday" && /: \d+(?:\.\d+)?”$/u.test(note));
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
  const { days } = params;
  if (code === "SICK_NO_ABSENCE")
    values["days"] = rangesText(absencesToAddOf([{ code, params }]) ?? []);
  if (code === "ROWS_LEFT_OUT" && Array.isArray(days))
    values["days"] = rangesText(rangesOf(days.filter(isDay)));
  // The tick that pays a new salary is in the import.
  const ofPlace = place === "import" ? params : { ...params, newSalary: undefined };
  const key = `timesheetImport.issues.${code}${variantOf(code, ofPlace)}`;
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
    hasDaysOff(params) && t("timesheetImport.notBooked"),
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
