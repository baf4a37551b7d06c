/** Sheets write their headings again above the next group, and printed reports on the next page. */
import type { ImportCells } from "@quorvex/contracts/hoursImport";
import { isBlank } from "../cells/cellValues.ts";
import { headerInFull, saysHours, withoutLetter } from "../cells/headers.ts";

/** True for "Café, Hours, Bonus" below "Shop, Hours, Bonus", but not for "Ann Lowe, Holiday" below "Name, Holiday". */
export function areHeadingsAgain(cells: ImportCells, headers: readonly string[]): boolean {
  // Most rows have a number.
  if (!cells.every((cell) => isBlank(cell) || /\p{L}/u.test(String(cell)))) return false;
  const filled = cells.flatMap((cell, column) =>
    isBlank(cell) ? [] : { text: String(cell), column },
  );
  const again = filled.filter(({ text, column }) => {
    const heading = headerInFull(text);
    // The reader may have added the line above: "Basic Hours".
    const own = headerInFull(withoutLetter(headers[column] ?? "", column));
    return heading !== "" && ` ${own}`.endsWith(` ${heading}`);
  });
  // The other cell has the name of the group.
  const areSame = filled.length - again.length <= 1;
  return areSame && (again.length > 1 || again.some(({ text }) => saysHours(text)));
}
