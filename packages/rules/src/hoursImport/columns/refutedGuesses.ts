/** What the cells say of the guesses by the headings: "Rate" can have "Weekday" and "Weekend", and "Type" says "Sick". */
import type {
  ColumnMapping,
  ImportCells,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { daysBetween } from "../../calendar/days.ts";
import { weekdayNamed } from "../../calendar/dayWords.ts";
import { hasOwnAbsences, kindOfAbsence } from "../rows/absenceColumn.ts";
import { listsAbsences } from "../rows/absenceList.ts";
import {
  hoursIn,
  isBlank,
  numberOr0,
  parseDate,
  parseTime,
  UNREADABLE,
} from "../cells/cellValues.ts";
import { layoutOf } from "../words/guessMapping.ts";
import { COUNTS_UNITS, SAYS_WHAT_FOR } from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";
import { hasIdColumn, hasNameColumn } from "./idColumn.ts";
import { isKindAlone, namedKind, namesExtraPay } from "../words/namedKind.ts";
import { isPlainHours } from "../words/plainHours.ts";
import { withClockPairs } from "../beside/shiftColumns.ts";
import { areSickDates } from "../rows/sickDates.ts";
import { WHEN } from "../cells/vocabulary.ts";
import { TOTAL } from "../rows/wholeHours.ts";

/** "From" and "To" can be days or times. */
const OF_TIMES: Partial<Record<ImportTarget, ImportTarget>> = {
  periodStart: "start",
  periodEnd: "end",
};

/** "Type", "Hours type" and "Payment". */
const SAYS_KIND =
  /^(?:(?:day|hours?|rate|shift|time|work) )?(?:kind|type)$|^(?:category|payment)$|^(?:pay )?element$/u;

/** In hours. */
const LONGEST_BREAK = 5;

/** In pounds an hour. */
const HIGHEST_RATE = 150;

/** "Birth date", "Payment date" and "Approval date": dates of a person, of money and of the paper. */
const OTHER_DATE =
  /\b(?:absence|approv\w*|authori\w*|bank|billing|birth|booking|checked|claim\w*|contract|created?|dbs|due|effective|employment|end|ent(?:ered|ry)|expir\w*|export\w*|finish\w*|from|hired?|invoice\w*|issued?|join\w*|last|leav\w*|modified|next|order|paid|pay\w*|print\w*|probation|process\w*|received|renewal|report|requested|review|run|salary|sent|sign\w*|start\w*|submi\w*|tax|termination|until|update\w*|upload\w*|wages?)\b/u;
/** In days. Birthdays and first days of jobs lie further apart. */
const LONGEST_SPAN = 62;

/** Adds "Clinic date" if it is the only column with a day in each row: the work was done then. */
function withWorkDate(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): ColumnMapping {
  const targets = mapping.columns.map(({ target }) => target);
  // Beside amounts alone, it can be that of a receipt.
  const hasWork = targets.includes("hours") || targets.includes("start");
  if (!hasWork || targets.some((target) => WHEN.has(target))) return mapping;
  // A remark below the table has one cell.
  const people = rows.filter(
    (cells) =>
      cells.filter((cell) => !isBlank(cell)).length > 1 &&
      !cells.some((cell) => TOTAL.test(normHeader(cell))),
  );
  const dated = headers.filter((_, index) => {
    const days = people.flatMap((cells) => {
      const cell = cells[index];
      const read = typeof cell === "string" ? parseDate(cell, mapping.format.dateFormat) : null;
      return read === null || read === UNREADABLE ? [] : read.date;
    });
    const [first, last] = [days.toSorted().at(0), days.toSorted().at(-1)];
    const areAll = days.length === people.length && first !== undefined && last !== undefined;
    return areAll && daysBetween(first, last) <= LONGEST_SPAN;
  });
  const [source = ""] = dated;
  const heading = normHeader(source);
  const isOfWork = dated.length === 1 && heading.endsWith(" date") && !OTHER_DATE.test(heading);
  return isOfWork && mapping.columns.every((column) => column.source !== source)
    ? { ...mapping, columns: [...mapping.columns, { source, target: "date" }] }
    : mapping;
}

/** True for "37,5" in a file of a Turkish spreadsheet. */
function haveCommas(rows: readonly ImportCells[]): boolean {
  const texts = rows.flat().flatMap((cell) => (typeof cell === "string" ? cell.trim() : []));
  return (
    texts.some((text) => /^\d+,\d{1,2}$/u.test(text)) &&
    !texts.some((text) => /^£?[\d,]*(?:\.\d+|,\d{3})$/u.test(text))
  );
}

/** `rows` are some of those below the headings. */
export function withoutRefuted(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): ColumnMapping {
  function textsOf(source: string): string[] {
    const index = headers.indexOf(source);
    return rows.flatMap((cells) => (isBlank(cells[index]) ? [] : String(cells[index])));
  }
  function areMost({ source }: Pick<MappedColumn, "source">, holds: (text: string) => boolean) {
    const filled = textsOf(source);
    return filled.filter(holds).length * 2 > filled.length;
  }
  const isWord = (text: string) => /\p{L}/u.test(text) && !/\d/u.test(text);
  const isTime = (text: string) => typeof parseTime(text) === "number" && !/\d{4}/u.test(text);
  const isRefuted = (column: MappedColumn) => column.target === "rate" && areMost(column, isWord);
  const isPay = (text: string) => numberOr0(text) > HIGHEST_RATE;
  // "Wage" can have the pay of the week, and "Day" only "Monday".
  const isOther = (column: MappedColumn) =>
    (column.target === "rate" && areMost(column, isPay)) ||
    (column.target === "date" && areMost(column, (text) => weekdayNamed(text.trim()) >= 0));
  // "Lunch" can have "Yes", "12:30" or "12:30-13:00".
  function isNoBreak({ source, target }: MappedColumn): boolean {
    const texts = target === "breakMinutes" ? textsOf(source) : [];
    const isPause = (text: string) => {
      const length = hoursIn(text);
      return length < LONGEST_BREAK || (length > 0 && !text.includes(":"));
    };
    return texts.length > 0 && !texts.some(isPause);
  }
  // People leave "Payroll ID" empty. The clerk can then say whose names they are.
  const isId = (column: MappedColumn) => hasIdColumn({ columns: [column] });
  const hasOnlyNames =
    hasNameColumn(mapping) &&
    rows.length > 0 &&
    mapping.columns.filter(isId).every(({ source }) => textsOf(source).length === 0);
  const isList = listsAbsences(headers, rows);
  const columns = mapping.columns
    .filter((column) => !isList || isId(column) || column.target === "displayName")
    .filter((column) => !isRefuted(column) && !isOther(column) && !isNoBreak(column))
    .filter(({ source, target }) => !(OF_TIMES[target] && areSickDates(source, headers, rows)))
    .filter((column) => !hasOnlyNames || !isId(column))
    .map((column) => {
      const target = OF_TIMES[column.target];
      return target && areMost(column, isTime) ? { ...column, target } : column;
    });
  const rate = mapping.columns.find(isRefuted);
  const isSaid = columns.some(({ target }) => target === "rate" || target === "payCode");
  // "Basic" and "Time & half" say how hours are paid, as pay codes do.
  if (rate && !isSaid) columns.push({ source: rate.source, target: "payCode" });
  // "Bonus, 1 unit at £200" isn't an hour's work.
  const haveUnits = headers.some((source) => COUNTS_UNITS.test(normHeader(source)));
  const saysKind = (heading: string) =>
    SAYS_KIND.test(heading) || (haveUnits && SAYS_WHAT_FOR.test(heading));
  const hasKind = (text: string) =>
    (namedKind(text) ?? kindOfAbsence(text)) !== undefined || (haveUnits && namesExtraPay(text));
  // "Description" can have "Basic" and "Time and a half", or what somebody did.
  function listsKinds(source: string): boolean {
    const texts = textsOf(source);
    const haveHours = columns.some(({ target }) => target === "hours");
    const areDays = columns.some(({ target }) => target === "date" || target === "start");
    // "Basic: 38" and "Overtime: 4" are two rows of one person. In a single one, "Sick" only explains the hours.
    const areLines = columns.some((column) => {
      const people = isId(column) || column.target === "displayName" ? textsOf(column.source) : [];
      return new Set(people).size < people.length;
    });
    return (
      haveHours &&
      !areDays &&
      areLines &&
      SAYS_WHAT_FOR.test(normHeader(source)) &&
      texts.some(isKindAlone) &&
      texts.some((text) => !isKindAlone(text)) &&
      texts.every((text) => isKindAlone(text) || isPlainHours(text))
    );
  }
  const kind = headers.find(
    (source) =>
      hasOwnAbsences(source, mapping, headers, rows) ||
      listsKinds(source) ||
      (saysKind(normHeader(source)) &&
        textsOf(source).some(hasKind) &&
        areMost({ source }, (text) => hasKind(text) || isPlainHours(text))),
  );
  if (kind !== undefined && !isList && columns.every(({ target }) => target !== "payCode"))
    columns.push({ source: kind, target: "payCode" });
  const format = { ...mapping.format, ...(haveCommas(rows) && { decimal: "comma" as const }) };
  const dated = withWorkDate({ ...mapping, columns, format }, headers, rows);
  const found = withClockPairs(dated, headers, rows);
  return { ...found, layout: layoutOf(found.columns) };
}
