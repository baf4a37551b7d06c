/** Reads the texts of a body or a query, which can hold any value. */

/** "" for anything but text. */
export function textIn(value: unknown): string {
  return typeof value === "string" ? value : "";
}

/** Without the spaces around it; "" for anything but text. */
export function trimmedIn(value: unknown): string {
  return textIn(value).trim();
}

/** The same, but anything but text counts as absent. */
export function trimmed(value: unknown): string | undefined {
  return typeof value === "string" ? value.trim() : undefined;
}
