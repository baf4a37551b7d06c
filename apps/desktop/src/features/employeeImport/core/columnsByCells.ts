/** The columns that their cells tell: NI numbers, titles, starter statements, people's names, and whether a "Day rate" is for an hour. */
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { amount, STARTER_LETTER } from "./coerce.ts";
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

/** The pounds an hour of nearly everybody. Hardly anybody is paid so little for a whole day. */
const USUAL_RATE = { least: 7, most: 35 };

/** Beside "Night rate", the "Day rate" of 13.05 is for an hour. One of 120 is for a day. */
const areRatesOfDaytime = ({ header, cells }: Column) =>
  /^dayrate£?$/u.test(_norm(header)) &&
  cells.length > 0 &&
  cells.every((cell) => {
    const pounds = amount(cell) ?? 0;
    return pounds >= USUAL_RATE.least && pounds <= USUAL_RATE.most;
  });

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
  const hourlyPrice = columns.find(areRatesOfDaytime)?.header;
  const isNamed = matches.firstName ?? matches.lastName;
  // Those further on may be colleagues: "Trained by".
  const first = isNamed ? undefined : columns.find(mayBeNames);
  const name = first && areNames(first) ? first.header : undefined;
  return {
    ...(nicNumber && { nicNumber }),
    ...(title && { title }),
    ...(starterType && { starterType }),
    ...(hourlyPrice && { hourlyPrice }),
    ...(name && { firstName: name, lastName: name }),
    ...matches,
  };
}
