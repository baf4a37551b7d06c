/** The answers to "Whose hours are these?", for a file that has names, but no payroll IDs. They belong to the mapping. */
import type { PeopleInFile } from "@quorvex/contracts/api/timesheetImports";
import type { ColumnMapping, MappedPerson } from "@quorvex/contracts/hoursImport";
import { hasIdColumn, hasNameColumn } from "@quorvex/rules/hoursImport/columns/idColumn";
import { nameKey } from "@quorvex/rules/hoursImport/people/matchEmployees";
import { MOST_PEOPLE, personKey } from "@quorvex/rules/hoursImport/people/namedPeople";

/** True if the columns leave it to the clerk whose hours they are. */
export function asksPeople(mapping: Pick<ColumnMapping, "columns">): boolean {
  return hasNameColumn(mapping) && !hasIdColumn(mapping);
}

/** The names, each with the employee whom the mapping has for it. */
export function answersTo(
  names: readonly MappedPerson[],
  { people = [] }: ColumnMapping,
): MappedPerson[] {
  const known = new Map(people.map(({ name, employeeId }) => [personKey(name), employeeId]));
  return names.map(({ name }) => ({ name, employeeId: known.get(personKey(name)) ?? null }));
}

export interface NamesInFile extends PeopleInFile {
  /** What the mapping had before the file was read. Not after the preview: whoever comes back from there can correct it. */
  answered?: readonly MappedPerson[] | undefined;
}

/**
 * True unless each name is the whole one of a single employee, who is chosen for it, or was answered for an earlier file: then
 * there is nothing to check. "Nobody" is also what stands beside a name until somebody is chosen, so it is asked again if an
 * employee has a name in common with it.
 */
export function hasOpenNames(
  mapping: ColumnMapping,
  { names, employees, answered = [] }: NamesInFile = { names: [], employees: [] },
): boolean {
  const ids = new Map<string, string | undefined>();
  const words = new Set<string>();
  for (const { name, employeeId } of employees) {
    const key = nameKey(name);
    ids.set(key, ids.has(key) ? undefined : employeeId);
    for (const word of key.split(" ")) words.add(word);
  }
  const before = new Map(answered.map(({ name, employeeId }) => [personKey(name), employeeId]));
  return answersTo(names, mapping).some(({ name, employeeId }) => {
    const key = nameKey(name);
    if (employeeId !== null && ids.get(key) === employeeId) return false;
    const isAnswered = before.get(personKey(name)) === employeeId;
    return !isAnswered || (employeeId === null && key.split(" ").some((word) => words.has(word)));
  });
}

/** The names of the file that nobody has been asked about. */
export function newNames(
  mapping: Pick<ColumnMapping, "people">,
  inFile: PeopleInFile | undefined,
): MappedPerson[] {
  const known = new Set(mapping.people?.map(({ name }) => personKey(name)));
  return inFile?.names.filter(({ name }) => !known.has(personKey(name))) ?? [];
}

/**
 * Adds them, each with the proposed employee. Who isn't in this file stays known for the next one, unless they are too many or
 * the employee has been removed: the server would refuse them, and the table doesn't show them.
 */
export function withPeople(
  mapping: ColumnMapping,
  inFile: PeopleInFile | undefined,
): ColumnMapping {
  if (!inFile) return mapping;
  const { people: before = [] } = mapping;
  const ids = new Set(inFile.employees.map(({ employeeId }) => employeeId));
  const known = before.filter(({ employeeId }) => employeeId === null || ids.has(employeeId));
  const added = newNames({ people: known }, inFile);
  if (added.length === 0 && known.length === before.length) return mapping;
  const people = [...known, ...added];
  const names = new Set(inFile.names.map(({ name }) => personKey(name)));
  const isKept = ({ name }: MappedPerson) =>
    people.length <= MOST_PEOPLE || names.has(personKey(name));
  return { ...mapping, people: people.filter(isKept) };
}

export function withPerson(mapping: ColumnMapping, person: MappedPerson): ColumnMapping {
  const others = mapping.people?.filter(({ name }) => personKey(name) !== personKey(person.name));
  return { ...mapping, people: [...(others ?? []), person] };
}

/** As it is sent. Without the field, a file without payroll IDs is refused. */
export function withPeopleToSend({ people, ...mapping }: ColumnMapping): ColumnMapping {
  return asksPeople(mapping) ? { ...mapping, people: people ?? [] } : mapping;
}
