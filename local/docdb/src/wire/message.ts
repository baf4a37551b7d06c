import type { ReceivedDocument, Request } from "../commands/request.ts";
import { decode } from "../values/codec.ts";
import { asText } from "../values/fields.ts";
import type { Document } from "../values/value.ts";

/**
 * Every message starts with a 16-byte header of four little-endian integers: length, request id, the id of
 * the request it responds to, and opcode.
 */
export const HEADER_BYTES = 16;

export const MessageKind = { reply: 1, query: 2004, message: 2013 } as const;

/** The flags of a message. The lower 16 are those that a receiver has to understand. */
const HAS_CHECKSUM = 1;
const MORE_TO_COME = 2;
const UNKNOWN_FLAGS = 0xfffc;

export interface Message {
  id: number;
  /** True for the legacy OP_QUERY format, which drivers use for the first handshake of a connection. */
  isOldForm: boolean;
  wantsReply: boolean;
  request: Request;
}

/** The bytes aren't a valid message. The connection is closed, because later messages can't be located. */
class ProtocolError extends Error {}

function check(holds: boolean, problem: string): void {
  if (!holds) throw new ProtocolError(problem);
}

/** Parses a complete message. Checks the structure of the body but not the command's fields. */
export function readMessage(bytes: Buffer): Message {
  const id = bytes.readInt32LE(4);
  const kind = bytes.readInt32LE(12);
  if (kind === MessageKind.query) {
    return { id, isOldForm: true, wantsReply: true, request: readQuery(bytes) };
  }
  check(kind === MessageKind.message, `unsupported kind of message: ${kind}`);
  const flags = bytes.readUInt32LE(HEADER_BYTES);
  check((flags & UNKNOWN_FLAGS) === 0, "unknown flag");
  const end = bytes.length - (flags & HAS_CHECKSUM ? 4 : 0);
  return {
    id,
    isOldForm: false,
    wantsReply: (flags & MORE_TO_COME) === 0,
    request: readSections(bytes.subarray(HEADER_BYTES + 4, end)),
  };
}

/** The name of the command, read without the rest. */
export function commandNameIn(bytes: Buffer): string {
  const isQuery = bytes.readInt32LE(12) === MessageKind.query;
  const bodyAt = isQuery ? bytes.indexOf(0, HEADER_BYTES + 4) + 9 : HEADER_BYTES + 5;
  const nameAt = bodyAt + 5; // after the body's length and the type of its first field
  return bytes.toString("latin1", nameAt, bytes.indexOf(0, nameAt));
}

/** Parses a legacy OP_QUERY: flags, "<database>.$cmd", two integers, the command. */
function readQuery(bytes: Buffer): Request {
  const nameEnd = bytes.indexOf(0, HEADER_BYTES + 4);
  const name = bytes.toString("utf8", HEADER_BYTES + 4, nameEnd);
  const [documentAt, documentEnd] = documentRange(bytes, nameEnd + 9);
  const body = decode(bytes.subarray(documentAt, documentEnd));
  body["$db"] = name.split(".")[0];
  return requestFrom(body, []);
}

/**
 * Parses the sections of an OP_MSG: one with the command (kind 0), and optional document sequences that each
 * belong to a field of the command (kind 1).
 */
function readSections(bytes: Buffer): Request {
  let body: Document | undefined;
  const lists: [string, Document[]][] = [];
  let documents: ReceivedDocument[] = [];
  let at = 0;
  while (at < bytes.length) {
    const kind = bytes.readUInt8(at);
    const [start, end] = documentRange(bytes, at + 1);
    if (kind === 0) {
      body = decode(bytes.subarray(start, end));
    } else {
      check(kind === 1, `unknown kind of section: ${kind}`);
      const { name, items } = readList(bytes.subarray(start + 4, end));
      if (name === "documents")
        documents = items.map((item) => ({ content: decode(item), bytes: item }));
      else lists.push([name, items.map(decode)]);
    }
    at = end;
  }
  if (!body) throw new ProtocolError("a message without a command");
  for (const [name, items] of lists) body[name] = items;
  return requestFrom(body, documents);
}

function readList(bytes: Buffer): { name: string; items: Buffer[] } {
  const nameEnd = bytes.indexOf(0);
  check(nameEnd > 0, "a list without a name");
  const items: Buffer[] = [];
  for (let at = nameEnd + 1; at < bytes.length;) {
    const [start, end] = documentRange(bytes, at);
    items.push(bytes.subarray(start, end));
    at = end;
  }
  return { name: bytes.toString("latin1", 0, nameEnd), items };
}

/** The start and end offsets of the length-prefixed document at `at`. */
function documentRange(bytes: Buffer, at: number): [number, number] {
  const length = bytes.readInt32LE(at);
  check(length >= 5 && at + length <= bytes.length, "a length that can't be");
  return [at, at + length];
}

function requestFrom(body: Document, documents: ReceivedDocument[]): Request {
  const [command = ""] = Object.keys(body);
  return { command, database: asText("$db", body["$db"]), body, documents };
}
