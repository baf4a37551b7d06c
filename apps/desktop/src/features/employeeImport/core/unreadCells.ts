/** What a row says of a person, and no field takes: "left 30/09", "maternity until May" or "new rate from January". */
import { paysNothing } from "@quorvex/rules/hoursImport/words/harmlessColumns";
import { normHeader } from "@quorvex/rules/hoursImport/cells/headers";
import {
  mayBeExtraPay,
  namesExtraPay,
  TAKEN_OFF as DEDUCTED,
} from "@quorvex/rules/hoursImport/words/namedKind";
import {
  answerOfLeavers,
  isAnswerOfLeaver,
  hasFootnote,
  namesAbsence,
  splitAbsence,
} from "./absences.ts";
import { _coerce, amount } from "./coerce.ts";
import { directorColumn } from "./directors.ts";
import { droppedText, PARTLY_READ } from "./droppedText.ts";
import { isToDate } from "./groupHeadings.ts";
import { areCounted } from "./guessColumns.ts";
import { frequencyInHeading, headingsAbove, isColumnOfCounts, namesLeavers } from "./cellDoubts.ts";
import { _norm, addressColumns, columnsOfOthers } from "./headers.ts";
import { hoursUnitColumn } from "./hoursWithMinutes.ts";
import type { MatchedTable } from "./matchedTable.ts";
import { isShareHeading } from "./partTime.ts";
import { areFullTimeSalaries, isWeeksHeading, salaryColumnsOf } from "./salaryColumns.ts";
import type { ImportTable } from "./table.ts";
import { DAYS_A_WEEK } from "./unclearColumns.ts";
import { meaningOf } from "./words.ts";
import { daysHeader } from "./workingDays.ts";

/** The columns that have values and no field. */
export function unusedHeaders(table: MatchedTable): string[] {
  const { headers, rows, matches } = table;
  const hoursUnits = [matches.hoursBand, matches.hoursTotal].flatMap(
    (header = "") => headers[hoursUnitColumn(table, headers.indexOf(header))] ?? [],
  );
  const used = new Set([
    ...Object.values(matches),
    ...addressColumns(matches.fullAddress, headers),
    ...salaryColumnsOf(table),
    ...hoursUnits,
    directorColumn(table),
    daysHeader(table),
  ]);
  return headers.filter((header, column) => !used.has(header) && rows.some((row) => row[column]));
}

/** A column of 1, 2, 3 that nobody has chosen: only the user knows whether these are payroll IDs. */
export function countedColumn(table: MatchedTable): string | undefined {
  return unusedHeaders(table).find((header) => {
    const column = table.headers.indexOf(header);
    const cells = table.rows.flatMap((row) => row[column]?.trim() || []);
    return cells.length > 1 && areCounted(cells);
  });
}

/** A column without a heading has its number. "Bank details" and "Last changed by" say nothing about the pay. */
const NOTES =
  /note|comment|remark|memo|misc|changes?(?!d)|^action|^(?:additional|further|other|pay|payroll)?(?:info|information|details?)$|aciklama|^\d+$/u;
/** Columns without a field that change somebody's pay. */
const MATTERS =
  /director|apprentice|selfemp|subcontract|opt(?:ed)?out|^cis(?!rs)|attachment|arrestment|^aeo$|^dea$|childmaintenance|childsupport|counciltax|courtorder|sacrifice|salsac|companycar|^advance|^(?:(?:in|ex)cluded?(?:in|from)|on)(?:the)?pay|onhold|loan|leaver|^left/u;
/** Above numbers, these are paid or taken off. */
const PAY =
  /rate(?!d)|salary|wage|(?<!l)earn|pay(?:ment|rise)?s?$|hours|hrs|overtime|^ot(?![a-z])|weekend|sunday|(?<!t)night|weighting|premium|pension|^avc|cont(?:ribs?|ributions?)?$|^s[amps]p$|retainer|retention|benefit|p11d|increase|cycle|childcare|club|^rent|accommodation|fee$|^gross|^per(?:day|session|shift|visit)|^ote$|^tlr|ucret|maas|kesinti/u;
/** Here, a yes says enough. */
const SCHEME = /pension|^nest$|lgps|union|plan\d|privatemedical|healthcare|contractend/u;
const NO_PAY =
  /td$|tax(?!i)|^ni(?!ght)|(?<!p)last|previous|^old|(?<!end)date|start|ref|number|(?:(?<!d)band|code|grade|group|no|(?<!a)id)$/u;
/** "Holiday taken (hrs)" and "Sick days". An allowance may also be in pounds. */
const TIME_OFF = /^(?:annual|bank)?(?:hol|leave|sick|absen|toil)(?!.*(?:pay|rate|bonus))/u;
const MOST_DAYS_OFF = 60;
/** "15%" and "£50 to May", but not "B3", "9-5", 01/04/2026 or a phone number. */
const AMOUNT = /(?:^|£\s?)(?!0\d)[\d,]*\.?\d+(?![\d/:.-])|\d\s?%/u;
/** "£40" and "12.50" are money below any other heading. */
const MONEY = /£\s?\d|^[\d,]+\.\d\d$/u;
const MEASURED = /miles|years|months|service|score|rating/u;
/** Above amounts, these say what has been taken off so far. */
const TAKEN_OFF = /^(?:(?:income)?tax|paye|ni|nic|ee?sni)(?:paid|deducted)?$/u;
/** "Previous tax" and "Total pay to date (P45)": what an earlier job of this tax year paid. */
const EARLIER_JOB = /prev|p45/u;
const PAY_OR_TAX =
  /(?:pay|gross|earnings|tax)(?:paid|deducted|todate|ytd|p45)*$|^(?:taxable)?(?:pay|gross|earnings|tax)(?:paid)?(?:in|from|at)?(?:prev|p45)/u;
const isOfEarlierJob = (norm: string) => EARLIER_JOB.test(norm) && PAY_OR_TAX.test(norm);
/** A second column of tax codes, and what they are used with. */
const TAX =
  /^(?:new|next|current|latest)?tax(?:code|basis)(?!.*(?:date|last|previous|old))|^(?:cumulative|w1|m1|w1m1)$/u;
/** Cells that say how somebody is paid, whatever the column is. */
const PAID_OTHERWISE =
  /\bsal(?:ary)? ?(?:sac(?:rifice)?|exchange)\b|\bself[- ]employed\b|\bumbrella\b|\bsub-?contract(?:or|ed)\b|\bagency (?:worker|staff|temp)|\bcis\b|\b(?:un|not )paid\b/iu;
/** Whose NI or minimum wage differs. The job title itself is asked about elsewhere. */
const SPECIAL_ROLE = /^(?:apprentice|(?:company |managing )?director|(?:by |on )?invoices?)$/iu;
/** Who isn't paid, or doesn't work, all year. */
const TERM_TIME = /\bterm[ -]?time\b|^tto?$/iu;
/** What an amount in the column beside it is for. */
const UNIT = /^(?:(?:per|a|each)\s+)?(?:day|daily|shift|session|visit|night|job|mile)$/iu;
const LETTER = /\p{L}/u;
const IN_BRACKETS = /\(([^()]+)\)/gu;

/** Below "No student loan" and "Include in payroll", a yes says nothing. */
const YES_IS_USUAL = /^(?:no|included? in|on(?: the)? payroll)(?!\p{L})/iu;

/** A no, elsewhere. */
const isNothing = (header: string, text: string) =>
  _coerce("optional", text) === undefined ||
  meaningOf("yesNo", text) === (YES_IS_USUAL.test(header) ? "yes" : "no") ||
  amount(text) === 0;

/**
 * "Storeman - long term sick", "Cook (term time)" and "Self-employed joiner". "Maternity nurse" is a job, and so is "maternity
 * cover".
 */
function remarksInJob(job: string): string[] {
  if (PAID_OTHERWISE.test(job)) return [job];
  const [, ...remarks] = job.split(/[(),–]|\s-\s/u).map((part) => part.trim());
  return remarks.filter(
    (text) => TERM_TIME.test(text) || (namesAbsence(text) && !/\bcover\b/iu.test(text)),
  );
}

const isPaidOtherwise = (text: string) => PAID_OTHERWISE.test(text) || SPECIAL_ROLE.test(text);

/** "(Bob)" and "(Mr)" only belong to the name; "LEFT 30/9" doesn't. */
function remarksIn(name: string): string[] {
  const texts = Array.from(name.matchAll(IN_BRACKETS), ([, text = ""]) => text.trim());
  const { absence } = splitAbsence(name.replaceAll(IN_BRACKETS, ""));
  return [
    ...texts.filter((text) => /\d|\s/u.test(text) || namesAbsence(text) || isPaidOtherwise(text)),
    ...(absence ? [absence] : []),
    ...(hasFootnote(name) ? [name.trim()] : []),
  ];
}

/** Of these headings above people, each of them must know. */
const isImportantHeading = (heading: string) =>
  namesAbsence(heading) || MATTERS.test(_norm(heading));

/** The other headings above people: "Kitchen", but also "Paid by cheque". */
export function otherHeadings({ rows }: ImportTable): string[] {
  const headings = new Set(headingsAbove(rows).flatMap((heading) => heading ?? []));
  return [...headings].filter(
    (heading) =>
      !namesLeavers(heading) && !isImportantHeading(heading) && !frequencyInHeading(heading),
  );
}

/** True if a column is chosen that says who is in the pension. */
const saysPension = ({ headers, matches }: MatchedTable) =>
  [matches.workplacePension, matches.employeeRate, matches.employerRate].some(
    (header) => header !== undefined && headers.includes(header),
  );

/** True if the heading or the cells give a reason to think of pay. Offices keep far more of their staff than anybody could list. */
function isAboutPay(table: MatchedTable, header: string, cells: readonly string[]): boolean {
  const norm = _norm(header);
  const isExtra = namesExtraPay(header) || mayBeExtraPay(header);
  const isDays = isExtra && cells.every((cell) => (amount(cell) ?? 0) <= MOST_DAYS_OFF);
  if (NO_PAY.test(norm) || (TIME_OFF.test(norm) && (!isExtra || isDays))) return false;
  // The pension's name says nothing new beside a column that is read.
  const isScheme = SCHEME.test(norm) && !(norm.includes("pension") && saysPension(table));
  if (isScheme) return cells.some((cell) => !isNothing(header, cell));
  if (PAY.test(norm) || DEDUCTED.test(header) || isExtra)
    return cells.some((cell) => amount(cell) !== 0 && AMOUNT.test(cell));
  const mayBePaid = !MEASURED.test(norm) && !paysNothing(normHeader(header));
  return cells.some(
    (cell) =>
      (mayBePaid && MONEY.test(cell)) ||
      (cell.length > 1 && meaningOf("salaryType", cell) !== undefined),
  );
}

/** The columns without a field that may matter for the pay, such as "New rate" and "Car allowance". */
export function unusedPay(table: MatchedTable): string[] {
  const { headers, rows, matches } = table;
  const ofOthers = columnsOfOthers(headers);
  // How much of a full-time job somebody works is a question of its own.
  const hasWeeks = headers.some(isWeeksHeading);
  const isOpen = (header: string) =>
    !ofOthers.has(header) &&
    !isShareHeading(header) &&
    !isWeeksHeading(header) &&
    !(hasWeeks && /term/u.test(_norm(header))) &&
    !DAYS_A_WEEK.test(_norm(header)) &&
    // Beside "Actual salary", nobody is paid the "FTE salary".
    !(areFullTimeSalaries(header) && areFullTimeSalaries(matches.fixedSalary ?? "") === false);
  // Without the tax, "Previous pay" is what somebody had before a rise.
  const hasEarlierTax = headers
    .map(_norm)
    .some((norm) => isOfEarlierJob(norm) && /tax(?!able)/u.test(norm));
  return unusedHeaders(table)
    .filter(isOpen)
    .filter((header) => {
      const norm = _norm(header);
      const column = headers.indexOf(header);
      const cells = rows.flatMap((row) => row[column]?.trim() || []);
      // Whoever has paid contributions is in the pension, also if the file says it nowhere else.
      const isPension = /pension|emeklilik/u.test(norm) && !saysPension(table);
      if ((hasEarlierTax && isOfEarlierJob(norm)) || (isToDate(header) && isPension))
        return cells.some((cell) => /[1-9]/u.test(cell));
      if (isToDate(header)) return TAX.test(norm);
      if (TAX.test(norm)) return true;
      if (TAKEN_OFF.test(norm)) return cells.some((cell) => amount(cell) === undefined);
      // These are named beside each person.
      const isPersonal = MATTERS.test(norm) || NOTES.test(norm) || answerOfLeavers(header);
      return !isPersonal && isAboutPay(table, header, cells);
    });
}

const COMPANY = /^(?:company|employer|client|business|payeref(?:erence)?|sirket)(?:name)?$/u;

/** The companies that a list of several clients names: everybody would go to the open one. */
export function severalCompanies({ headers, rows }: ImportTable): string[] {
  const column = headers.findIndex((header) => COMPANY.test(_norm(header)));
  const names = new Set(rows.flatMap((row) => row[column]?.trim() || []));
  return names.size > 1 ? [...names] : [];
}

/** True for "Car allowance" if most people have none: whoever has one is named, and not the column. */
export function fewHave({ headers, rows }: ImportTable, header: string): boolean {
  const column = headers.indexOf(header);
  const people = rows.filter((row) => row.filter(Boolean).length > 1);
  const having = people.filter((row) => !isNothing(header, row[column]?.trim() ?? ""));
  return having.length * 2 < people.length;
}

interface UnusedColumn {
  column: number;
  header: string;
  /** It may matter for the pay, and few people have something there. */
  isRare: boolean;
  isNotes: boolean;
  isImportant: boolean;
}

function unusedColumns(table: MatchedTable): UnusedColumn[] {
  const { headers, rows } = table;
  const unknown = new Set(unusedPay(table));
  return unusedHeaders(table).map((header) => {
    const column = headers.indexOf(header);
    const norm = _norm(header);
    return {
      column,
      header,
      isRare: unknown.has(header) && fewHave(table, header),
      isNotes: NOTES.test(norm),
      isImportant:
        MATTERS.test(norm) &&
        !isToDate(header) &&
        !(norm === "left" && isColumnOfCounts(rows, column)),
    };
  });
}

function textsInUnused(
  { header, isRare, isNotes, isImportant }: UnusedColumn,
  text: string,
  hasWeeks: boolean,
): string[] {
  const isSpecial =
    (isImportant || isRare ? !isNothing(header, text) : isPaidOtherwise(text)) ||
    (!hasWeeks && TERM_TIME.test(text)) ||
    isAnswerOfLeaver(header, text);
  if (isSpecial) return [`${header}: ${text}`];
  if (isImportant) return [];
  return namesAbsence(text) || UNIT.test(text) || (isNotes && LETTER.test(text)) ? [text] : [];
}

/** By row. */
export function unreadCells(table: MatchedTable): string[][] {
  const { headers, rows, textRows = rows, matches, remarks = [] } = table;
  const unused = unusedColumns(table);
  const partlyRead = PARTLY_READ.map((key) => {
    const header = matches[key] ?? "";
    return { key, header, column: headers.indexOf(header) };
  });
  const names = [...new Set([matches.firstName, matches.lastName])].map((header = "") =>
    headers.indexOf(header),
  );
  const job = headers.indexOf(matches.jobTitle ?? "");
  const headings = headingsAbove(rows);
  const hasWeeks = headers.some(isWeeksHeading);
  return textRows.map((cells, row) => {
    const textAt = (column: number) => cells[column]?.trim() ?? "";
    const heading = headings[row] ?? "";
    return [
      ...(isImportantHeading(heading) && !namesLeavers(heading) ? [heading] : []),
      ...unused.flatMap((column) => textsInUnused(column, textAt(column.column), hasWeeks)),
      ...partlyRead.flatMap(({ key, column, header }) => {
        const text = droppedText(key, textAt(column));
        return text ? [`${header}: ${text}`] : [];
      }),
      ...names.flatMap((column) => remarksIn(textAt(column))),
      ...remarksInJob(textAt(job)),
      ...(remarks[row] ?? []),
    ];
  });
}
