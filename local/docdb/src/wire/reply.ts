import { Long } from "bson";
import { Batch } from "../commands/cursors.ts";
import type { DatabaseError } from "../errors.ts";
import { encode } from "../values/codec.ts";
import type { Document } from "../values/value.ts";
import { HEADER_BYTES, type Message, MessageKind } from "./message.ts";

/** The parts of an answer, which are joined when it is sent. */
export type Parts = Buffer[];

/** A success says `ok: 1`; documents go out as they are stored, without being decoded. */
export function encodeResult(result: Document | Batch): Parts {
  if (result instanceof Batch) return encodeBatch(result);
  result["ok"] = 1; // the command made it for this answer only
  return [encode(result)];
}

export function encodeError(error: DatabaseError): Parts {
  const { message: errmsg, code, codeName, details } = error;
  return [encode({ ok: 0, errmsg, code, codeName, ...details })];
}

let lastId = 0;

/** The answer to a message, in the form in which that came. */
export function replyTo({ id, isOldForm }: Message, body: Parts): Buffer {
  const head = Buffer.allocUnsafe(isOldForm ? HEADER_BYTES + 20 : HEADER_BYTES + 5).fill(0);
  head.writeInt32LE(totalLength([head, ...body]), 0);
  lastId = (lastId + 1) & 0x7fffffff;
  head.writeInt32LE(lastId, 4);
  head.writeInt32LE(id, 8);
  head.writeInt32LE(isOldForm ? MessageKind.reply : MessageKind.message, 12);
  if (isOldForm) {
    head.writeInt32LE(8, 16); // the flag of a server that can wait for more results
    head.writeInt32LE(1, 32); // one document follows
  }
  return Buffer.concat([head, ...body]);
}

function totalLength(parts: Parts): number {
  let length = 0;
  for (const part of parts) length += part.length;
  return length;
}

/*
 * A BSON document is its length, its fields and a zero; a field is its type, its name, a zero and its
 * value.
 */
const DOCUMENT = 3;
const ARRAY = 4;
const ZERO = Buffer.alloc(1);

function documentWith(fields: Parts): Parts {
  const length = Buffer.allocUnsafe(4);
  length.writeInt32LE(length.length + totalLength(fields) + ZERO.length);
  return [length, ...fields, ZERO];
}

function fieldHead(type: number, name: string): Buffer {
  return Buffer.from(`${String.fromCharCode(type)}${name}\0`, "latin1");
}

function fieldsOf(document: Document): Buffer {
  return encode(document).subarray(4, -1);
}

/** The heads of the elements of an array, whose names are their places. */
const elementHeads: Buffer[] = [];

function elementHead(place: number): Buffer {
  return (elementHeads[place] ??= fieldHead(DOCUMENT, String(place)));
}

const success = fieldsOf({ ok: 1 });
const cursorHead = fieldHead(DOCUMENT, "cursor");
const batchHeads = {
  firstBatch: fieldHead(ARRAY, "firstBatch"),
  nextBatch: fieldHead(ARRAY, "nextBatch"),
};

/** `{cursor: {firstBatch: [...], id, ns}, ok: 1}` */
function encodeBatch({ field, documents, cursorId, collection }: Batch): Parts {
  const elements: Parts = [];
  for (const [place, document] of documents.entries()) elements.push(elementHead(place), document);
  const cursor = documentWith([
    batchHeads[field],
    ...documentWith(elements),
    fieldsOf({ id: Long.fromNumber(cursorId), ns: collection }),
  ]);
  return documentWith([cursorHead, ...cursor, success]);
}
