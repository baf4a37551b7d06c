import {
  closeSync,
  fstatSync,
  fsyncSync,
  ftruncateSync,
  openSync,
  readSync,
  writeSync,
} from "node:fs";
import { crc32 } from "node:zlib";
import { decode, encode } from "../values/codec.ts";
import type { Document } from "../values/value.ts";
import type { Changes } from "./changeLog.ts";

/**
 * The file begins with this line. After it come records, each of all that one or several commands have
 * changed:
 *
 *     4 bytes   length of the changes
 *     4 bytes   their checksum
 *     4 bytes   checksum of these eight
 *               the changes, each: 1 byte kind, 1 byte length of the name, the name, a BSON document
 *
 * A process that is killed while it writes leaves the beginning of a record at the end of the file.
 */
const FIRST_LINE = Buffer.from("docdb journal, version 1\n");
const HEADER_BYTES = 12;

const ChangeKind = { put: 1, remove: 2, define: 3, drop: 4 } as const;

/** The read buffer size. Restored documents keep pointing into these buffers instead of being copied. */
const READ_BYTES = 64 * 1024 * 1024;

export class JournalFile implements Changes {
  /** The length of the file in bytes. */
  size: number;
  private readonly file: number;
  private readonly path: string;
  private changes: Buffer[] = [];

  constructor(path: string, mode: "continue" | "overwrite") {
    this.path = path;
    this.file = openSync(path, mode === "continue" ? "a+" : "w+");
    this.size = fstatSync(this.file).size;
    if (this.size < FIRST_LINE.length) {
      this.cutAt(0);
      this.write(FIRST_LINE);
    }
  }

  put(collection: string, document: Buffer): void {
    this.note(ChangeKind.put, collection, document);
  }

  remove(collection: string, id: Document): void {
    this.note(ChangeKind.remove, collection, encode(id));
  }

  define(name: string, definition: Document | undefined): void {
    const kind = definition ? ChangeKind.define : ChangeKind.drop;
    this.note(kind, name, encode(definition ?? {}));
  }

  private note(kind: number, name: string, document: Buffer): void {
    const bytes = Buffer.from(name);
    this.changes.push(Buffer.from([kind, bytes.length]), bytes, document);
  }

  /** Writes the buffered changes as one atomic record: a restart restores all of them or none. */
  writeRecord(): void {
    if (this.changes.length === 0) return;
    const header = Buffer.allocUnsafe(HEADER_BYTES);
    const record = Buffer.concat([header, ...this.changes]);
    this.changes = [];
    record.writeUInt32LE(record.length - HEADER_BYTES, 0);
    record.writeUInt32LE(crc32(record.subarray(HEADER_BYTES)), 4);
    record.writeUInt32LE(crc32(record.subarray(0, 8)), 8);
    this.write(record);
  }

  private write(bytes: Buffer): void {
    for (let done = 0; done < bytes.length;) done += writeSync(this.file, bytes, done);
    this.size += bytes.length;
  }

  /** Replays all changes in the file and truncates an incomplete last record. */
  replay(into: Changes): void {
    const window = new FileWindow(this.file, this.size);
    if (!window.read(0, FIRST_LINE.length).equals(FIRST_LINE)) {
      throw new Error(`${this.path} is not a journal of this server`);
    }
    let at = FIRST_LINE.length;
    while (at < this.size) {
      const header = this.readHeader(window, at);
      const end = header ? at + HEADER_BYTES + header.length : Number.POSITIVE_INFINITY;
      const body = header && end <= this.size && window.read(at + HEADER_BYTES, header.length);
      if (!body || (end === this.size && crc32(body) !== header.checksum)) {
        console.warn(
          `[docdb] ${this.path}: cut off an unfinished last record of ${this.size - at} bytes`,
        );
        this.cutAt(at);
        return;
      }
      if (crc32(body) !== header.checksum) throw this.damagedAt(at);
      repeat(body, into);
      at = end;
    }
  }

  /** The length and checksum of the next record, or undefined if the file ends inside the header. */
  private readHeader(window: FileWindow, at: number) {
    if (at + HEADER_BYTES > this.size) return undefined;
    const header = window.read(at, HEADER_BYTES);
    if (crc32(header.subarray(0, 8)) !== header.readUInt32LE(8)) throw this.damagedAt(at);
    return { length: header.readUInt32LE(0), checksum: header.readUInt32LE(4) };
  }

  private damagedAt(at: number): Error {
    return new Error(
      `${this.path} is damaged at byte ${at} of ${this.size}: put back a copy, or delete it to begin with an empty database`,
    );
  }

  private cutAt(length: number): void {
    ftruncateSync(this.file, length);
    this.size = length;
  }

  /** Waits until the disk has everything. */
  flush(): void {
    fsyncSync(this.file);
  }

  close(): void {
    closeSync(this.file);
  }
}

function repeat(changes: Buffer, into: Changes): void {
  let at = 0;
  while (at < changes.length) {
    const kind = changes.readUInt8(at);
    const nameEnd = at + 2 + changes.readUInt8(at + 1);
    const name = changes.toString("utf8", at + 2, nameEnd);
    const end = nameEnd + changes.readInt32LE(nameEnd);
    const document = changes.subarray(nameEnd, end);
    if (kind === ChangeKind.put) into.put(name, document);
    else if (kind === ChangeKind.remove) into.remove(name, decode(document));
    else into.define(name, kind === ChangeKind.define ? decode(document) : undefined);
    at = end;
  }
}

/** A buffered reader: reads the file in large chunks and returns slices of them. */
class FileWindow {
  private readonly file: number;
  private readonly size: number;
  private start = 0;
  private bytes = Buffer.alloc(0);

  constructor(file: number, size: number) {
    this.file = file;
    this.size = size;
  }

  /** The caller makes sure that the file is long enough. */
  read(at: number, length: number): Buffer {
    if (at + length > this.start + this.bytes.length) {
      const wanted = Math.min(Math.max(length, READ_BYTES), this.size - at);
      this.start = at;
      this.bytes = Buffer.allocUnsafeSlow(wanted);
      for (let done = 0; done < wanted;) {
        done += readSync(this.file, this.bytes, done, wanted - done, at + done);
      }
    }
    return this.bytes.subarray(at - this.start, at - this.start + length);
  }
}
