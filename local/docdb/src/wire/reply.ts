import { Batch } from "../commands/cursors.ts";
import type { DatabaseError } from "../errors.ts";
import { encode } from "../values/codec.ts";
import type { Document } from "../values/value.ts";
import { HEADER_BYTES, type Message, MessageKind } from "./message.ts";

/** Encodes the reply to a message, in the same format (OP_MSG or legacy) as that message. */
export function replyTo(message: Message, answer: Document | Batch | DatabaseError): Buffer {
  if (answer instanceof Batch) return batchReply(message, answer);
  const body = encode(answer instanceof Error ? errorAnswer(answer) : successAnswer(answer));
  return startReply(message, body.length).put(body).bytes;
}

/** Mutates `answer`, which is safe because the command created it for this reply only. */
function successAnswer(answer: Document): Document {
  answer["ok"] = 1;
  return answer;
}

function errorAnswer({ message: errmsg, code, codeName, details }: DatabaseError): Document {
  return { ok: 0, errmsg, code, codeName, ...details };
}

/** Fills a buffer of known length from the front. */
class Writer {
  readonly bytes: Buffer;
  private at = 0;

  constructor(length: number) {
    this.bytes = Buffer.allocUnsafe(length);
  }

  int32(...values: number[]): this {
    for (const value of values) this.at = this.bytes.writeInt32LE(value, this.at);
    return this;
  }

  put(...parts: Uint8Array[]): this {
    for (const part of parts) {
      this.bytes.set(part, this.at);
      this.at += part.length;
    }
    return this;
  }
}

let lastId = 0;

/** Writes what comes before the body: header and flags. */
function startReply({ id, isOldForm }: Message, bodyLength: number): Writer {
  lastId = (lastId + 1) & 0x7fffffff;
  const length = bodyLength + HEADER_BYTES + (isOldForm ? 20 : 5);
  const writer = new Writer(length);
  if (!isOldForm) return writer.int32(length, lastId, id, MessageKind.message, 0).put(ZERO);
  const canWait = 8; // the AwaitCapable response flag
  const documents = 1;
  return writer.int32(length, lastId, id, MessageKind.reply, canWait, 0, 0, 0, documents);
}

/*
 * Documents go out as they are stored, so the answer around them is put together by hand. In BSON a
 * document is its length, its fields and a zero; a field is its type, its name, a zero and its value;
 * and an array is a document whose fields are named 0, 1, 2.
 */
const INT64 = 0x12;
const TEXT = 0x02;
const DOCUMENT = 0x03;
const ARRAY = 0x04;
const ZERO = Buffer.alloc(1);

function fieldHead(type: number, name: string): Buffer {
  return Buffer.from(`${String.fromCharCode(type)}${name}\0`, "latin1");
}

const heads = {
  cursor: fieldHead(DOCUMENT, "cursor"),
  firstBatch: fieldHead(ARRAY, "firstBatch"),
  nextBatch: fieldHead(ARRAY, "nextBatch"),
  id: fieldHead(INT64, "id"),
  ns: fieldHead(TEXT, "ns"),
};
const success = encode({ ok: 1 }).subarray(4, -1);

/** Cached prefixes (type byte and index name) of the elements of a BSON array. */
const elementHeads: Buffer[] = [];

function elementHead(place: number): Buffer {
  return (elementHeads[place] ??= fieldHead(DOCUMENT, String(place)));
}

/** `{cursor: {firstBatch: […], id, ns}, ok: 1}` */
function batchReply(message: Message, { field, documents, cursorId, collection }: Batch): Buffer {
  const name = Buffer.from(`${collection}\0`);
  let listLength = 5;
  for (let i = 0; i < documents.length; i++) {
    listLength += elementHead(i).length + (documents[i]?.length ?? 0);
  }
  const idLength = heads.id.length + 8;
  const nameLength = heads.ns.length + 4 + name.length;
  const cursorLength = 5 + heads[field].length + listLength + idLength + nameLength;
  const bodyLength = 5 + heads.cursor.length + cursorLength + success.length;

  const writer = startReply(message, bodyLength)
    .int32(bodyLength)
    .put(heads.cursor)
    .int32(cursorLength)
    .put(heads[field])
    .int32(listLength);
  for (const [place, document] of documents.entries()) writer.put(elementHead(place), document);
  return writer
    .put(ZERO, heads.id)
    .int32(cursorId | 0, Math.floor(cursorId / 2 ** 32))
    .put(heads.ns)
    .int32(name.length)
    .put(name, ZERO, success, ZERO).bytes;
}
