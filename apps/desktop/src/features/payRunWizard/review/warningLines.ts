import type { Advised } from "../parts/AdviceButtons.tsx";
import { byImportance, type FoundWarning, isAboutStarter } from "../warnings/warnings.ts";
import type { ReviewedRow } from "./reviewRun.ts";

interface Warned {
  id: string;
  name: string;
  warning: FoundWarning;
}

/** A warning, or an advice, with the people whom it concerns. */
export interface WarningLine {
  text: string;
  names: string[];
  /** True if the whole run has it, so that no name tells anything. */
  isEverybody: boolean;
  /** What differs from person to person. */
  details: { id: string; name: string; detail: string }[];
  /** The first person named. */
  firstId: string | undefined;
  isAboutStarter: boolean;
  /** Whose payments its buttons change. */
  advised: readonly Advised[];
}

function lineOf(people: readonly Warned[], all: number): WarningLine {
  const names = people.map(({ name }) => name);
  const isEverybody = all > 1 && people.length === all;
  const [first] = people;
  const { text = "", parts } = first?.warning ?? {};
  const shared = {
    names,
    isEverybody,
    firstId: first?.id,
    isAboutStarter: first !== undefined && isAboutStarter(first.warning),
    advised: people.flatMap(({ id, warning: { advice } }) => (advice ? { id, advice } : [])),
  };
  if (!parts || people.length === 1) return { ...shared, text, details: [] };
  const isLeftOut = parts.isBrief && people.length * 2 > all;
  const details = people.map(({ id, name, warning }) => ({
    id,
    name,
    detail: warning.parts?.detail ?? "",
  }));
  return { ...shared, text: parts.advice, details: isLeftOut ? [] : details };
}

/**
 * Everything to check in a run, the most important first. A whole group of employees often has the same warning, so each is said
 * once. Those with a line a person come last, because they would hide the others.
 */
export function warningLines(rows: readonly ReviewedRow[]): WarningLine[] {
  const people = new Map<string, Warned[]>();
  for (const { id, name, warnings = [] } of rows)
    for (const warning of warnings) {
      // One button does the same for all of them.
      const shared = `${warning.parts?.advice ?? warning.text} ${warning.advice?.changes.length}`;
      people.set(shared, [...(people.get(shared) ?? []), { id, name, warning }]);
    }
  const byWarning = ([a]: readonly Warned[], [b]: readonly Warned[]) =>
    a && b ? byImportance(a.warning, b.warning) : 0;
  return [...people.values()]
    .toSorted(byWarning)
    .map((some) => lineOf(some, rows.length))
    .toSorted((a, b) => Number(a.details.length > 0) - Number(b.details.length > 0));
}
