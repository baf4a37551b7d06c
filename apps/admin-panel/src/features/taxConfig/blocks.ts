/** Reading and changing a rate block, whose shape the editor doesn't know. */
import type { RateBlock } from "@quorvex/contracts/api/admin/taxYears";

export type Path = readonly string[];

export const isGroup = (value: unknown): value is RateBlock =>
  typeof value === "object" && value !== null;

export const holdsGroups = (group: RateBlock): boolean => Object.values(group).some(isGroup);

/** "basicBandLimit" gives "Basic Band Limit", and "belowPT" gives "Below PT". */
export function humanize(key: string): string {
  const words = key.replaceAll(/[-_]/gu, " ").replaceAll(/([a-z\d])([A-Z])/gu, "$1 $2");
  return (words.charAt(0).toUpperCase() + words.slice(1)).trim();
}

/** A copy of `group` with the leaf at `path` replaced. Keys keep their order, and lists stay lists. */
export function withLeaf(group: RateBlock, [key = "", ...rest]: Path, value: unknown): RateBlock {
  const inner = group[key];
  const replaced = rest.length > 0 && isGroup(inner) ? withLeaf(inner, rest, value) : value;
  return Object.assign(Array.isArray(group) ? [] : {}, group, { [key]: replaced });
}

/** What is stored now, with the leaves that an operator has edited since `loaded`. */
export function withEditedLeaves(stored: unknown, loaded: unknown, edited: unknown): unknown {
  if (JSON.stringify(edited) === JSON.stringify(loaded)) return stored;
  if (!isGroup(stored) || !isGroup(loaded) || !isGroup(edited)) return edited;
  return Object.keys(edited).reduce(
    (group, key) => withLeaf(group, [key], withEditedLeaves(stored[key], loaded[key], edited[key])),
    stored,
  );
}

/** The paths of the leaves that were numbers when loaded and are empty now. */
export function emptiedNumbers(loaded: unknown, current: unknown): Path[] {
  if (!isGroup(loaded) || !isGroup(current)) {
    return typeof loaded === "number" && current === "" ? [[]] : [];
  }
  return Object.keys(loaded).flatMap((key) =>
    emptiedNumbers(loaded[key], current[key]).map((path) => [key, ...path]),
  );
}
