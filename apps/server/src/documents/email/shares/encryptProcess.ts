/**
 * The process that encrypts one PDF. Standard input holds the password as a line of JSON, then the PDF;
 * standard output gets the encrypted PDF.
 */
import { buffer } from "node:stream/consumers";
import { encryptPdf, NOT_ENCRYPTABLE } from "../../pdf/encryptPdf.ts";

const input = await buffer(process.stdin);
const lineEnd = input.indexOf("\n");
const password = JSON.parse(input.toString("utf8", 0, lineEnd)) as string;
try {
  process.stdout.write(await encryptPdf(input.subarray(lineEnd + 1), password));
} catch {
  process.exitCode = NOT_ENCRYPTABLE;
}
