/**
 * The values that differ from those that a form opened with. A save sends only these, so that it leaves
 * alone what a colleague has changed meanwhile.
 */
export function changedValues<Values extends object>(
  values: Values,
  opening: Partial<Values>,
): Partial<Values> {
  const before = new Map<string, unknown>(Object.entries(opening));
  const changed = Object.entries(values).filter(
    ([name, value]) => JSON.stringify(value) !== JSON.stringify(before.get(name)),
  );
  return Object.fromEntries(changed) as Partial<Values>;
}

export function hasChanges<Values extends object>(
  values: Values,
  opening: Partial<Values>,
): boolean {
  return Object.keys(changedValues(values, opening)).length > 0;
}

/**
 * The opening values that the record really holds. What the form filled in or translated itself is left out,
 * and so counts as changed: it is saved as it was shown.
 */
export function valuesHeldBy<Values extends object>(
  record: object,
  opening: Values,
): Partial<Values> {
  type Entry = [name: string, value: string | number | boolean | null | undefined];
  const held = new Map(Object.entries(record) as Entry[]);
  // A record can hold a time stamp where the form shows a day.
  const isHeld = ([name, shown]: Entry) =>
    String(held.get(name) ?? "").startsWith(String(shown ?? ""));
  const entries = Object.entries(opening) as Entry[];
  return Object.fromEntries(entries.filter(isHeld)) as Partial<Values>;
}
