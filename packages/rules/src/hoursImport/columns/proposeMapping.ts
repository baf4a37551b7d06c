/** What a file's columns and pay codes mean, as far as the file itself says it. Nothing else proposes a mapping. */
import type { ColumnMapping, ImportCells, PayCodeFound } from "@quorvex/contracts/hoursImport";
import { withIdColumn, withNameColumn, withoutOtherNumbers } from "./idColumn.ts";
import { withNamedCodes } from "./namedCodes.ts";
import { withoutRefuted } from "./refutedGuesses.ts";
import { withNamedColumns, withSaidRates, withWholeRates } from "./suggestedColumns.ts";
import { suggest, type SuggestedMapping } from "./suggestMapping.ts";
import { purposeOfAmounts, withCommissions, withOpenAmount } from "./textsOutside.ts";

export interface FileTop {
  headers: readonly string[];
  headerRow: number;
  /** Some of those below the headings. */
  rows: readonly ImportCells[];
  /** Titles, and the names of the file and its sheet. */
  outside: readonly string[];
  companyName: string | undefined;
}

/** The columns that say whose hours they are, when they were worked, and by which pay codes. */
export function proposeMapping(
  { headers, headerRow, rows, outside, companyName }: FileTop,
  employees: Parameters<typeof withIdColumn>[3],
  asksPeople: boolean,
): SuggestedMapping {
  const proposed = suggest(headers, headerRow);
  if (proposed.template !== null) return proposed;
  const mapping = withoutRefuted(proposed.mapping, headers, rows);
  const withIds = withIdColumn(mapping, headers, rows, employees);
  const named = withNameColumn(withIds, headers, rows, employees);
  const decided = asksPeople ? withoutOtherNumbers(named, headers, rows, employees) : named;
  const known = { headers, companyName };
  const open = withOpenAmount(decided, outside, known, rows);
  const purpose = purposeOfAmounts(outside, { ...known, columns: open.columns });
  return { ...proposed, mapping: withCommissions(open, purpose) };
}

/** Then what is paid, with the pay codes that the whole file has. `days` is the length of the work period. */
export function withPaidColumns(
  mapping: ColumnMapping,
  { headers, rows }: Pick<FileTop, "headers" | "rows">,
  found: { codes: readonly PayCodeFound[]; remarks: readonly string[]; days: number },
): ColumnMapping {
  const coded = withNamedCodes(mapping, found.codes);
  const named = withNamedColumns(coded, headers, { rows, days: found.days });
  return withWholeRates(withSaidRates(named, found.remarks), { headers, rows });
}
