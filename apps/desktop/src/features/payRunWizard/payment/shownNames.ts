import { listedNames } from "@quorvex/rules/text/listedNames";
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
  const names = listedNames(
    people.map((one, index) => {
      return { id: String(index), name: fullName(one), payrollId: one.payrollId };
    }),
  );
  return people.map((one, index) => {
    const shownName = names[index];
    return shownName === fullName(one) ? one : { ...one, shownName };
  });
}
