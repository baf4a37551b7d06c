/**
 * Reads an untrusted ZIP file. Declared sizes aren't trusted: each entry is inflated from its directory
 * offset up to a byte limit, and the actual output is what gets counted.
 */
import { inflateRawSync } from "node:zlib";
import { TimesheetError } from "../refusals.ts";

const END_OF_DIRECTORY = 0x06054b50;
const DIRECTORY_ENTRY = 0x02014b50;
const LOCAL_ENTRY = 0x04034b50;
const END_LENGTH = 22;
const LONGEST_COMMENT = 65_535;
const STORED = 0;
const DEFLATED = 8;
const IS_ENCRYPTED = 0x1;
/** A placeholder: the real value is in the entry's ZIP64 field. */
const SEE_ZIP64 = 0xffffffff;
const ZIP64_FIELD = 0x0001;

export interface ZipEntry {
  name: string;
  /** The uncompressed size that the directory declares. */
  size: number;
  packedSize: number;
  method: number;
  isEncrypted: boolean;
  /** Where its local entry begins. */
  offset: number;
}

function brokenZip(reason: "ZIP" | "ZIP_MISMATCH" = "ZIP"): TimesheetError {
  return new TimesheetError("TIMESHEET_PARSE", { reason });
}

function findEnd(file: Buffer): number {
  const earliest = Math.max(0, file.length - END_LENGTH - LONGEST_COMMENT);
  for (let at = file.length - END_LENGTH; at >= earliest; at -= 1) {
    if (file.readUInt32LE(at) === END_OF_DIRECTORY) return at;
  }
  throw brokenZip();
}

/** The 64-bit values in the ZIP64 extra field. Some writers use it even for small values. */
function zip64Figures(extra: Buffer): number[] {
  for (let at = 0; at + 4 <= extra.length;) {
    const length = extra.readUInt16LE(at + 2);
    if (extra.readUInt16LE(at) === ZIP64_FIELD) {
      const field = extra.subarray(at + 4, at + 4 + length);
      const count = Math.floor(field.length / 8);
      return Array.from({ length: count }, (_, index) => Number(field.readBigUInt64LE(8 * index)));
    }
    at += 4 + length;
  }
  return [];
}

function readEntry(file: Buffer, at: number): { entry: ZipEntry; next: number } {
  if (file.readUInt32LE(at) !== DIRECTORY_ENTRY) throw brokenZip();
  const nameEnd = at + 46 + file.readUInt16LE(at + 28);
  const extraEnd = nameEnd + file.readUInt16LE(at + 30);
  const figures = zip64Figures(file.subarray(nameEnd, extraEnd));
  const figureAt = (place: number): number => {
    const figure = file.readUInt32LE(place);
    return figure === SEE_ZIP64 ? (figures.shift() ?? figure) : figure;
  };
  // In the order in which the ZIP64 field has them.
  const size = figureAt(at + 24);
  const packedSize = figureAt(at + 20);
  const offset = figureAt(at + 42);
  return {
    entry: {
      name: file.toString("utf8", at + 46, nameEnd),
      size,
      packedSize,
      method: file.readUInt16LE(at + 10),
      isEncrypted: (file.readUInt16LE(at + 8) & IS_ENCRYPTED) !== 0,
      offset,
    },
    next: extraEnd + file.readUInt16LE(at + 32),
  };
}

/** Lists the directory without unpacking. Returns at most `most` + 1 entries. */
export function listZip(file: Buffer, most: number): ZipEntry[] {
  try {
    const end = findEnd(file);
    const count = Math.min(file.readUInt16LE(end + 10), most + 1);
    const entries: ZipEntry[] = [];
    for (let at = file.readUInt32LE(end + 16); entries.length < count;) {
      const { entry, next } = readEntry(file, at);
      entries.push(entry);
      at = next;
    }
    return entries;
  } catch (error) {
    // Reading past the end of the file.
    throw error instanceof RangeError ? brokenZip() : error;
  }
}

/** Null if the unpacked entry exceeds `room` bytes. */
export function unpack(file: Buffer, entry: ZipEntry, room: number): Buffer | null {
  const { name, offset, packedSize, method, isEncrypted } = entry;
  const nameEnd = offset + 30 + Buffer.byteLength(name);
  const isThere =
    nameEnd <= file.length &&
    file.readUInt32LE(offset) === LOCAL_ENTRY &&
    file.readUInt16LE(offset + 26) === nameEnd - offset - 30 &&
    file.toString("utf8", offset + 30, nameEnd) === name;
  if (!isThere) throw brokenZip("ZIP_MISMATCH");
  if (isEncrypted) throw brokenZip();
  const start = nameEnd + file.readUInt16LE(offset + 28);
  const packed = file.subarray(start, start + packedSize);
  if (method === STORED) return packed.length > room ? null : packed;
  if (method !== DEFLATED) throw brokenZip();
  try {
    return inflateRawSync(packed, { maxOutputLength: Math.max(1, room) });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ERR_BUFFER_TOO_LARGE") return null;
    throw brokenZip();
  }
}
