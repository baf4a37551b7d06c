import type { T } from "../texts.ts";

const MOST_NAMES = 10;

/** A note that concerns a whole company names only some of its people, and says how many others there are. */
export function firstNames(names: readonly string[], t: T): string {
  const more = names.length - MOST_NAMES;
  const first = names.slice(0, MOST_NAMES).join(", ");
  return more > 0 ? `${first} ${t("warnings.others", { count: more })}` : first;
}
