/** Keeps the zeros in a spreadsheet: `="0012"`, `=0012` and `'0012`. */
const KEPT_AS_TEXT = /^(?:=\s*"?([^"()]*)"?|'(?=[\d=+\-@])(.*))$/su;

/** The text that somebody meant to keep as it is. */
export function withoutTextMark(cell: string): string {
  const [, formula, marked] = KEPT_AS_TEXT.exec(cell.trim()) ?? [];
  return formula ?? marked ?? cell;
}
