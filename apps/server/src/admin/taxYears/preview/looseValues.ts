/** Reads a document that may be half filled: any value may be missing or of the wrong type. */
import type { RateBlockName } from "@quorvex/contracts/api/admin/taxYears";

export type LooseConfig = Partial<Record<RateBlockName, unknown>>;

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The value at a dotted path, or undefined. */
export function at(value: unknown, path: string): unknown {
  return path.split(".").reduce((inner, key) => (isObject(inner) ? inner[key] : undefined), value);
}

/** The finite number at a path. A number written as text is not one. */
export function num(value: unknown, path: string): number | null {
  const found = at(value, path);
  return typeof found === "number" && Number.isFinite(found) ? found : null;
}
