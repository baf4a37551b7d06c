/** A stored time as ISO 8601 text; null when it is missing or not a valid date. */
export function isoOrNull(time: Date | string | number | null | undefined): string | null {
  const date = new Date(time ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}
