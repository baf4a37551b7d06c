/** Reads single fields of an untrusted mail request. A value of the wrong type counts as absent. */

export function transportOverrideOf(value: unknown): "system" | undefined {
  return value === "system" ? value : undefined;
}
