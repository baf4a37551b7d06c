/** What a row says of a person, and no field takes: "left 30/09", "maternity until May" or "new rate from January". */
import { _coerce, amount } from "./coerce.ts";
import type { Matches } from "./fields.ts";
import { headingsAbove, namesLeavers } from "./cellDoubts.ts";
import { _norm, addressColumns } from "./headers.ts";
import { salaryColumnsOf } from "./salaryColumns.ts";
import type { ImportTable } from "./table.ts";
import { meaningOf } from "./words.ts";

type Table = ImportTable & { matches: Matches };

/** The columns that have values and no field. */
export function unusedHeaders(table: Table): string[] {
  const { headers, rows, matches } = table;
  const used = new Set([
    ...Object.values(matches),
    ...addressColumns(matches.fullAddress, headers),
    ...salaryColumnsOf(table),
  ]);
  return headers.filter((header, column) => !used.has(header) && rows.some((row) => row[column]));
}

/** A column without a heading has its number. "Bank details" and "Last changed by" say nothing about the pay. */
const NOTES =
  /note|comment|remark|memo|misc|changes?(?!d)|^action|^(?:additional|further|other|pay|payroll)?(?:info|information|details?)$|aciklama|^\d+$/u;
/** Who isn't to be paid as usual, whatever the column is. */
const ABSENCE =
  /\b(?:left|leavers?|leaving|on leave|resigned|terminated|dismissed|redundant|retire[ds]|finished|maternity|paternity|adoption|sabbatical|suspended|long[ -]term sick|(?:on|off) sick|on hold|do(?:n.t| not) pay|rolled[ -]up)\b|ayrıl|izinde|raporlu/iu;
/** Columns without a field that change somebody's pay. */
const MATTERS =
  /director|apprentice|selfemp|subcontract|opt(?:ed)?out|^cis|attachment|courtorder|sacrifice|salsac|companycar|^advance|onhold|loan|leaver|^left/u;
const PAY =
  /rate|salary|wage|pay$|allowance|bonus|commission|supplement|weighting|premium|pension|tronc|^tips/u;
const NO_PAY = /ytd|todate|tax|^ni|last|previous|^old|date|ref|number|no$|id$/u;
/** A second column of tax codes, and what they are used with. */
const TAX =
  /^(?:new|next|current|latest)?tax(?:code|basis)(?!.*(?:date|last|previous|old))|^cumulative$/u;
/** What an amount in the column beside it is for. */
const UNIT = /^(?:(?:per|a|each)\s+)?(?:day|daily|shift|session|visit|night|job|mile)$/iu;
const LETTER = /\p{L}/u;
const IN_BRACKETS = /\(([^()]+)\)/gu;

const isNothing = (text: string) =>
  _coerce("optional", text) === undefined ||
  meaningOf("yesNo", text) === "no" ||
  amount(text) === 0;

/** "(Bob)" and "(Mr)" only belong to the name; "Cole LEFT 30/9" doesn't. */
function remarksIn(name: string): string[] {
  const texts = Array.from(name.matchAll(IN_BRACKETS), ([, text = ""]) => text.trim());
  const outside = name.replaceAll(IN_BRACKETS, "");
  return [
    ...texts.filter((text) => /\d|\s/u.test(text) || ABSENCE.test(text)),
    ...(ABSENCE.test(outside) ? [outside.trim()] : []),
  ];
}

/** Of these headings above people, each of them must know. */
const isImportantHeading = (heading: string) =>
  ABSENCE.test(heading) || MATTERS.test(_norm(heading));

/** The other headings above people: "Kitchen", but also "Paid by cheque". */
export function otherHeadings({ rows }: ImportTable): string[] {
  const headings = new Set(headingsAbove(rows).flatMap((heading) => heading ?? []));
  return [...headings].filter((heading) => !namesLeavers(heading) && !isImportantHeading(heading));
}

/** The columns without a field that may be pay: "New rate" beside "Rate", and "Car allowance". */
export function unusedPay(table: Table): string[] {
  const { headers, rows } = table;
  return unusedHeaders(table).filter((header) => {
    const norm = _norm(header);
    const column = headers.indexOf(header);
    if (TAX.test(norm)) return true;
    const isPay = PAY.test(norm) && !NO_PAY.test(norm) && !MATTERS.test(norm);
    return isPay && rows.some((row) => (amount(row[column] ?? "") ?? 0) > 0);
  });
}

const COMPANY = /^(?:company|employer|client|business|payeref(?:erence)?|sirket)(?:name)?$/u;

/** The companies that a list of several clients names: everybody would go to the open one. */
export function severalCompanies({ headers, rows }: ImportTable): string[] {
  const column = headers.findIndex((header) => COMPANY.test(_norm(header)));
  const names = new Set(rows.flatMap((row) => row[column]?.trim() || []));
  return names.size > 1 ? [...names] : [];
}

/** By row. */
export function unreadCells(table: Table): string[][] {
  const { headers, rows, textRows = rows, matches, remarks = [] } = table;
  const unused = unusedHeaders(table).map((header) => ({
    column: headers.indexOf(header),
    header,
    isNotes: NOTES.test(_norm(header)),
    isImportant: MATTERS.test(_norm(header)),
  }));
  const names = [...new Set([matches.firstName, matches.lastName])].map((header = "") =>
    headers.indexOf(header),
  );
  const headings = headingsAbove(rows);
  return textRows.map((cells, row) => {
    const heading = headings[row] ?? "";
    const above = isImportantHeading(heading) && !namesLeavers(heading) ? [heading] : [];
    const texts = unused.flatMap(({ column, header, isNotes, isImportant }) => {
      const text = cells[column]?.trim() ?? "";
      if (isImportant) return isNothing(text) ? [] : [`${header}: ${text}`];
      return ABSENCE.test(text) || UNIT.test(text) || (isNotes && LETTER.test(text)) ? [text] : [];
    });
    const inNames = names.flatMap((column) => remarksIn(cells[column] ?? ""));
    return [...above, ...texts, ...inNames, ...(remarks[row] ?? [])];
  });
}
