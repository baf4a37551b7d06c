/**
 * "Sick" in place of a client or a kind of shift: a rota keeps the planned hours of whoever was off sick. They are told apart from
 * worked ones here, and left out once the absence is recorded. So whatever may have been worked is no sick day.
 */
import type { ImportCell, ImportCells, RowEntry } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { textNotImported, withoutTimes } from "../beside/unreadCells.ts";
import { hoursOf, sumOf } from "../cells/cellValues.ts";
import { letterOf, normHeader } from "../cells/headers.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import type { PlacedColumn, RowCells } from "./rowCells.ts";

/** "Flu" and "Covid" can be what a clinic was for. */
const SICK = /^(?:ill|illness|(?:off )?sick(?:ness)?(?: (?:absence|day|leave))?|ssp)$/u;
/** Quick to test: a file has up to 150,000 rows. */
const MAY_BE_SICK = /\b(?:ill|sick|ssp)/iu;

function saysOnlySick(cell: ImportCell | undefined): boolean {
  return typeof cell === "string" && MAY_BE_SICK.test(cell) && SICK.test(withoutTimes(cell));
}

/** "Sickness" below "Reason for cover" and "Vacancy reason" is somebody else's. */
const OF_OTHERS = /\b(?:book|cover|overtime|replac|request|vacan)/u;
/** "PM" and "Shift 2": the other part of the day can have been worked. */
const OF_PART = /\b(?:afternoon|am|evening|morning|pm|\d+)$/u;
/** Unlike "Start", these have no planned times. */
const CLOCKED =
  /^(?:actual|check(?:ed)?|clock(?:ed)?|log(?:ged)?|sign(?:ed)?) (?:end|finish|in|off|on|out|start)\b|^(?:time )?(?:in|out)$/u;

export interface SickMarks {
  headers: readonly string[];
  /** Each row is for a day. */
  hasDays: boolean;
  /** Where "Sick" can stand, also if nobody wanted to import these columns. */
  places: readonly number[];
  /** When somebody was there. */
  clocked: readonly number[];
}

export function sickMarks(
  headers: readonly string[],
  columns: readonly PlacedColumn[],
  hasDays: boolean,
): SickMarks {
  const placesOf = (holds: (heading: string, at: number) => boolean) =>
    headers.flatMap((header, at) => (holds(normHeader(header), at) ? at : []));
  const isRead = (at: number) =>
    columns.some(({ index, target }) => index === at && target !== "ignore");
  return {
    headers,
    hasDays,
    places: placesOf((heading, at) => {
      const isOther = isTimeHeading(heading) || OF_OTHERS.test(heading) || OF_PART.test(heading);
      return !isRead(at) && !isOther;
    }),
    clocked: placesOf((heading) => CLOCKED.test(heading)),
  };
}

/**
 * Names "Sick". Unless the row shows that its hours were worked, or has those of a week, the other rows of the day decide whether it
 * is a sick day. Returns the cells that are left to read.
 */
export function readSickMark(
  row: RowCells,
  cells: ImportCells,
  { headers, hasDays, places, clocked }: SickMarks,
  { date, entries }: { date: Day | null; entries: readonly RowEntry[] },
): ImportCells {
  const at = places.find((place) => saysOnlySick(cells[place]));
  // A pay code says it, too.
  if (at === undefined || entries.some(({ kind }) => kind === "sick")) return cells;
  const isWorked =
    row.isForOther || clocked.some((place) => /[1-9]/u.test(String(cells[place] ?? "")));
  const areHoursPaid = sumOf(entries, hoursOf) > 0;
  const { params, ...issue } = textNotImported(headers[at] || letterOf(at), cells[at]);
  const named = { ...issue, params: { ...params, ...(areHoursPaid && { areHoursPaid }) } };
  if (!hasDays || date === null || isWorked) row.issues.push(named);
  else if (areHoursPaid) row.saysSick = named;
  else row.isSick = true;
  return cells.map((cell, place) => (places.includes(place) && saysOnlySick(cell) ? null : cell));
}
