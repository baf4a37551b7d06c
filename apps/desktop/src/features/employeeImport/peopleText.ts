import type { T } from "./texts.ts";

export const MOST_LINES_SHOWN = 8;

/** "Ann Lowe", or "12 people (Ann Lowe, Tom Reid …)". */
export function peopleText(people: readonly { name: string }[], t: T): string {
  const names = people.slice(0, MOST_LINES_SHOWN).map(({ name }) => name);
  if (people.length === 1) return names.join("");
  const more = people.length > names.length ? " …" : "";
  return t("employeeImport.result.people", {
    count: people.length,
    names: `${names.join(", ")}${more}`,
  });
}
