/** Helpers for unvalidated input from forms, import files and older records. */

export type Answers = Readonly<Record<string, unknown>>;

/** Returns `block` if it is an object, otherwise an empty object. */
export function answersIn(block: unknown): Answers {
  return typeof block === "object" && block !== null ? (block as Answers) : {};
}

export function isYes(answer: unknown): boolean {
  return answer === true || answer === "true";
}
