/** The imports that a payment's lines came from. A client has sent them, or they are stored. */
export function importIdsOf({
  timesheetImportId,
  hourLines,
}: {
  timesheetImportId?: unknown;
  hourLines?: unknown;
}): string[] {
  const lines: unknown[] = Array.isArray(hourLines) ? hourLines : [];
  const others = lines.map((line) => (line as { importId?: unknown } | null)?.importId);
  const ids = [timesheetImportId, ...others].filter((id) => typeof id === "string");
  return [...new Set(ids)];
}
