export interface ListedPerson {
  /** One person can have several rows, such as payslips. */
  id: string;
  name: string;
  payrollId?: string | null;
}

/** Files write the same name in capitals, or with more spaces. */
function keyOf(name: string): string {
  return name.trim().replaceAll(/\s+/gu, " ").toLowerCase();
}

/** The names as a list shows them: if several of its people have the same name, each has the payroll ID after it. */
export function listedNames(people: readonly ListedPerson[]): string[] {
  const holders = new Map<string, Set<string>>();
  for (const { id, name } of people) {
    const key = keyOf(name);
    holders.set(key, (holders.get(key) ?? new Set()).add(id));
  }
  return people.map(({ name, payrollId }) => {
    const isShared = name !== "" && (holders.get(keyOf(name))?.size ?? 0) > 1;
    return isShared && payrollId ? `${name} (${payrollId})` : name;
  });
}
