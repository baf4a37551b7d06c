/**
 * A list of absences, as offices keep it: "Name, Type, From, To, Days". Nothing in it is paid, but sick pay can be due, and a salary
 * may have to be lower.
 */
import type {
  ImportCells,
  ImportIssue,
  ImportKind,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { kindOfAbsence, saysAbsence } from "./absenceColumn.ts";
import { numberOr0 } from "../cells/cellValues.ts";
import { guessedTarget } from "../words/guessMapping.ts";
import { describesPeople, hasRemarks } from "../words/harmlessColumns.ts";
import { headerInFull, normHeader } from "../cells/headers.ts";
import { concernsPay } from "../beside/rowNotes.ts";
import { type SickColumns, sickColumns, sicknessIn } from "./sickDates.ts";
import { notImported, shortText } from "../beside/unreadColumns.ts";

const WHO: ReadonlySet<unknown> = new Set<ImportTarget>(["payrollId", "nino", "displayName"]);
/** In any other file, "Start date" can be that of a job, and "Type" says what hours are. */
const NAMES: readonly (readonly [name: string, headings: RegExp])[] = [
  [
    "from",
    /^(?:date from|first day(?: off)?|from date|leave from|start(?:s| date| of (?:absence|leave))?)$/u,
  ],
  ["to", /^(?:date to|end(?:s| date| of (?:absence|leave))?|last day(?: off)?|leave to|to date)$/u],
  ["reason", /^type(?: of (?:absence|leave))?$/u],
];
/** What a heading such as "No of days" or "Holiday taken (days)" says besides the absence. */
const COUNT = /\b(?:absent|days|lost|no|number|of|off|taken|total|working)\b/gu;
const HARMLESS = /^$|^approved\b|^(?:dates|paid|pay)$/u;

export interface AbsenceList {
  headers: readonly string[];
  /** Undefined if only columns such as "Sick (days)" say what the days are. */
  days: number | undefined;
  dates: SickColumns | undefined;
}

/** Undefined for a file with any other column, such as one of hours, and for one of which anything but the people is read. */
export function absenceList(
  headers: readonly string[],
  columns: readonly Partial<Record<keyof MappedColumn, unknown>>[],
): AbsenceList | undefined {
  const names = headers.map((header) => {
    const heading = normHeader(header);
    return NAMES.find(([, headings]) => headings.test(heading))?.[0] ?? heading;
  });
  const dates = sickColumns(names, { columns: [] });
  // "" for "Days", and "unpaid" for "Unpaid (days)".
  const counted = names.map((name) =>
    /\bdays\b/u.test(name) ? normHeader(name.replaceAll(COUNT, "")) : undefined,
  );
  const days = counted.indexOf("");
  const areNamed = counted.some((kind = "") => kindOfAbsence(kind) !== undefined);
  // Whatever the first column is called, it has the people.
  const isKnown = (name: string, at: number) =>
    at === 0 ||
    counted[at] === "" ||
    kindOfAbsence(counted[at] ?? "") !== undefined ||
    at === dates?.first ||
    at === dates?.last ||
    WHO.has(guessedTarget(headerInFull(name))) ||
    [saysAbsence, describesPeople, hasRemarks].some((holds) => holds(name)) ||
    HARMLESS.test(name);
  const isList = areNamed || (dates && (dates.isOfSickness || dates.reasons.length > 0));
  const isRead = columns.some(({ target }) => target !== "ignore" && !WHO.has(target));
  return isList && !isRead && names.every(isKnown)
    ? { headers, days: days === -1 ? undefined : days, dates }
    : undefined;
}

/** "Full pay" beside a holiday, "No pay" beside unpaid leave and "SSP only" beside sickness. */
const AS_KNOWN: Partial<Record<ImportKind, RegExp>> = {
  holiday: /^(?:full(?: pay)?|normal pay|paid|y|yes)$/u,
  ignore: /^(?:n|nil|no(?: pay)?|none|unpaid)$/u,
  sick: /^ssp(?: only)?$/u,
};

/** Beside sickness: the salary stays as it is. */
export function saysFullPay(text: unknown): boolean {
  return /^full (?:company sick )?pay$/u.test(normHeader(String(text).toLowerCase()));
}

const textAt = (cells: ImportCells, at: number | undefined) =>
  String((at === undefined ? null : cells[at]) ?? "").trim();

/** The column that says what a row is, such as "Type" beside "Reason" and "Status". */
function reasonAt(cells: ImportCells, reasons: readonly number[] = []): number | undefined {
  const isAbsence = (at: number) => kindOfAbsence(textAt(cells, at)) !== undefined;
  return reasons.find(isAbsence) ?? reasons.find((at) => textAt(cells, at) !== "");
}

const TIME = /^\d{1,2}(?:[.:]\d\d){0,2} ?(?:[ap]m)?$|[ T](?!00:00)\d{1,2}:\d\d/iu;

/** False if some rows have days or times of work, and "Type" only says who was away. */
export function listsAbsences(headers: readonly string[], rows: readonly ImportCells[]): boolean {
  const { dates } = absenceList(headers, []) ?? {};
  if (!dates) return false;
  const texts = rows
    .filter((cells) => textAt(cells, dates.first) !== "")
    .map((cells) => textAt(cells, reasonAt(cells, dates.reasons)));
  const isAbsence = (text: string) =>
    kindOfAbsence(text) !== undefined || /\b(?:absence|leave)\b/iu.test(text);
  const areMost = texts.filter(isAbsence).length * 2 > texts.length;
  const haveTimes = rows.some((cells) => TIME.test(textAt(cells, dates.first)));
  return !haveTimes && (dates.isOfSickness || (areMost && !texts.includes("")));
}

/** What to say of a row, and its cells without what that says. A holiday needs no word beside a salary. */
export function absenceOf(
  cells: ImportCells,
  { headers, days, dates }: AbsenceList,
  plan: Parameters<typeof sicknessIn>[2],
): ReturnType<typeof sicknessIn> & { issue?: ImportIssue } {
  const at = reasonAt(cells, dates?.reasons);
  const text = textAt(cells, at) || (dates?.isOfSickness ? "Sick" : "");
  if (!dates || text === "") return sicknessIn(cells, dates, plan);
  const kind = kindOfAbsence(text);
  const counts = kind === "sick" && days !== undefined ? [days] : [];
  const { sickness } = sicknessIn(cells, { ...dates, counts }, plan);
  const said = [at, days, dates.first, dates.last];
  const others = cells.map((cell, place) => {
    const isReason = dates.reasons.includes(place) && !concernsPay(String(cell));
    const isPay = /^(?:paid|pay)$/u.test(normHeader(headers[place]));
    const isKnown = isPay && kind && AS_KNOWN[kind]?.test(normHeader(String(cell).toLowerCase()));
    return isReason || isKnown || said.includes(place) ? null : cell;
  });
  const number = days === undefined ? 0 : numberOr0(cells[days]);
  const when = new Set([dates.first, dates.last].flatMap((place) => textAt(cells, place) || []));
  const params = {
    sick: { header: "Sick days", number: Math.max(number, 1) },
    ignore: { header: `${text}, ${[...when].join(" – ")}`, number, isTakenOff: true },
    // The record of somebody with a salary may count these days.
    holiday: { header: "Holiday (days)", number, unit: true },
    // Below "Reason", it would only be quoted, like a note.
    other: { header: headers[days ?? dates.first], text: shortText(text), number },
  }[kind === "sick" || kind === "ignore" || (kind === "holiday" && number > 0) ? kind : "other"];
  return { ...(sickness && { sickness }), others, issue: notImported(params) };
}
