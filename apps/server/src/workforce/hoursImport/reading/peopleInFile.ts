/** The names of a file without payroll IDs, for the clerk to say whose hours they are. */
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { personKey, suggestPeople } from "@quorvex/rules/hoursImport/people/namedPeople";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/people/checkedHours";

export interface NameInFile {
  name: string;
  /** Without figures in its row, it may be a remark. */
  hasFigures: boolean;
}

/** Undefined for a file that has payroll IDs, or no names either. */
export function peopleInFile(
  names: readonly NameInFile[],
  { people = [] }: Pick<ColumnMapping, "people">,
  employees: readonly ImportEmployee[],
): PeopleInFile | undefined {
  const known = new Map(people.map((person) => [personKey(person.name), person.employeeId]));
  const proposed = suggestPeople(
    names.map(({ name }) => name),
    employees,
  );
  const answered = new Set(names.map(({ name }) => known.get(personKey(name))));
  const found = proposed.flatMap(({ name, employeeId: only }, index) => {
    const answer = known.get(personKey(name));
    // Another name of the file has this employee already.
    const employeeId = only !== null && answered.has(only) ? null : only;
    const isPerson = answer !== undefined || employeeId !== null || names[index]?.hasFigures;
    const person = { name, employeeId: answer === undefined ? employeeId : answer };
    return isPerson ? { person, isKnown: answer !== undefined } : [];
  });
  if (found.length === 0) return undefined;
  // What the clerk has to look at comes first: names without anybody, and then new ones.
  const placeOf = ({ person, isKnown }: (typeof found)[number]) =>
    person.employeeId === null ? 0 : isKnown ? 2 : 1;
  return {
    names: found.toSorted((a, b) => placeOf(a) - placeOf(b)).map(({ person }) => person),
    employees: employees
      .map(({ _id, firstName, lastName, payrollId, status }) => ({
        employeeId: idText(_id),
        name: `${firstName} ${lastName}`,
        payrollId: payrollId ?? "",
        ...(status === "inactive" && { hasLeft: true as const }),
      }))
      .toSorted((a, b) => a.name.localeCompare(b.name)),
  };
}
