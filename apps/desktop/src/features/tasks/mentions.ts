/** Choosing people by typing "@". */
import type { AssignablePerson } from "@quorvex/contracts/task";
import { foldText } from "@quorvex/rules/text/search";

/** The "@query" that is being typed: `start` is the position of the "@". */
export interface OpenMention {
  start: number;
  end: number;
  query: string;
}

export function peopleMatching(
  people: readonly AssignablePerson[],
  query: string,
): AssignablePerson[] {
  return people.filter(({ userName }) => foldText(userName).includes(foldText(query)));
}

/** In the assignee field: the last "@", as long as no space follows it. */
export function assigneeMention(text: string): OpenMention | null {
  const start = text.lastIndexOf("@");
  if (start < 0 || start < text.lastIndexOf(" ")) return null;
  return { start, end: text.length, query: text.slice(start + 1) };
}

/** In a comment: an "@" that starts a word before the caret, while what follows can still become a name. */
export function commentMention(
  text: string,
  caret: number,
  people: readonly AssignablePerson[],
): OpenMention | null {
  const start = text.slice(0, caret).lastIndexOf("@");
  if (start < 0 || /\S/u.test(text.charAt(start - 1))) return null;
  const query = text.slice(start + 1, caret);
  const mention = { start, end: caret, query };
  if (!/\s/u.test(query)) return mention;
  const isFinished =
    /\s$/u.test(query) &&
    people.some(({ userName }) => foldText(userName) === foldText(query.trim()));
  return !isFinished && peopleMatching(people, query).length > 0 ? mention : null;
}

export function insertTag(text: string, { start, end }: OpenMention, name: string): string {
  return `${text.slice(0, start)}@${name} ${text.slice(end)}`;
}

/** True if the text tags exactly this name: neither "@Anna" nor, if she is a colleague, "@Ann Lee" tags Ann. */
export function hasTag(text: string, name: string, people: readonly AssignablePerson[]): boolean {
  const startsWithName = (rest: string, one: string): boolean =>
    rest.startsWith(one) && !/[\p{L}\p{N}]/u.test(rest.charAt(one.length));
  const longerNames = people
    .map(({ userName }) => userName)
    .filter((one) => one.length > name.length);
  return [...text.matchAll(/@/gu)]
    .map(({ index }) => text.slice(index + 1))
    .some(
      (rest) => startsWithName(rest, name) && !longerNames.some((one) => startsWithName(rest, one)),
    );
}
