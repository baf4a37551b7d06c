/** E-mail addresses in the form that HMRC accepts. */
import { textOf } from "./fieldText.ts";

export type EmailProblem = "noAt" | "manyAt" | "badChar" | "length";

const MIN_LENGTH = 3;
const MAX_LENGTH = 254;

/** What is wrong with an e-mail address; null for a good or empty one. */
export function emailProblem(value: unknown): EmailProblem | null {
  const email = textOf(value).trim();
  if (email === "") return null;
  const [before, after, ...more] = email.split("@");
  if (after === undefined) return "noAt";
  if (more.length > 0) return "manyAt";
  // XML can't contain control characters or lone surrogates.
  if (/['"<>\p{Cc}\p{Cs}]/u.test(email)) return "badChar";
  if (email.length < MIN_LENGTH || email.length > MAX_LENGTH) return "length";
  return before === "" || after === "" ? "noAt" : null;
}

export function isXsdEmail(value: unknown): boolean {
  return textOf(value).trim() !== "" && emailProblem(value) === null;
}
