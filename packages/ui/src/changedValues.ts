/**
 * The values that differ from those that a form opened with. A save sends only these, so that it leaves
 * alone what a colleague has changed meanwhile. `wholes` are fields that make one statement, such as an
 * amount and its period: if one of them differs, all are sent, so that nobody's half is mixed with another's.
 */
export function changedValues<Values extends object>(
  values: Values,
  opening: Partial<Values>,
  wholes: readonly (readonly (keyof Values)[])[] = [],
): Partial<Values> {
  const differs = (name: keyof Values) =>
    JSON.stringify(values[name]) !== JSON.stringify(opening[name]);
  const names = Object.keys(values) as (keyof Values)[];
  const changed = names.filter(
    (name) => differs(name) || wholes.some((whole) => whole.includes(name) && whole.some(differs)),
  );
  return Object.fromEntries(changed.map((name) => [name, values[name]])) as Partial<Values>;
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
