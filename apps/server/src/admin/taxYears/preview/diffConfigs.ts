/** What publishing a document would change, value by value. */
import {
  type ComparedValue,
  type ConfigChange,
  RATE_BLOCKS,
} from "@quorvex/contracts/api/admin/taxYears";
import { isObject, type LooseConfig } from "./looseValues.ts";

const DIFF_META = [
  "effectiveFrom",
  "effectiveTo",
  "rtiNamespaceVersion",
  "fpsSchemaVersion",
] as const;

type Compared = LooseConfig & Partial<Record<(typeof DIFF_META)[number], unknown>>;
type Leaf = [path: string, value: ComparedValue];

/** A list is compared whole. An empty object is a value, so that emptying a block shows. */
function flatten(value: unknown, path: string): Leaf[] {
  // Tested before isObject, because a Date is an object without entries: it would flatten to "{}",
  // and two different dates would look equal.
  if (value instanceof Date) return [[path, value.toISOString()]];
  // As text, two lists with the same content pass the strict comparison in diffConfigs.
  if (Array.isArray(value)) return [[path, JSON.stringify(value)]];
  if (!isObject(value)) return [[path, (value ?? null) as ComparedValue]];
  const members = Object.entries(value);
  if (members.length === 0) return [[path, "{}"]];
  // Each level adds its key to the path, so a basic rate for England ends up under
  // "taxBands.england.rates.basic".
  return members.flatMap(([key, member]) => flatten(member, `${path}.${key}`));
}

function valuesOf(config: Compared | null): Map<string, ComparedValue> {
  // A missing block is read as an empty one and gives the leaf "{}", whereas a missing date or
  // version gives null. Those four paths therefore exist on both sides and can only be "changed".
  return new Map([
    ...RATE_BLOCKS.flatMap((name) => flatten(config?.[name] ?? {}, name)),
    ...DIFF_META.flatMap((name) => flatten(config?.[name], name)),
  ]);
}

export function diffConfigs(baseline: Compared | null, config: Compared): ConfigChange[] {
  const [before, after] = [valuesOf(baseline), valuesOf(config)];
  // Only called for paths that differ. A null that disappears counts as different, because a
  // missing path reads as undefined: it is listed as "removed" with null on both sides.
  const kindOf = (path: string): ConfigChange["kind"] => {
    if (!before.has(path)) return "added";
    return after.has(path) ? "changed" : "removed";
  };
  return [...new Set([...before.keys(), ...after.keys()])]
    .toSorted()
    .filter((path) => before.get(path) !== after.get(path))
    .map((path) => ({
      path,
      from: before.get(path) ?? null,
      to: after.get(path) ?? null,
      kind: kindOf(path),
    }));
}
