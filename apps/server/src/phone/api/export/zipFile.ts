/**
 * Writes an uncompressed ZIP archive (PKWARE's APPNOTE.TXT, section 4.3) entry by entry to the disk, because one
 * person's chats can be larger than the process's memory. The same entries give the same bytes.
 */
import { type FileHandle, open } from "node:fs/promises";
import { crc32 } from "node:zlib";

type Content = Iterable<string | Buffer> | AsyncIterable<string | Buffer>;

const SIGNATURE = { local: 0x04_03_4b_50, central: 0x02_01_4b_50, end: 0x06_05_4b_50 };
const LOCAL_HEADER_LENGTH = 30;
const CHUNK_LENGTH = 256 * 1024;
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

/** Each write takes a turn of the thread pool, and a chat has many small pieces. */
async function* inChunks(content: Content): AsyncGenerator<Buffer> {
  let pieces: Buffer[] = [];
  let length = 0;
  for await (const piece of content) {
    const bytes = Buffer.from(piece);
    pieces.push(bytes);
    length += bytes.length;
    if (length < CHUNK_LENGTH) continue;
    yield Buffer.concat(pieces);
    pieces = [];
    length = 0;
  }
  yield Buffer.concat(pieces);
}

export class ZipFile {
  readonly #file: FileHandle;
  readonly #directory: Buffer[] = [];
  #length = 0;

  constructor(file: FileHandle) {
    this.#file = file;
  }

  async add(name: string, content: Content): Promise<void> {
    const start = this.#length;
    const nameBytes = Buffer.from(name);
    const dataStart = start + LOCAL_HEADER_LENGTH + nameBytes.length;
    this.#length = dataStart;
    let checksum = 0;
    for await (const bytes of inChunks(content)) {
      checksum = crc32(bytes, checksum);
      await this.#append(bytes);
    }
    const size = u32(this.#length - dataStart);
    const fields = [
      u16(VERSION),
      u16(UTF8_NAMES),
      u16(STORED),
      u32(FIXED_TIME),
      u32(checksum),
      size,
      size,
      u16(nameBytes.length),
      u16(0),
    ];
    await this.#write(Buffer.concat([u32(SIGNATURE.local), ...fields, nameBytes]), start);
    // The zeros: no comment, first disk, no internal and no external attributes.
    const rest = [Buffer.alloc(10), u32(start), nameBytes];
    this.#directory.push(Buffer.concat([u32(SIGNATURE.central), u16(VERSION), ...fields, ...rest]));
  }

  async end(): Promise<void> {
    const start = u32(this.#length);
    const central = Buffer.concat(this.#directory);
    const count = u16(this.#directory.length);
    const end = [u32(SIGNATURE.end), u32(0), count, count, u32(central.length), start, u16(0)];
    await this.#append(Buffer.concat([central, ...end]));
  }

  async #append(bytes: Buffer): Promise<void> {
    await this.#write(bytes, this.#length);
    this.#length += bytes.length;
  }

  async #write(bytes: Buffer, position: number): Promise<void> {
    for (let at = 0; at < bytes.length;) {
      const { bytesWritten } = await this.#file.write(bytes, at, null, position + at);
      at += bytesWritten;
    }
  }
}

export async function writeZip(
  path: string,
  addEntries: (zip: ZipFile) => Promise<void>,
): Promise<void> {
  const file = await open(path, "wx", 0o600);
  try {
    const zip = new ZipFile(file);
    await addEntries(zip);
    await zip.end();
  } finally {
    await file.close();
  }
}
