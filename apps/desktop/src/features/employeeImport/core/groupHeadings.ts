import { _norm } from "./headers.ts";
import { isPayHeading } from "./readPay.ts";

const TO_DATE = /ytd|todate|cumulative|kumulatif/u;

/**
 * "Gross pay" below "Year to date" isn't what somebody is paid from now on. `above` is the line above the headings, and
 * `isCovered` tells whether its cell in one column also stands above another.
 */
export function withGroupToDate(
  headings: readonly string[],
  above: readonly string[],
  isCovered: (cell: number, column: number) => boolean = () => true,
): string[] {
  return headings.map((heading, column) => {
    const cell = above.findLastIndex((text, index) => text !== "" && index <= column);
    const group = above[cell] ?? "";
    // In the first column it is the title of the whole list.
    const isToDate = cell > 0 && TO_DATE.test(_norm(group)) && isPayHeading(heading);
    return isToDate && (cell === column || isCovered(cell, column))
      ? `${heading} (${group})`
      : heading;
  });
}
