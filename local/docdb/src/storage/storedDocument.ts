import { decode } from "../values/codec.ts";
import type { Document } from "../values/value.ts";

/**
 * One document, stored as BSON bytes and decoded lazily when a query needs its fields. The content is
 * immutable and only replaced as a whole, so readers of the old content are unaffected.
 */
export class StoredDocument {
  /** The key of its `_id`. */
  readonly id: string;
  bytes: Buffer;
  /** Set when the document is deleted, so that open cursors skip it. */
  isDeleted = false;
  private decoded: Document | undefined;

  constructor(id: string, bytes: Buffer, content?: Document) {
    this.id = id;
    this.bytes = bytes;
    this.decoded = content;
  }

  get content(): Document {
    return (this.decoded ??= decode(this.bytes));
  }

  /** The content if it has been decoded already. */
  get decodedContent(): Document | undefined {
    return this.decoded;
  }

  replace(bytes: Buffer, content?: Document): void {
    this.bytes = bytes;
    this.decoded = content;
  }
}
