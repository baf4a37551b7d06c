import { fullName, type Named } from "../../../shared/formats/names.ts";

interface Person extends Named {
  payrollId?: string | null;
  /** Set by `withShownNames` for somebody whose name isn't enough. */
  shownName?: string;
}

export function shownNameOf(person: Person): string {
  return person.shownName ?? fullName(person);
}

/** Adds the payroll ID to names that several people have. In a large company there are some. */
export function withShownNames<Listed extends Person>(people: readonly Listed[]): Listed[] {
  const counts = new Map<string, number>();
  for (const one of people) counts.set(fullName(one), (counts.get(fullName(one)) ?? 0) + 1);
  return people.map((one) => {
    const name = fullName(one);
    const isShared = (counts.get(name) ?? 0) > 1;
    return isShared && one.payrollId ? { ...one, shownName: `${name} (${one.payrollId})` } : one;
  });
}
