/** Who may be one person, for records that have no NI number to compare. */
import { toYmd } from "../calendar/days.ts";
import { collapseSpaces, textOf } from "../rti/fieldText.ts";
import { foldText } from "../text/search.ts";

export interface NamedPerson {
  firstName?: unknown;
  lastName?: unknown;
  dateOfBirth?: unknown;
}

function folded(name: unknown): string {
  return foldText(collapseSpaces(textOf(name)));
}

/** Equal for one birthday and the same or a similar name: "Jon Şahin" and "John Sahin". Empty without a birthday. */
export function personKey({ firstName, lastName, dateOfBirth }: NamedPerson): string {
  const birthday = toYmd(dateOfBirth);
  return birthday ? [folded(firstName).charAt(0), folded(lastName), birthday].join("|") : "";
}

/** "Ann" and "Ann Marie" are one name: files differ in where they keep a middle name. */
export function hasSameName(one: NamedPerson, other: NamedPerson): boolean {
  const nameOf = ({ firstName, lastName }: NamedPerson) =>
    [folded(firstName).split(" ", 1), folded(lastName)].join("|");
  return nameOf(one) === nameOf(other);
}
