/** Why something is refused: a code for clients to branch on, and the text in both languages. */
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
  /** Further detail, such as the names of the fields that caused the refusal. */
  detail?: string;
}
