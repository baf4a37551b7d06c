import { getItem, setItem } from "../storage.ts";

const MOST_REMEMBERED = 500;

/** Returns the items that this device hasn't seen under `key`, and remembers them across restarts. */
export function takeUnseen<Item>(
  key: string,
  items: readonly Item[],
  idOf: (item: Item) => string,
): Item[] {
  const stored = getItem(key);
  const seen = new Set<unknown>(Array.isArray(stored) ? stored : []);
  const unseen = items.filter((item) => !seen.has(idOf(item)));
  if (unseen.length > 0) setItem(key, [...seen, ...unseen.map(idOf)].slice(-MOST_REMEMBERED));
  return unseen;
}
