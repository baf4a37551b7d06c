/** ZIP, GZIP and workbooks. The spreadsheet library is loaded only for a workbook. */
import { unzipSync } from "fflate";
import { startsWith } from "./bytes.ts";

const COMPOUND_DOCUMENT = [0xd0, 0xcf, 0x11, 0xe0];
const ZIP_SIGNATURES = [
  [0x50, 0x4b, 0x03, 0x04],
  [0x50, 0x4b, 0x05, 0x06],
];
const SAMPLE_ROWS = 5;

function isZip(bytes: Uint8Array): boolean {
  return ZIP_SIGNATURES.some((signature) => startsWith(bytes, signature));
}

export function isGzip(bytes: Uint8Array): boolean {
  return startsWith(bytes, [0x1f, 0x8b]);
}

/** The signature only: every ZIP has it. */
export function isExcel(bytes: Uint8Array): boolean {
  // This also accepts an ordinary ZIP. Use isWorkbook to tell the two apart.
  return isZip(bytes) || startsWith(bytes, COMPOUND_DOCUMENT);
}

/** Reads the directory without unpacking anything. A damaged archive lists what could be read. */
function zipEntries(bytes: Uint8Array): string[] {
  const names: string[] = [];
  // The filter is called with each entry before it is unpacked. Answering false skips the
  // unpacking, so only the name is kept.
  const list = ({ name }: { name: string }) => {
    names.push(name);
    return false;
  };
  try {
    // Names are pushed as the directory is walked, so those found before an exception are still
    // returned.
    if (isZip(bytes)) unzipSync(bytes, { filter: list });
  } catch {
    // The file is still shown, as bytes.
  }
  return names;
}

export function isWorkbook(bytes: Uint8Array): boolean {
  // Without a ZIP signature only the compound document signature can make this true, so a GZIP
  // gives false.
  if (!isZip(bytes)) return isExcel(bytes);
  // The dot ends the base name but leaves the extension open: xl/workbook.xml and xl/workbook.bin
  // both count.
  return zipEntries(bytes).some((name) => name.startsWith("xl/workbook."));
}

export function previewCompressed(bytes: Uint8Array) {
  // Whatever isn't GZIP is called ZIP, so the caller must have checked that it is one of the two.
  const container = isGzip(bytes) ? "GZIP" : "ZIP";
  return { type: "compressed" as const, container, entries: zipEntries(bytes) };
}

export type Cell = string | number | boolean | undefined;

async function readWorkbook(bytes: Uint8Array) {
  const { read, utils } = await import("@e965/xlsx");
  const workbook = read(bytes, { type: "array", dense: true });
  // A workbook without sheets, or an unknown name, gives an empty sheet instead of undefined.
  const sheetOf = (name = "") => workbook.Sheets[name] ?? {};
  const rowsOf = (name?: string) => utils.sheet_to_json<Cell[]>(sheetOf(name), { header: 1 });
  return { workbook, sheetNames: workbook.SheetNames, sheetOf, rowsOf, utils };
}

export async function previewExcel(bytes: Uint8Array) {
  const type = "excel" as const;
  try {
    const { sheetNames, sheetOf, rowsOf, utils } = await readWorkbook(bytes);
    // The last cell counts from zero: a range of A1:C10 ends at row 9 and column 2, which gives 10
    // rows and 3 columns. A sheet without a range is treated as A1 and reports 1 by 1.
    const { e: last } = utils.decode_range(sheetOf(sheetNames[0])["!ref"] ?? "A1");
    const sample = rowsOf(sheetNames[0]).slice(0, SAMPLE_ROWS);
    return { type, sheetNames, rowCount: last.r + 1, colCount: last.c + 1, sample };
  } catch (error) {
    // A failed import of the library ends here as well, since it is awaited inside the try.
    return { type, error: error instanceof Error ? error.message : String(error) };
  }
}

/**
 * Unlike the preview, this doesn't catch anything: a damaged workbook rejects the promise and the
 * caller has to handle it.
 */
export async function processExcel(bytes: Uint8Array) {
  const { workbook, sheetNames, rowsOf } = await readWorkbook(bytes);
  const sheets = Object.fromEntries(sheetNames.map((name) => [name, rowsOf(name)]));
  return { sheets, workbook, sheetNames };
}
