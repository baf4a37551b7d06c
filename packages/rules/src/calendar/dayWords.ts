/** Months and weekdays as files write them, in English and Turkish: "Sept", "Ağustos" and "Tue". */
import { foldText } from "../text/search.ts";

const MONTHS = [
  ["january", "ocak"],
  ["february", "subat"],
  ["march", "mart"],
  ["april", "nisan"],
  ["may", "mayis"],
  ["june", "haziran"],
  ["july", "temmuz"],
  ["august", "agustos"],
  ["september", "eylul"],
  ["october", "ekim"],
  ["november", "kasim"],
  ["december", "aralik"],
];
const WEEKDAYS = [
  ["sunday", "pazar"],
  ["monday", "pazartesi", "pzt"],
  ["tuesday", "sali"],
  ["wednesday", "carsamba"],
  ["thursday", "persembe"],
  ["friday", "cuma"],
  ["saturday", "cumartesi", "cmt"],
];

function find(names: readonly (readonly string[])[], word: string): number {
  const start = foldText(word);
  if (start.length < 3) return -1;
  const whole = names.findIndex((forms) => forms.includes(start));
  return whole < 0
    ? names.findIndex((forms) => forms.some((name) => name.startsWith(start)))
    : whole;
}

/** From 1 for January; 0 for any other word. */
export function monthNamed(word: string): number {
  return find(MONTHS, word) + 1;
}

/** From 0 for Sunday, as `weekdayOf` counts, also for "Sundays" and "Weds"; -1 for any other word. */
export function weekdayNamed(word: string): number {
  const weekday = find(WEEKDAYS, word);
  return weekday < 0 ? find(WEEKDAYS, word.replace(/s$/iu, "")) : weekday;
}
