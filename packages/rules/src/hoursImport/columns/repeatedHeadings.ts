/** Several columns of a file with one heading. Each needs a name of its own, or they would share one choice. */
import type { ImportCells } from "@quorvex/contracts/hoursImport";
import { isBlank } from "../cells/cellValues.ts";
import { dayOfShift, guessedTarget } from "../words/guessMapping.ts";
import { withLetter } from "../cells/headers.ts";
import { SHIFT_TARGETS } from "../cells/vocabulary.ts";

function isOfShift(heading: string): boolean {
  const target = guessedTarget(heading);
  return target !== undefined && SHIFT_TARGETS.includes(target);
}

/** The numbers of a file without headings aren't names. */
const isNamed = (heading: string) => /^[^#]*\p{L}/u.test(heading);

const DAYS = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"];
const WEEK = /MTWTF(?:SS?)?|SMTWTFS/gu;

/** "M, T, W, T, F" are days. */
function withDayNames(headings: readonly string[]): string[] {
  const named = [...headings];
  const letters = headings
    .map((text) => (/^[a-z]{1,2}$/iu.test(text) ? text.charAt(0) : "-"))
    .join("");
  for (const { index, 0: week } of letters.toUpperCase().matchAll(WEEK)) {
    const first = week.startsWith("S") ? 0 : 1;
    named.splice(index, week.length, ...DAYS.slice(first, first + week.length));
  }
  return named;
}

/**
 * The headings of a file, each with the words that the line `above` has for it: "Basic Hours" and "Overtime Hours". A second
 * column "Hours" without such words is "Hours (D)".
 */
export function distinctHeadings(
  headings: readonly string[],
  above: readonly string[] = [],
  below: readonly ImportCells[] = [],
): string[] {
  // "Name" and "Total" can stand in the line of "Monday", which is above "Start" and "Finish". Above nothing stands a title.
  const isOver = (text: string, column: number) =>
    text !== "" && !headings[column] && below.some((cells) => !isBlank(cells[column]));
  const over = above.map((text, column) => (isOver(text, column) ? text : ""));
  const hasOver = over.filter(Boolean).length > 1 && !over.some((text) => /\d/u.test(text));
  const width = hasOver ? Math.max(headings.length, over.length) : headings.length;
  const whole = withDayNames(
    Array.from(
      { length: width },
      (_, column) => headings[column] || (hasOver && over[column]) || "",
    ),
  );
  const starts = whole.map((_, index) =>
    above.findLastIndex((text, column) => text !== "" && column <= index),
  );
  // The text in the first column is a title.
  const groups = starts.map((start) => (start > 0 ? (above[start] ?? "") : ""));
  const placeIn = (index: number) => index - (starts[index] ?? 0);
  const named = whole.map((heading, index) => {
    // Groups have their columns in the same order. Other texts above them are titles.
    const isGrouped = whole.some(
      (other, at) =>
        other === heading && groups[at] !== groups[index] && placeIn(at) === placeIn(index),
    );
    const joined = `${groups[index]} ${heading}`.trim();
    // "In, Out, In, Out" are the shifts of one day, unless they are below several.
    const isSame = isOfShift(heading) && dayOfShift(joined) === undefined;
    return isGrouped && isNamed(heading) && !isSame ? joined : heading;
  });
  return named.map((heading, index) => {
    const isRepeated = named.indexOf(heading) < index;
    const isOther = isNamed(heading) && !isOfShift(heading);
    return isRepeated && isOther ? withLetter(heading, index) : heading;
  });
}

/** The same headings in one line each. */
export function clearHeadings(headings: readonly string[]): string[] {
  return headings.map((heading) => heading.replaceAll(/\s+/gu, " ").trim());
}
