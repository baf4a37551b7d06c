/** The columns that their cells tell: NI numbers, titles, and whether a "Day rate" is for an hour. */
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { amount } from "./coerce.ts";
import type { Matches } from "./fields.ts";
import { _norm } from "./headers.ts";
import { meaningOf } from "./words.ts";

interface Column {
  header: string;
  cells: readonly string[];
}

/** The pounds an hour of nearly everybody. Hardly anybody is paid so little for a whole day. */
const USUAL_RATE = { least: 7, most: 35 };

export const isUsualRate = (pounds: number) =>
  pounds >= USUAL_RATE.least && pounds <= USUAL_RATE.most;

/** Beside "Night rate", the "Day rate" of 13.05 is for an hour. One of 120 is for a day. */
const areRatesOfDaytime = ({ header, cells }: Column) =>
  /^dayrate£?$/u.test(_norm(header)) &&
  cells.length > 0 &&
  cells.every((cell) => isUsualRate(amount(cell) ?? 0));

/** Adds them where no heading has named one. */
export function withTellingCells(matches: Matches, columns: readonly Column[]): Matches {
  const nicNumber = columns.find(
    ({ cells }) =>
      cells.filter((cell) => isValidNino(normaliseNino(cell))).length * 2 > cells.length,
  )?.header;
  const title = columns.find(
    ({ cells }) => cells.length > 0 && cells.every((cell) => meaningOf("title", cell)),
  )?.header;
  const hourlyPrice = columns.find(areRatesOfDaytime)?.header;
  return {
    ...(nicNumber && { nicNumber }),
    ...(title && { title }),
    ...(hourlyPrice && { hourlyPrice }),
    ...matches,
  };
}
