/** Unpacks a workbook within its limits, before any spreadsheet reader sees it. */
import { TimesheetError } from "../refusals.ts";
import { type ReadingLimits, XLSX_MAX_ENTRIES, XLSX_MAX_NOTES } from "./limits.ts";
import { listZip, unpack, type ZipEntry } from "./zipFile.ts";

const CONTENT_TYPES = "[Content_Types].xml";
const MACROS = /vbaproject\.bin$|\/activex\//iu;
/** Only XML parts are read. The two excluded paths would make the parser treat the file as another format. */
const READ = /^(?!META-INF\/|objectdata\.xml$).*\.(?:xml|rels)$/iu;
/** Where the main part of an ordinary workbook is declared, and of one with macros or in binary form. */
const WORKBOOK = "spreadsheetml.sheet.main+xml";
const OTHER_WORKBOOK = /macroEnabled|ms-excel\.sheet\.binary/u;

function tooLarge(max: number): TimesheetError {
  return new TimesheetError("TIMESHEET_LIMIT", { what: "unpacked", max });
}

function notRead(ext: string): TimesheetError {
  return new TimesheetError("TIMESHEET_TYPE", { ext });
}

/** The sizes declared in the directory are enough to refuse most zip bombs. */
function checkDirectory(entries: readonly ZipEntry[], limits: ReadingLimits): void {
  if (entries.length > XLSX_MAX_ENTRIES) {
    throw new TimesheetError("TIMESHEET_LIMIT", { what: "zipEntries", max: XLSX_MAX_ENTRIES });
  }
  let total = 0;
  for (const { name, size } of entries) {
    if (MACROS.test(name)) throw notRead("xlsm");
    if (size > limits.maxEntry) throw tooLarge(limits.maxEntry);
    total += size;
  }
  if (total > limits.maxUnpacked) throw tooLarge(limits.maxUnpacked);
  if (!entries.some(({ name }) => name === CONTENT_TYPES)) throw notRead("xlsx");
}

function checkContentTypes(declared: string): void {
  if (declared.includes(WORKBOOK)) return;
  throw notRead(OTHER_WORKBOOK.test(declared) ? "xlsm" : "xlsx");
}

/** The end of a note, also of one with replies, whatever its part and its namespace are called. */
const END_OF_NOTE = "omment>";

function checkNotes(parts: Iterable<Buffer>): void {
  let notes = 0;
  for (const part of parts) {
    for (let at = part.indexOf(END_OF_NOTE); at !== -1; at = part.indexOf(END_OF_NOTE, at + 1)) {
      notes += 1;
      if (notes > XLSX_MAX_NOTES)
        throw new TimesheetError("TIMESHEET_LIMIT", { what: "notes", max: XLSX_MAX_NOTES });
    }
  }
}

/** The parts by name. Nothing else of the file is to be read. */
export function workbookParts(file: Buffer, limits: ReadingLimits): Map<string, Buffer> {
  const entries = listZip(file, XLSX_MAX_ENTRIES);
  checkDirectory(entries, limits);
  const parts = new Map<string, Buffer>();
  let total = 0;
  for (const entry of entries) {
    const part = unpack(file, entry, Math.min(limits.maxEntry, limits.maxUnpacked - total));
    if (part === null) throw tooLarge(limits.maxUnpacked);
    total += part.length;
    if (READ.test(entry.name)) parts.set(entry.name, part);
  }
  checkContentTypes(parts.get(CONTENT_TYPES)?.toString("utf8", 0, 65_536) ?? "");
  checkNotes(parts.values());
  return parts;
}
