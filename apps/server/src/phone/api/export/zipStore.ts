/**
 * Writes an uncompressed ZIP archive (PKWARE's APPNOTE.TXT, section 4.3). It is not fflate's writer, because that
 * either copies every entry in one blocking call or adds data descriptors. The same entries give the same bytes.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import { crc32 } from "node:zlib";

export interface ZipEntry {
  name: string;
  data: Buffer;
}

const SIGNATURE = { local: 0x04_03_4b_50, central: 0x02_01_4b_50, end: 0x06_05_4b_50 };
const VERSION = 20;
const UTF8_NAMES = 0x08_00;
const STORED = 0;
/** Midnight on 1 January 1980, in MS-DOS form. */
const FIXED_TIME = 0x00_21_00_00;

/** Both throw for a value that would need ZIP64. */
function u16(value: number): Buffer {
  const bytes = Buffer.alloc(2);
  bytes.writeUInt16LE(value);
  return bytes;
}

function u32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32LE(value);
  return bytes;
}

/** The archive in pieces, which share their memory with the entries. Yields to the event loop after each entry. */
export async function zipStoreAsync(entries: readonly ZipEntry[]): Promise<Buffer[]> {
  const pieces: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const entry of entries) {
    const name = Buffer.from(entry.name);
    const size = u32(entry.data.length);
    const fields = [
      u16(VERSION),
      u16(UTF8_NAMES),
      u16(STORED),
      u32(FIXED_TIME),
      u32(crc32(entry.data)),
      size,
      size,
      u16(name.length),
      u16(0),
    ];
    const header = Buffer.concat([u32(SIGNATURE.local), ...fields, name]);
    // The zeros: no comment, first disk, no internal and no external attributes.
    directory.push(
      Buffer.concat([
        u32(SIGNATURE.central),
        u16(VERSION),
        ...fields,
        Buffer.alloc(10),
        u32(offset),
        name,
      ]),
    );
    pieces.push(header, entry.data);
    offset += header.length + entry.data.length;
    await nextTurn();
  }
  const central = Buffer.concat(directory);
  const count = u16(entries.length);
  return [
    ...pieces,
    central,
    Buffer.concat([
      u32(SIGNATURE.end),
      u32(0),
      count,
      count,
      u32(central.length),
      u32(offset),
      u16(0),
    ]),
  ];
}
