/** Which of several rates belongs to a column of hours: "Night rate" to "Night hrs", and "OT rate" to "Overtime". */
import { normHeader } from "./headers.ts";
import { namedKind } from "./namedKind.ts";
import type { PlacedColumn } from "./rowCells.ts";

const GENERAL = new Set(
  "at, hour, hourly, hours, hrs, of, paid, pay, per, rate, rates, total, worked".split(", "),
);

function wordsOf({ source, kind = namedKind(source) }: PlacedColumn): string[] {
  const words = normHeader(source)
    .split(" ")
    .filter((word) => !GENERAL.has(word));
  return kind === undefined ? words : [...words, kind];
}

export function ratesFor(
  column: PlacedColumn,
  hours: readonly PlacedColumn[],
  rates: readonly PlacedColumn[],
): readonly PlacedColumn[] {
  const [firstRate] = rates;
  const [firstHours] = hours;
  if (rates.length < 2 || !firstRate || !firstHours) return rates;
  const inCommon = (one: PlacedColumn, other: PlacedColumn) => {
    const words = wordsOf(other);
    return wordsOf(one).filter((word) => words.includes(word)).length;
  };
  // "OT1 rate" has a word in common with "OT2", too.
  const most = Math.max(...rates.map((rate) => inCommon(rate, column)));
  if (most > 0) return rates.filter((rate) => inCommon(rate, column) === most);
  const others = hours.filter((other) => other.index !== column.index);
  const free = rates.filter((rate) => !others.some((other) => inCommon(rate, other) > 0));
  const step = firstRate.index < firstHours.index ? -1 : 1;
  const beside = free.filter(({ index }) => index === column.index + step);
  return beside.length > 0 ? beside : free;
}
