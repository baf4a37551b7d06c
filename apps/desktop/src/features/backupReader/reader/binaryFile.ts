/*
 * Gathers all that is read from a binary backup into one object: the bytes, their dumps, the
 * payroll data found in their text and some statistics. The payroll part first flattens the bytes
 * to one string, and every extractor searches that same string.
 */
import {
  backupText,
  calculateEntropy,
  detectSpecialBinaryFormat,
  findBinaryPatterns,
  hasReadableText,
  hexDump,
  printableText,
} from "./bytes.ts";
import { extractXMLData } from "./govTalk.ts";
import { buildRelationalData } from "./relations.ts";
import {
  extractCompanies,
  extractEmployees,
  extractMetadata,
  extractPayrolls,
  identifySections,
} from "./simpleLists.ts";

export function parsePayrollManagerData(bytes: Uint8Array) {
  // Runs of spaces and unprintable bytes are single spaces here, so positions in this text don't
  // match offsets in the file.
  const rawText = backupText(bytes);
  return {
    metadata: extractMetadata(rawText),
    employees: extractEmployees(rawText),
    companies: extractCompanies(rawText),
    payrolls: extractPayrolls(rawText),
    rawText,
    sections: identifySections(rawText),
    relationalData: buildRelationalData(rawText),
    xmlData: extractXMLData(rawText),
  };
}

export type BinaryData = ReturnType<typeof processBinary>;

/** `hex` and `ascii` are built on each read: together they are four times the file's size. */
export function processBinary(bytes: Uint8Array) {
  return {
    data: bytes,
    // Copying the object with a spread or stringifying it runs this getter, so pass the object on
    // by reference where the dump isn't needed.
    get hex() {
      return hexDump(bytes);
    },
    get ascii() {
      return printableText(bytes);
    },
    payrollData: parsePayrollManagerData(bytes),
    analysis: {
      patterns: findBinaryPatterns(bytes),
      specialFormat: detectSpecialBinaryFormat(bytes),
      hasText: hasReadableText(bytes),
      entropy: calculateEntropy(bytes),
    },
  };
}
