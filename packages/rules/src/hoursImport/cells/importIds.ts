interface ImportedPay {
  timesheetImportId?: unknown;
  hourLines?: unknown;
}
type SentLine = { importId?: unknown; kind?: unknown } | null;

const linesOf = ({ hourLines }: ImportedPay) =>
  Array.isArray(hourLines) ? (hourLines as SentLine[]) : [];

/** The imports that a payment's lines came from. A client has sent them, or they are stored. */
export function importIdsOf(pay: ImportedPay): string[] {
  const { timesheetImportId } = pay;
  const others = linesOf(pay).map((line) => line?.importId);
  const ids = [timesheetImportId, ...others].filter((id) => typeof id === "string");
  return [...new Set(ids)];
}

/** Those that have the hours: two weeks can be in two files. */
export function hoursImportIdsOf(pay: ImportedPay): string[] {
  const hourLines = linesOf(pay).filter((line) => line?.kind === "normal");
  return importIdsOf({ ...pay, hourLines });
}
