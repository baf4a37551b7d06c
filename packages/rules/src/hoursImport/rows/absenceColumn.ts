/** The column "Absence" of a clock's export: "Holiday" and "Sick" say what the hours of a row are, and most rows have nothing there. */
import type {
  ColumnMapping,
  ImportCells,
  ImportKind,
  ImportTarget,
} from "@quorvex/contracts/hoursImport";
import { hoursIn, isBlank } from "../cells/cellValues.ts";
import { saysMore } from "../words/harmlessColumns.ts";
import { normHeader, saysHours } from "../cells/headers.ts";
import { namedKind, UNPAID_ABSENCE, withoutKind } from "../words/namedKind.ts";
import { absenceIn } from "../beside/unreadCells.ts";

const SAYS_ABSENCE =
  /^(?:(?:absen(?:ce|t)|attendance|leave)(?: (?:code|kind|reason|status|type))?|reason|status)$/u;
/** "Paid holiday" says no more than "Holiday", but "Covering Tom's holiday" does. */
const NO_MORE = /^(?:(?:absence|day|full|half|leave|paid) ?)*$/u;

/** True for "Absence", "Leave type" and "Status". */
export function saysAbsence(heading: string): boolean {
  return SAYS_ABSENCE.test(normHeader(heading));
}

/** What "AL", "Bank holiday" and "Unpaid leave" mean there: nobody is paid for the last. */
export function kindOfAbsence(text: string): ImportKind | undefined {
  if (UNPAID_ABSENCE.test(normHeader(text.toLowerCase()))) return "ignore";
  const isAlone = NO_MORE.test(normHeader(withoutKind(text).toLowerCase()));
  const kind = absenceIn(text) ?? (isAlone ? namedKind(text) : undefined);
  return kind === "holiday" || kind === "sick" ? kind : undefined;
}

/** In hours. Fewer may have been worked before somebody went home, and more are those of a week. */
export const SHORTEST_DAY = 5;
const LONGEST_DAY = 12;

/** True for what a rota can have for a day of absence. */
export function isWholeDay(hours: number): boolean {
  return hours === 0 || (hours >= SHORTEST_DAY && hours <= LONGEST_DAY);
}

/** False if somebody has worked the hours beside "Sick", too. */
export function hasOwnAbsences(
  source: string,
  { columns }: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
): boolean {
  if (!saysAbsence(source)) return false;
  const at = headers.indexOf(source);
  const placesOf = (...targets: ImportTarget[]) =>
    columns.flatMap((column) =>
      targets.includes(column.target) ? headers.indexOf(column.source) : [],
    );
  const clocks = placesOf("start", "end");
  const who = placesOf("payrollId", "nino", "displayName");
  const personIn = (cells: ImportCells) => who.map((place) => cells[place]).join(" ");
  const isApart = (cells: ImportCells) => {
    const counted = cells.filter((_, place) => saysHours(headers[place]));
    const hours = Math.max(0, ...counted.map((cell) => hoursIn(cell) || 0));
    // `rowEntries` pays half a day between two times as worked.
    if (clocks.length > 0)
      return (
        (hours > 0 && hours < SHORTEST_DAY) ||
        clocks.every((place) => !/[1-9]/u.test(String(cells[place] ?? "")))
      );
    // Without a clock, the days that were worked have rows of their own.
    return (
      isWholeDay(hours) && rows.some((one) => one !== cells && personIn(one) === personIn(cells))
    );
  };
  const filled = rows.filter((cells) => !isBlank(cells[at]));
  const absent = filled.filter((cells) => kindOfAbsence(String(cells[at])) !== undefined);
  const others = filled.filter((cells) => {
    return !absent.includes(cells) && saysMore(cells[at], normHeader(source));
  });
  return absent.length > others.length && absent.every(isApart);
}
