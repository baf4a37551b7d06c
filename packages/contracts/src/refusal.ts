/** Why something is refused: a code that clients decide by, and the text in both languages. */
export interface Refusal {
  /** Upper snake case. */
  code: string;
  tr: string;
  en: string;
  /** The one input field at fault. */
  field?: string;
}

/** A refusal of a family whose codes each have their own HTTP status. */
export interface StatusRefusal extends Refusal {
  status: 400 | 409;
  /** Names what the refusal is about, such as the record fields that stand in the way. */
  detail?: string;
}
