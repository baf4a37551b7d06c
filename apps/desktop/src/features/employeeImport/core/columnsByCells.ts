/** The columns that their cells tell, whatever the heading is: NI numbers, titles, starter statements and people's names. */
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { STARTER_LETTER } from "./coerce.ts";
import type { Matches } from "./fields.ts";
import { _norm } from "./headers.ts";
import { isSurelyName, splitName } from "./splitName.ts";
import { meaningOf } from "./words.ts";

interface Column {
  header: string;
  cells: readonly string[];
}

/** "Line manager" and "Name on account" are no people of the list. */
const OTHER_PEOPLE =
  /buddy|train|manager|supervis|mentor|approv|referee|doctor|account|contact|partner|report|owner|changed|updated|agent/u;

const areMostly = (cells: readonly string[], isOne: (cell: string) => boolean) =>
  cells.length > 0 && cells.filter(isOne).length * 2 > cells.length;

/** Like names, "Head chef" has two words. */
const mayBeNames = ({ cells }: Column) => areMostly(cells, (cell) => splitName(cell) !== undefined);

const areNames = ({ header, cells }: Column) =>
  !OTHER_PEOPLE.test(_norm(header)) &&
  new Set(cells).size === cells.length &&
  cells.filter(isSurelyName).length * 4 >= cells.length;

/** "A - This is my first job since 6 April". All three statements are about jobs, and "A - Day shift" isn't. */
const isStatement = (cell: string) => STARTER_LETTER.test(cell) && /\bjob\b/iu.test(cell);

/** Adds them where no heading has named one. */
export function withTellingCells(matches: Matches, columns: readonly Column[]): Matches {
  const nicNumber = columns.find(({ cells }) =>
    areMostly(cells, (cell) => isValidNino(normaliseNino(cell))),
  )?.header;
  const title = columns.find(
    ({ cells }) => cells.length > 0 && cells.every((cell) => meaningOf("title", cell)),
  )?.header;
  const starterType = columns.find(
    ({ cells }) => cells.length > 0 && cells.every(isStatement),
  )?.header;
  const isNamed = matches.firstName ?? matches.lastName;
  // Those further on may be colleagues: "Trained by".
  const first = isNamed ? undefined : columns.find(mayBeNames);
  const name = first && areNames(first) ? first.header : undefined;
  return {
    ...(nicNumber && { nicNumber }),
    ...(title && { title }),
    ...(starterType && { starterType }),
    ...(name && { firstName: name, lastName: name }),
    ...matches,
  };
}
