/** How one person's records are found at several companies. */
import type { Employee } from "@quorvex/contracts/employee";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";

export type Person = Pick<Employee, "nicNumber" | "pensionPayee"> & { _id: Types.ObjectId };

/**
 * The NI number without its suffix, which never distinguishes two people and which some records lack. Null
 * for pension payees (a pension isn't earnings) and for an invalid NI number.
 */
export function personKey({ nicNumber, pensionPayee }: Omit<Person, "_id">): string | null {
  const nino = normaliseNino(nicNumber);
  return pensionPayee !== true && isValidNino(nino) ? nino.slice(0, 8) : null;
}

/** The people who have a `personKey`, paired with it. */
export function keyedPeople<T extends Omit<Person, "_id">>(people: readonly T[]): [string, T][] {
  return people.flatMap((person) => {
    const key = personKey(person);
    return key === null ? [] : [[key, person]];
  });
}
