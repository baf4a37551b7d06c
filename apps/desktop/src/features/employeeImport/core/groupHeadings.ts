import { _norm, type CountFields, isOfSomebodyElse } from "./headers.ts";
import { isPayHeading } from "./readPay.ts";
import { bareHeading, withoutCopyNumber } from "./table.ts";

/** "Year to date", "Since April", "This year so far", "Totals to 30 September" and "Total pay 26/27 to Nov". */
const TO_DATE =
  /ytd|todate|cumulative|kumulatif|sofar|^since|(?:total|totals|paid|gross|tax|year|earned|earnings|april?|ni)(?:pay)?(?:to\d|\d*to(?:end|jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec))/u;
/** True for "Gross pay YTD", and for "Tax (Since April)" with the name of its group. */
export const isToDate = (heading: string) =>
  heading.split("(").some((part) => TO_DATE.test(_norm(part)));
const SALARY = /salary|annual|maas/u;

const GENERAL =
  /^(?:personal|employee|employment|staff|job|contact|hmrc|details?|info(?:rmation)?|and|&)+$/u;
/** These may be a part of the heading: "Address" above "Line 2", and "Pay" above "Per month". */
const HAS_MEANING = /^(?:home|address|pay|payroll|salary|tax|details?|and|&)+$/u;

/** "Personal DOB" is "DOB", as the line above only names a group of columns. `last` is the lowest line of the headings. */
export function withoutGroupNames(
  headings: readonly string[],
  last: readonly string[],
  fieldsIn: CountFields,
): string[] {
  return headings.map((heading, column) => {
    const own = last[column] ?? "";
    if (!own || !heading.endsWith(` ${own}`) || fieldsIn([heading]) > 0) return heading;
    const group = _norm(heading.slice(0, -own.length));
    const isOnlyGroup = GENERAL.test(group) || (HAS_MEANING.test(group) && fieldsIn([own]) > 0);
    return isOnlyGroup ? own : heading;
  });
}

/**
 * Adds the group to a heading that would be wrong without it: "Gross pay" below "Year to date" isn't what somebody is paid
 * from now on, and "Phone" below "Next of kin" isn't their own. `above` is the line above the headings, and `isCovered`
 * tells whether its cell in one column also stands above another. It is undefined if only a merged cell could tell.
 */
export function withGroupNames(
  headings: readonly string[],
  above: readonly string[],
  isCovered: (cell: number, column: number) => boolean | undefined = () => undefined,
): string[] {
  const cellAbove = (column: number) =>
    above.findLastIndex((text, index) => text !== "" && index <= column);
  return headings.map((heading, column) => {
    const cell = cellAbove(column);
    const group = above[cell] ?? "";
    // "Wages 2025/26" and "Wages 2026/27": only the user knows which of them is paid.
    const isRepeated =
      isPayHeading(withoutCopyNumber(heading)) &&
      headings.some(
        (other, index) =>
          withoutCopyNumber(other) === withoutCopyNumber(heading) &&
          above[cellAbove(index)] !== group,
      );
    // In the first column it is the title of the whole list.
    const isPayToDate = isToDate(group) && isPayHeading(heading);
    const isOfOthers = heading !== "" && isOfSomebodyElse(group) && !isOfSomebodyElse(heading);
    // Somewhere to the right of "Year to date", a salary is what is paid from now on.
    const isNext = !isPayToDate || !SALARY.test(_norm(heading));
    return cell > 0 &&
      (isPayToDate || isOfOthers || isRepeated) &&
      (cell === column || (isCovered(cell, column) ?? isNext))
      ? `${bareHeading(isRepeated ? withoutCopyNumber(heading) : heading)} (${group})`
      : heading;
  });
}
