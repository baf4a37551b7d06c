/** Columns of texts that aren't imported and that have something for most people: one sentence is enough for them. */
import { isTimeHeading } from "../words/dayHeadings.ts";
import type { EmployeeSums } from "../people/employeeSums.ts";
import { hasRemarks } from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";

const MOST_SENTENCES = 3;

/**
 * Columns that say something of most people, such as where they work. Each takes one sentence, and not one for each of its
 * texts. Dates take none: most people have one if it says when their hours were approved. A day of a rota says who was away,
 * and a comment is about one person. Employers take one as soon as there are two, because the other one pays its hours itself.
 */
export function findWordyColumns(
  everybody: readonly EmployeeSums[],
): Map<unknown, readonly string[]> {
  const columns = new Map<unknown, { people: Set<EmployeeSums>; texts: Set<string> }>();
  for (const sums of everybody) {
    for (const [text, headers] of sums.unreadTexts) {
      for (const header of headers) {
        const column = columns.get(header) ?? { people: new Set(), texts: new Set() };
        columns.set(header, column);
        column.people.add(sums);
        // Who was away is said of that person.
        if (!sums.saysAway(text, header)) column.texts.add(String(text));
      }
    }
  }
  const wordy = new Map<unknown, readonly string[]>();
  for (const [header, { people, texts }] of columns) {
    const first = [...texts].slice(0, MOST_SENTENCES);
    const words = texts.size > MOST_SENTENCES ? [...first, "…"] : first;
    if ([...people].some(({ usualTexts }) => usualTexts.get(header) === "employer")) {
      wordy.set(header, texts.size > 1 ? words : []);
      continue;
    }
    const isOfEach = isTimeHeading(String(header)) || hasRemarks(normHeader(header));
    if (isOfEach || people.size * 2 <= everybody.length) continue;
    const haveDates = [...people].every(({ usualTexts }) => usualTexts.get(header) === "date");
    if (haveDates) wordy.set(header, []);
    else if (texts.size > MOST_SENTENCES || people.size >= MOST_SENTENCES) wordy.set(header, words);
  }
  return wordy;
}
