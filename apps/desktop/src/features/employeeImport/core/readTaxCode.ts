/** "1257L W1/M1": the code, and the basis that the payroll software prints after it. */
import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import type { CellValue } from "./coerce.ts";
import { _norm } from "./headers.ts";
import { wordsOf } from "./words.ts";

/** "M1" and "cumulative", but no "Y" or "1": in "1257LY" that would be a typing error. */
const MARKS = wordsOf("taxBasis").filter(([word]) => word.length > 1);

/** "OT" and "DO", typed with the letter O. */
const LETTER_FOR_ZERO = /(?<=^[SC]?)O(?=T\b)|(?<=^[SC]?D)O\b/iu;

type Row = Partial<Record<"taxCode" | "basisNonCumulative", CellValue>>;

/** A mark of week 1 counts also beside a column that says otherwise, as it does on a typed code. */
export function withTaxBasis<Values extends Row>(row: Values): Values {
  const text = String(row.taxCode ?? "").replace(LETTER_FOR_ZERO, "0");
  if (!text) return row;
  if (normaliseTaxCode(text).ok) return { ...row, taxCode: text };
  const norm = _norm(text);
  for (const [word, isWeek1] of MARKS) {
    const code = norm.endsWith(word) && normaliseTaxCode(norm.slice(0, -word.length));
    if (!code || !code.ok) continue;
    const basisNonCumulative = isWeek1 || (row.basisNonCumulative ?? false);
    return { ...row, taxCode: code.code, basisNonCumulative };
  }
  return row;
}
