/** Keeps the zeros in a spreadsheet: `="0012"`, `=0012` and `'0012`. `=1+1` is a formula, and no text. */
const KEPT_AS_TEXT = /^(?:=\s*"([^"]*)"|=\s*([\p{L}\d]+)|'(?=[\d=+\-@])(.*))$/su;

/** The text that somebody meant to keep as it is. */
export function withoutTextMark(cell: string): string {
  const [, quoted, plain, marked] = KEPT_AS_TEXT.exec(cell.trim()) ?? [];
  return quoted ?? plain ?? marked ?? cell;
}
