/** How one person's records are found at several companies. */
import type { Employee } from "@quorvex/contracts/employee";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";

export type Person = Pick<Employee, "nicNumber" | "pensionPayee"> & { _id: Types.ObjectId };

/**
 * The NI number without its last letter, which no two people differ by and some records lack. Null for who takes no
 * part: a pension is no earnings, and what is no NI number names nobody.
 */
export function personKey({ nicNumber, pensionPayee }: Omit<Person, "_id">): string | null {
  const nino = normaliseNino(nicNumber);
  return pensionPayee !== true && isValidNino(nino) ? nino.slice(0, 8) : null;
}

/** The people who take part, with their keys. */
export function keyedPeople<T extends Omit<Person, "_id">>(people: readonly T[]): [string, T][] {
  return people.flatMap((person) => {
    const key = personKey(person);
    return key === null ? [] : [[key, person]];
  });
}
