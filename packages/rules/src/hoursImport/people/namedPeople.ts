/**
 * Whose hours they are in a file that has names, but no payroll IDs. A name identifies nobody, so the clerk says it. What is
 * here only proposes an answer, and remembers it for the next file.
 */
import type { MappedPerson } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "../../calendar/leavingDay.ts";
import { idText } from "../../rti/fieldText.ts";
import type { ImportEmployee } from "./checkedHours.ts";
import { listBy, nameKey } from "./matchEmployees.ts";

type Person = Pick<ImportEmployee, "_id" | "firstName" | "lastName"> &
  Partial<Pick<ImportEmployee, "status">> & { createdAt?: Date };

export const MOST_PEOPLE = 2_000;
/** Longer texts among the names are remarks. */
export const LONGEST_NAME = 100;

/** Names that differ in their letter case or spaces only are one name. */
export function personKey(name: string): string {
  return name.trim().replaceAll(/\s+/gu, " ").toLowerCase();
}

const isStaff = ({ status }: Person) => status !== "inactive";
const firstOf = (name: string) => name.trim().split(/\s+/u)[0] ?? "";

const wholeName = ({ firstName, lastName }: Person) => `${firstName} ${lastName}`;

/** "Ann Lowe" is Ann Marie Lowe, too. */
function fullNames(person: Person): string[] {
  return [wholeName(person), `${firstOf(person.firstName)} ${person.lastName}`];
}

function shortNames({ firstName, lastName }: Person): string[] {
  const first = firstOf(firstName);
  const initial = first.charAt(0);
  return [
    `${initial} ${lastName}`,
    `${first} ${lastName.trim().charAt(0)}`,
    first,
    `Mr ${lastName}`,
  ];
}

export function listByName<One extends Person>(
  employees: readonly One[],
  namesOf: (one: One) => string[],
): Map<string, Set<One>> {
  return listBy(employees, (one) => namesOf(one).map(nameKey));
}

/**
 * Proposes the only current employee with each name. "A Lowe" and "Ann" are proposed only if nobody else can be meant: neither a
 * leaver, nor another name of the file. Beside "Ann Marie Lowe", "Ann Lowe" is somebody else, too.
 */
export function suggestPeople(
  names: readonly string[],
  employees: readonly Person[],
): MappedPerson[] {
  return peopleFinder(employees)(names);
}

/** `suggestPeople` for several lists of names: a company can have thousands of employees. */
export function peopleFinder(
  employees: readonly Person[],
): (names: readonly string[]) => MappedPerson[] {
  const byFullName = listByName(employees.filter(isStaff), fullNames);
  const byShortName = listByName(employees, shortNames);
  return (names) => {
    const found = names.map((name) => {
      const key = nameKey(name);
      const [one, ...others] = byFullName.get(key) ?? byShortName.get(key) ?? [];
      const employee = one && others.length === 0 && isStaff(one) ? one : undefined;
      return { name, employee, isWhole: employee && nameKey(wholeName(employee)) === key };
    });
    const timesFound = new Map<Person | undefined, number>();
    for (const { employee } of found) timesFound.set(employee, (timesFound.get(employee) ?? 0) + 1);
    return found.map(({ name, employee, isWhole }) => {
      const isProposed = employee && (isWhole || timesFound.get(employee) === 1);
      return { name, employeeId: isProposed ? idText(employee._id) : null };
    });
  };
}

/**
 * Those answers of a saved mapping that still hold. The clerk is asked again about somebody who has left, who has a namesake by now,
 * or who wasn't in the company at that time and is now. "Sue" can also be another Sue who has joined since.
 */
export function stillKnown(
  people: readonly MappedPerson[],
  employees: readonly Person[],
  answeredAt: Date,
): MappedPerson[] {
  const isNew = ({ createdAt }: Person) => createdAt !== undefined && createdAt > answeredAt;
  const staff = employees.filter(isStaff);
  const ids = new Set(staff.map(({ _id }) => idText(_id)));
  const newIds = new Set(staff.filter(isNew).map(({ _id }) => idText(_id)));
  const byName = listByName(staff, (one) => [
    ...fullNames(one),
    ...(isNew(one) ? shortNames(one) : []),
  ]);
  const proposed = suggestPeople(
    people.map(({ name }) => name),
    employees,
  );
  return people.filter(({ name, employeeId }, index) => {
    if (employeeId === null) return !newIds.has(proposed[index]?.employeeId ?? "");
    const namesakes = Array.from(byName.get(nameKey(name)) ?? [], ({ _id }) => idText(_id));
    return ids.has(employeeId) && namesakes.every((id) => id === employeeId);
  });
}

/** Every name by which somebody can stand in a file, as `nameKey` gives it. */
export function possibleNames(employees: readonly Person[]): ReadonlySet<string> {
  const namesOf = (one: Person) => [...fullNames(one), ...shortNames(one)];
  const names = new Set(listByName(employees, namesOf).keys());
  names.delete("");
  return names;
}

/** Who has exactly this name and worked on `start` or later, by `nameKey`: the file can't tell them apart. */
export function namesakesSince<One extends Person & Parameters<typeof leavingDayOf>[0]>(
  employees: readonly One[],
  start: Day,
): ReadonlyMap<string, ReadonlySet<One>> {
  const working = employees.filter((one) => (leavingDayOf(one) ?? start) >= start);
  return listByName(working, (one) => [wholeName(one)]);
}

/** The employees that the clerk has chosen, by the `personKey` of their names. */
export function chosenPeople<One extends Pick<Person, "_id">>(
  people: readonly MappedPerson[],
  employees: readonly One[],
): ReadonlyMap<string, One> {
  const byId = new Map(employees.map((employee) => [idText(employee._id), employee]));
  return new Map(
    people.flatMap(({ name, employeeId }) => {
      const employee = employeeId === null ? undefined : byId.get(employeeId);
      return employee ? [[personKey(name), employee] as const] : [];
    }),
  );
}
