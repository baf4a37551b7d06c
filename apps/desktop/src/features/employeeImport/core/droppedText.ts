/** What a reader leaves out of a cell that it reads: "(director)" after an NI letter, or "(term time)" after the hours. */
import { NI_LETTER } from "./coerce.ts";
import { hoursAndRemark, periodInCell } from "./readHours.ts";

/** "Standard rate" and "Under 21" only name the letter. */
const NAME_OF_LETTER =
  /^(?:standar[dt]|normal|full|rates?|reduced|married|wom[ae]n|s|widows?|over|under|state|pension(?:er|able)?|age|2[15]|apprentices?|defer\p{L}*|with|and|veterans?|freeport|investment|zone|special|tax|site|all|employees?|not|contracted|out)$/iu;
/** "Mon-Fri", "Sat + Sun" and "part-time" don't change the hours, but "term time" does. */
const WEEKDAYS =
  /^(?:(?:mon|tue|wed|thu|fri|sat|sun)(?!th)\p{L}*|weekends?|[1-7]|days?|and|to|[fp]t|full|part|time)$/iu;

/** "D (30 hours or more)" is a band. */
function remarkOnHours(cell: string): string {
  const { hours, remark } = hoursAndRemark(cell);
  return /^\d/u.test(hours) && !periodInCell(`1 (${remark})`) ? remark : "";
}

const afterLetter = (cell: string) => (NI_LETTER.test(cell) ? cell.replace(NI_LETTER, "") : "");

const READERS = {
  nicCategory: { restOf: afterLetter, harmless: NAME_OF_LETTER },
  hoursBand: { restOf: remarkOnHours, harmless: WEEKDAYS },
  hoursTotal: { restOf: remarkOnHours, harmless: WEEKDAYS },
  pensionReliefMethod: {
    restOf: (cell: string) => (/sac|exchange/iu.test(cell) ? cell : ""),
    harmless: /^$/u,
  },
};

export const PARTLY_READ = [
  "nicCategory",
  "hoursBand",
  "hoursTotal",
  "pensionReliefMethod",
] as const;

/** Empty if the cell says nothing else that matters. */
export function droppedText(key: (typeof PARTLY_READ)[number], cell: string): string {
  const { restOf, harmless } = READERS[key];
  const rest = restOf(cell.trim()).replaceAll(/^[\s(]+|[\s)]+$/gu, "");
  const words = rest.split(/[^\p{L}\d]+/u).filter(Boolean);
  return words.every((word) => harmless.test(word)) ? "" : rest;
}
