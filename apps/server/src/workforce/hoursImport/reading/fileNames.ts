/** What stands around the table of a file. */
import type { ImportCells } from "@quorvex/contracts/hoursImport";
import { isBlank } from "@quorvex/rules/hoursImport/cells/cellValues";

/** The names of the sheet and the file, as somebody reads them. */
export function namesOf({ sheet, name }: { sheet?: string; name?: string } = {}): (
  | string
  | null
)[] {
  return [sheet ?? null, name?.replace(/\.[a-z]+$/iu, "").replaceAll("_", " ") ?? null];
}

/** What stands above the table, each line as one text, and the names of the sheet and the file. */
export function linesOutside(
  above: readonly ImportCells[],
  file: Parameters<typeof namesOf>[0],
): string[] {
  const names = namesOf(file).map((name) => [name]);
  return [...above, ...names].map((cells) => cells.filter((cell) => !isBlank(cell)).join(" "));
}
