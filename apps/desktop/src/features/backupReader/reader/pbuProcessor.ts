/** Reads a payroll backup, or any other file, inside the page. Nothing is sent or stored. */
import {
  isExcel,
  isGzip,
  isWorkbook,
  previewCompressed,
  previewExcel,
  processExcel,
} from "./archives.ts";
import { processBinary } from "./binaryFile.ts";
import { hasNullBytes, hexDump, previewBinary } from "./bytes.ts";
import { maskPasswords } from "./passwords.ts";
import { decodeText, previewJSON, previewXML, processJSON, processXML } from "./textFiles.ts";

export type Format = "json" | "xml" | "excel" | "compressed" | "binary";

/** The page waits while a file is read, and every number in the file becomes a record in memory. */
export const MAX_FILE_BYTES = 25 * 1024 * 1024;
export const TOO_LARGE = "FILE_TOO_LARGE";
const HEADER_BYTES = 16;

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}

export function getFileHeader(bytes: Uint8Array): string {
  return hexDump(bytes.subarray(0, HEADER_BYTES));
}

function isJson(bytes: Uint8Array): boolean {
  try {
    JSON.parse(decodeText(bytes));
    return true;
  } catch {
    return false;
  }
}

export function detectFormat(bytes: Uint8Array): Format {
  if (isWorkbook(bytes)) return "excel";
  if (isExcel(bytes) || isGzip(bytes)) return "compressed";
  if (hasNullBytes(bytes)) return "binary";
  const start = decodeText(bytes.subarray(0, 1024)).trimStart();
  if (/^<[?!a-z]/iu.test(start)) return "xml";
  return /^[[{]/u.test(start) && isJson(bytes) ? "json" : "binary";
}

async function readFile(file: File) {
  if (file.size > MAX_FILE_BYTES) throw new Error(TOO_LARGE);
  const stored = new Uint8Array(await file.arrayBuffer());
  const format = detectFormat(stored);
  return { format, bytes: format === "excel" ? stored : maskPasswords(stored) };
}

const PREVIEWS = {
  json: previewJSON,
  xml: previewXML,
  excel: previewExcel,
  compressed: previewCompressed,
  binary: previewBinary,
};

export async function getPreview(bytes: Uint8Array, format: Format) {
  try {
    return await PREVIEWS[format](bytes);
  } catch (error) {
    return { type: "error" as const, error: messageOf(error) };
  }
}

async function contentOf(bytes: Uint8Array, format: Format) {
  if (format === "json") return { format, data: processJSON(bytes) };
  if (format === "xml") return { format, data: processXML(bytes) };
  if (format === "excel") return { format, data: await processExcel(bytes) };
  return { format, data: processBinary(bytes) };
}

function failure(error: unknown) {
  return { success: false as const, error: messageOf(error) };
}

async function analyzeFile(file: File) {
  try {
    const { format, bytes } = await readFile(file);
    const { name, size } = file;
    const preview = await getPreview(bytes, format);
    return { success: true as const, format, size, name, header: getFileHeader(bytes), preview };
  } catch (error) {
    console.error("❌ PBU Analiz Hatası:", messageOf(error));
    return failure(error);
  }
}

async function processFile(file: File) {
  try {
    const { format, bytes } = await readFile(file);
    const metadata = { name: file.name, size: file.size, processedAt: new Date().toISOString() };
    return { success: true as const, ...(await contentOf(bytes, format)), metadata };
  } catch (error) {
    return failure(error);
  }
}

/** Neither operation rejects: a failure is a result with `success` false. */
export const pbuProcessor = { analyzeFile, processFile };

export type Analysis = Awaited<ReturnType<typeof analyzeFile>>;
export type Processed = Awaited<ReturnType<typeof processFile>>;
