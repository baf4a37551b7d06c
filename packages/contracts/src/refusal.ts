/** Why something is refused: a code that clients decide by, and the text in both languages. */
export interface Refusal {
  /** Upper snake case. */
  code: string;
  tr: string;
  en: string;
  /** The one input field at fault. */
  field?: string;
}
