/** Answers as forms, import files and older records hold them. */

export type Answers = Readonly<Record<string, unknown>>;

/** The answers in a block of a request; none when it is no block. */
export function answersIn(block: unknown): Answers {
  return typeof block === "object" && block !== null ? (block as Answers) : {};
}

export function isYes(answer: unknown): boolean {
  return answer === true || answer === "true";
}
