/** Between an instant and the value of a date-and-time field, which is in the browser's time zone. */

/** `YYYY-MM-DDTHH:mm`; empty for a missing or unreadable date. */
export function toLocalInput(instant: string | null | undefined): string {
  const date = new Date(instant ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return "";
  // The offset of that date and not today's, which differs across summer time.
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
}

export function toInstant(localInput: string): string | undefined {
  return localInput ? new Date(localInput).toISOString() : undefined;
}
