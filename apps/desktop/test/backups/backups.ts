/** Made-up backups for tests. `fps.xml` and `eps.xml` are messages that our own server built. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { utils, write } from "@e965/xlsx";
import { build } from "esbuild";
import type { Page } from "playwright-core";
import type { pbuProcessor } from "../../src/features/backupReader/reader/pbuProcessor.ts";

export const PASSWORD = "Copper Kettle 4711";

/**
 * Trims the stored message and puts PASSWORD into its first Value element. The pattern has no
 * global flag, so later Value elements keep their text.
 */
function storedMessage(name: string): string {
  return readFileSync(join(import.meta.dirname, name), "utf8")
    .trim()
    .replace(/<Value>[^<]*/u, `<Value>${PASSWORD}`)
    .replace("<Body>", "<Bo~~~03dy>");
}

export const FPS = storedMessage("fps.xml");
export const EPS = storedMessage("eps.xml");
/**
 * Ends just before the last employee's opening tag, so that employee and the closing tags after it
 * are lost and the XML is no longer well formed. The message must contain the tag: without it,
 * lastIndexOf gives -1 and only the final character would go.
 */
export const CUT_OFF_FPS = FPS.slice(0, FPS.lastIndexOf("<EmployeeDetails>"));
export const LONE_DECLARATION = '<?xml version="1.0"?>';

const FILLER = Buffer.from([0x00, 0x01, 0x9c, 0x00, 0xff, 0x07]);
const HEADING = [
  "Payroll Manager Data File",
  "2026103009",
  "Client: Wharfe Print;",
  "Employee: Alice Marsh;",
  "Salary: 2500.00",
];

export function backupOf(...parts: (string | Buffer)[]): Buffer {
  // Each piece of text gets the six filler bytes in front of it, the heading lines included, and
  // nothing follows the last part. Strings are written as UTF-8, and buffers go in byte for byte.
  return Buffer.concat([...HEADING, ...parts].flatMap((part) => [FILLER, Buffer.from(part)]));
}

export function workbookOf(rows: (string | number)[][]): Buffer {
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet(rows), "Staff");
  return write(book, { type: "buffer", bookType: "xlsx" }) as Buffer;
}

export function upload(name: string, buffer: Buffer) {
  return { name, buffer, mimeType: "application/octet-stream" };
}

export interface ReaderWindow {
  reader: { pbuProcessor: typeof pbuProcessor };
}

/** Puts the reader on a blank page as `window.reader`: it needs the browser's XML parser. */
export async function loadReader(page: Page): Promise<void> {
  const entry = "../../src/features/backupReader/reader/pbuProcessor.ts";
  // The bundle stays in memory, and globalName puts the module's exports in a global variable,
  // which a plain script tag turns into `window.reader`.
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, entry)],
    bundle: true,
    write: false,
    globalName: "reader",
  });
  await page.addScriptTag({ content: outputFiles[0]?.text });
}
