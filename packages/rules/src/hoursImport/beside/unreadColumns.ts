/** The columns of an hours file that aren't imported, such as Overtime beside Hours in a file that no template knows. */
import type {
  ColumnMapping,
  ImportIssue,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { foldText } from "../../text/search.ts";
import { isDayHeading, isTimeHeading, isWeekHeading, WORKING_DAYS } from "../words/dayHeadings.ts";
import { arePaidHours, guessedTarget, isPlannedTime } from "../words/guessMapping.ts";
import {
  areAgreedHours,
  describesPeople,
  paysNothing,
  saysSalary,
} from "../words/harmlessColumns.ts";
import { headerInFull, letterOf, normHeader, saysHours, withoutLetter } from "../cells/headers.ts";
import {
  EXPENSES,
  extraPayIn,
  isTotalPay,
  leavesOpen,
  LESS,
  namedKind,
  namedRate,
  namesDuty,
  namesMoney,
  payOfCount,
  TAKEN_OFF,
  taxedPayIn,
  withoutKind,
} from "../words/namedKind.ts";
import { dateIn, isOnlyDate } from "../words/olderDates.ts";
import { saysPay } from "./paidAgain.ts";
import { mayBePaidMore } from "../words/plainHours.ts";
import { clockPlaces } from "./shiftColumns.ts";
import { WHEN } from "../cells/vocabulary.ts";

/** What a second column with the same heading would pay, too. */
const PAYING: ReadonlySet<ImportTarget | undefined> = new Set(["start", "end", "hours", "amount"]);
const WORKED: ReadonlySet<ImportTarget> = new Set(["hours", "start"]);
/** Who the row is about is known from another column. */
const WHO: ReadonlySet<ImportTarget | undefined> = new Set(["payrollId", "nino", "displayName"]);
/** "Total paid hrs", "Hours (hh:mm)" and the like say again what is imported. */
const HOURS_AGAIN =
  /^(?:(?:actual|all|decimal|grand|gross|net|overall|paid|payable|tot|total|worked) )*(?:duration|hh mm|hours|hrs|time)(?: (?:decimal|h|hh mm|in total|paid|total|worked))*$/u;
/** Of the hours or of the pay: the number shows it. */
const TOTAL = /^(?:(?:grand|overall|week|weekly) )?totals?$|^toplam$/u;
const EARLIER =
  /\bto date\b|\bytd\b|\bcumulative\b|\b(?:last|previous|prior) (?:month|week|period|year)s?\b|\bbrought forward\b|\bb f\b/u;
/** "Actual start", "Logged in" and "On" say nothing more if the hours are imported. */
const CLOCKED =
  /^(?:(?:actual|check(?:ed)?|clock(?:ed)?|log(?:ged)?|sign(?:ed)?|time) )?(?:break|end|finish|in|off|on|out|start)(?: time)?$/u;
/** "Rest days" has the hours worked on them. */
const DAYS = /(?<!\b(?:rest|week|weekend) )\bdays\b|\bday s\b/u;
export const MINUTES = /\bmins?\b|\bminutes?\b/u;

export interface UnreadColumn {
  index: number;
  header: string;
  /** The normalised header. */
  heading: string;
  /** It was chosen, but only an earlier column with the same heading is read, or it isn't in hours. */
  isChosen: boolean;
  /** Clock times are harmless there. */
  isClock: boolean;
  /** What to say of clock times. Null if 7:30 may be hours. */
  ofTimes: ImportIssue | null;
  /** It may have the pay for the hours again. */
  saysPay: boolean;
  /** Another column is imported for what this one has. */
  again: "hours" | "agreedHours" | "total" | null;
  hasPay: boolean;
  /** In pounds: what an imported column pays for each of what this one counts. 0 if its heading has no price. */
  paidEach: number | null;
  /** "Bonus %" says how the imported bonus was worked out. */
  isShare: boolean;
  /** Where the extra pay is that it adds up. */
  parts: number[];
  hasTexts: boolean;
  /** The same object for every row, because a file has up to 150,000. */
  issue: ImportIssue;
}

export interface UnreadColumns {
  others: UnreadColumn[];
  /** Those that may say where, or for what, the hours were worked. Empty if there is only one: it can have other hours. */
  places: ReadonlySet<UnreadColumn>;
  /** The days or weeks that a column of hours may be the total of. */
  times: UnreadColumn[];
  /** Those that are imported: "Sick" can stand there in place of the hours. */
  paidTimes: { index: number; header: string }[];
  /** Other days or weeks are imported, so these are no parts of a total. */
  areMore: boolean;
  isRota: boolean;
  /** Hours of days or weeks before the period, as their headings say. */
  older: { index: number; issue: ImportIssue }[];
  /** Undefined if a column that is imported says when the work was done. */
  period: DayRange | undefined;
  format: ColumnMapping["format"];
  /** What the file's name or a title says of the column "Amount", and whether that is paid back without tax. */
  purpose: string | undefined;
  repaid: string | undefined;
}

export function notImported(params: ImportIssue["params"]): ImportIssue {
  const { header, number } = params;
  const isTakenOff = Number(number) < 0 || (number !== undefined && LESS.test(String(header)));
  return {
    code: "COLUMN_NOT_IMPORTED",
    level: "warning",
    params: { ...params, ...(isTakenOff && { isTakenOff }) },
  };
}

/** "Lunch start" has when somebody worked, and not how long. */
export function timesNotImported(header: string): ImportIssue {
  return notImported({ header, areTimes: true });
}

export function hoursOlder(text: string, more: ImportIssue["params"] = {}): ImportIssue {
  return { code: "HOURS_OLDER", level: "warning", params: { text, ...more } };
}

const LONGEST_TEXT = 100;

export function shortText(text: string): string {
  const said = text.trim();
  return said.length > LONGEST_TEXT ? `${said.slice(0, LONGEST_TEXT - 1)}…` : said;
}

/** What the file says of somebody outside its columns. */
export function remark(text: string): ImportIssue {
  return { code: "REMARK", level: "warning", params: { text: shortText(text) } };
}

function againOf(heading: string): UnreadColumn["again"] {
  // "Contracted" alone may be due, beside "Extra".
  if (areAgreedHours(heading) && saysHours(heading)) return "agreedHours";
  if (TOTAL.test(heading)) return "total";
  return HOURS_AGAIN.test(heading) ? "hours" : null;
}

/** "Holiday (days)" would be paid as hours, and "Overtime £" as well. "Days" beside "Nights" are hours. */
export function isOtherUnit(
  { source, target }: MappedColumn,
  { hoursFormat }: ColumnMapping["format"],
  headers: readonly string[],
): boolean {
  const heading = normHeader(source);
  if (target !== "hours" || saysHours(heading)) return false;
  if (MINUTES.test(heading)) return hoursFormat !== "minutes";
  const hasNights = headers.some((header) => /\bnights\b/u.test(normHeader(header)));
  return /£(?!\s?\d)/u.test(source) || (DAYS.test(heading) && !hasNights);
}

interface SentColumn {
  source?: unknown;
  target?: unknown;
  kind?: unknown;
}

/** True for a column that can have salaries: nothing else was chosen for it. */
export function mayHavePay(header: string, columns: readonly SentColumn[]): boolean {
  return columns.every(({ source, target, kind }) => {
    return source !== header || (target === "amount" && kind !== "ignore");
  });
}

/** Where a file has salaries by its headings. "New salary" and "Salary from April" count rather than "Salary". */
export function salaryColumn(
  columns: readonly SentColumn[],
  headers: readonly string[],
): number | undefined {
  // Beside commissions, "Basic" and "Monthly pay" are the salary.
  const isBasic = (header: string) =>
    isTotalPay(header) && /^(?:basic|monthly)\b(?!.*\b(?:net|total)\b)/u.test(normHeader(header));
  const named = headers.filter((header) => saysSalary(normHeader(header)));
  const salaries = named.length > 0 ? named : headers.filter(isBasic);
  const found = salaries.filter((one) => mayHavePay(one, columns));
  const header = found.find(isNewSalary) ?? found[0];
  return header === undefined ? undefined : headers.indexOf(header);
}

const isNewSalary = (header: string) => /\b(?:from|new)\b/iu.test(header);

/** Beside "Days per week: 4", the salary can be that of five. */
const PART_TIME =
  /\b(?:fte|full time|pro rata)\b|^(?:(?:contract\w*|weekly) )?(?:days|hours|hrs)(?: (?:(?:a|per) )?week)?$/u;

/** The columns that can say whether a salary is that of a whole year: "Monthly salary" beside "Annual salary", and "FTE". */
export function columnsWithSalary(headers: readonly string[], salaryAt = -1): number[] {
  const isNew = isNewSalary(headers[salaryAt] ?? "");
  return headers.flatMap((header, index) => {
    const heading = normHeader(header);
    const isSalary = saysSalary(heading) && isNewSalary(header) === isNew;
    const isBeside = isSalary || PART_TIME.test(heading);
    return isBeside && index !== salaryAt ? index : [];
  });
}

/** Beside a salary. A bonus isn't due before that day. */
const OF_SALARY = /^effective(?: (?:date|from))?$/u;

/** Undefined for a column that is imported, that the user has decided about, or that says who the row is about. */
function unreadColumn(
  header: string,
  index: number,
  { columns, format, layout }: ColumnMapping,
  headers: readonly string[],
  clocks: ReadonlySet<number>,
): UnreadColumn | undefined {
  const mapped = columns.filter(({ source }) => source === header);
  const copies = headers.slice(0, index).filter((other) => other === header).length;
  const isRepeated = PAYING.has(mapped[0]?.target) && copies >= mapped.length;
  const hasUnit = mapped.some((column) => isOtherUnit(column, format, headers));
  const own = withoutLetter(header, index);
  const isCopy = columns.some(({ source, target }) => source === own && PAYING.has(target));
  const isChosen = isRepeated || hasUnit || (isCopy && mapped.length === 0);
  const heading = normHeader(own) || (own.includes("£") ? "pounds" : "");
  const saysWho = WHO.has(guessedTarget(headerInFull(heading)));
  if (!isChosen && (mapped.length > 0 || saysWho)) return undefined;
  const again = againOf(heading);
  const sources = columns.map(({ source }) => source);
  const hours = columns.filter((column) => column.target === "hours");
  const hasPaidHours = hours.length > 0 && hours.every((one) => arePaidHours(one.source, headers));
  const amounts = columns.flatMap((one) => (one.target === "amount" ? one.source : []));
  const paidOnce = payOfCount(heading, amounts);
  const others = headers.filter((other) => other !== header && !sources.includes(other));
  // The sum beside it has a remark of its own.
  const isSumUnread = payOfCount(heading, others) !== undefined;
  // In a row of one shift, it may be the total of the week, or what was agreed for it.
  const isOfWeek = again === "agreedHours" || (again !== null && heading.includes("total"));
  const name = header || letterOf(index);
  const areHolidays =
    DAYS.test(heading) &&
    namedKind(heading) === "holiday" &&
    /^(?:(?:days|taken)\b ?)*$/u.test(normHeader(withoutKind(heading)));
  const isShare =
    /(?<!\d\s?)%|\brate$/iu.test(header.trim()) &&
    amounts.some((amount) =>
      normHeader(amount)
        .split(" ")
        .includes(heading.split(" ")[0] ?? "-"),
    );
  return {
    index,
    header: name,
    heading,
    isChosen,
    ofTimes: clocks.has(index) ? timesNotImported(header) : null,
    isClock: CLOCKED.test(heading) && (hours.length > 0 || isPlannedTime(heading, sources)),
    saysPay: !isChosen && saysPay(own, columns),
    again,
    hasPay:
      (again === "total" || !paysNothing(heading)) &&
      !(isOfWeek && layout === "shift") &&
      !(again === "hours" && hasPaidHours) &&
      !isSumUnread,
    hasTexts:
      !describesPeople(normHeader(foldText(header))) &&
      !(OF_SALARY.test(heading) && salaryColumn(columns, headers) !== undefined),
    paidEach: paidOnce === undefined ? null : (namedRate(paidOnce) ?? 0) / 100,
    isShare,
    parts: extraPayIn(header, headers).map((part) => headers.indexOf(part)),
    issue: notImported({
      header: name,
      ...((hasUnit || areHolidays) && { unit: true }),
      ...(paidOnce !== undefined && { paidOnce }),
      ...(EXPENSES.test(header) && { areExpenses: true }),
    }),
  };
}

/** True for "Library" and "Travel hours", but not for "Night hours", "Miles" nor "Less sub". */
function mayBePlace({
  header,
  heading,
  again,
  hasPay,
  isChosen,
  saysPay: isPay,
  issue,
}: UnreadColumn) {
  const isOther =
    again !== null || isChosen || isPay || issue.params["areExpenses"] || namesDuty(heading);
  if (TAKEN_OFF.test(header) || namesMoney(header)) return false;
  return heading !== "" && hasPay && !isOther && !mayBePaidMore(`${heading} hours`);
}

export function unreadColumns(
  mapping: ColumnMapping,
  headers: readonly string[],
  period?: DayRange,
  purpose?: string,
): UnreadColumns {
  const { columns, format } = mapping;
  const clocks = clockPlaces(headers);
  const unread = headers.flatMap(
    (header, index) => unreadColumn(header, index, mapping, headers, clocks) ?? [],
  );
  const days = unread.filter(({ heading }) => isDayHeading(heading));
  const weeks = unread.filter(({ heading }) => isWeekHeading(heading));
  const times = [...days, ...weeks];
  const areHours = (header: string) =>
    isTimeHeading(header) ||
    columns.some(({ source, target }) => source === header && WORKED.has(target));
  const isBefore = (header: string) =>
    period !== undefined && dateIn(header, period, format.dateFormat) === "before";
  const older = headers.flatMap((header, index) => {
    const isOlder = isBefore(header) || EARLIER.test(normHeader(header));
    return isOlder && areHours(header) ? { index, issue: hoursOlder(header) } : [];
  });
  // Whoever chose a kind for the amounts wants them paid.
  const isGuess = columns.some(
    ({ source, target, kind }) => target === "amount" && !kind && leavesOpen(source),
  );
  const isRepaid = isGuess && purpose !== undefined && taxedPayIn(purpose) === undefined;
  // A sheet of the whole year has the months that were paid.
  const isPaid = ({ header }: UnreadColumn) => isOnlyDate(header) && isBefore(header);
  const others = unread.filter((column) => !times.includes(column) && !isPaid(column));
  const places = others.filter(mayBePlace);
  return {
    older,
    others,
    places: new Set(places.length > 1 ? places : []),
    times,
    paidTimes: headers.flatMap((header, index) =>
      isTimeHeading(header) && areHours(header) && !times.some((one) => one.index === index)
        ? { index, header }
        : [],
    ),
    areMore: columns.some(({ source, target, kind = "normal" }) => {
      // "1.5" is no day, if it has overtime.
      return target === "hours" && kind === "normal" && isTimeHeading(source);
    }),
    isRota: days.length >= WORKING_DAYS,
    period: columns.some(({ target }) => WHEN.has(target)) ? undefined : period,
    format,
    purpose,
    repaid: isRepaid ? purpose : undefined,
  };
}
