import { now } from "../clock.ts";
import { DatabaseError } from "../errors.ts";
import { encode } from "../values/codec.ts";
import type { Document } from "../values/value.ts";

/** A cursor reply: one batch of encoded documents. */
export class Batch {
  readonly field: "firstBatch" | "nextBatch";
  readonly documents: Buffer[];
  /** The id to pass to `getMore`, or 0 if there are no more results. */
  readonly cursorId: number;
  readonly collection: string;

  constructor(
    field: "firstBatch" | "nextBatch",
    documents: Buffer[],
    cursorId: number,
    collection: string,
  ) {
    this.field = field;
    this.documents = documents;
    this.cursorId = cursorId;
    this.collection = collection;
  }
}

/**
 * Query results: stored documents as BSON bytes, computed documents as objects that are encoded when sent.
 */
export type Results = readonly (Buffer | Document)[];

export type Sources = readonly { isDeleted: boolean }[];

interface BatchOptions {
  batchSize?: number | undefined;
  singleBatch?: boolean;
  /** The stored document behind each result; a result is skipped once its document is deleted. */
  sources?: Sources;
}

const FIRST_BATCH = 101;
const MAX_BATCH_BYTES = 16 * 1024 * 1024;
const MAX_IDLE_MS = 10 * 60 * 1000;

class Cursor {
  readonly collection: string;
  readonly owner: string;
  lastUse = now();
  private readonly results: Results;
  private readonly sources: Sources;
  private position = 0;

  constructor(collection: string, results: Results, sources: Sources, owner: string) {
    this.collection = collection;
    this.results = results;
    this.sources = sources;
    this.owner = owner;
  }

  get isAtEnd(): boolean {
    return this.position >= this.results.length;
  }

  /** The next batch: at most `count` documents, within the byte limit unless a single document exceeds it. */
  take(count: number): Buffer[] {
    this.lastUse = now();
    const batch: Buffer[] = [];
    let bytes = 0;
    while (!this.isAtEnd && batch.length < count) {
      if (this.sources[this.position]?.isDeleted) {
        this.position++;
        continue;
      }
      const result = this.results[this.position] ?? {};
      const document = Buffer.isBuffer(result) ? result : encode(result);
      bytes += document.length;
      if (batch.length > 0 && bytes > MAX_BATCH_BYTES) break;
      batch.push(document);
      this.position++;
    }
    return batch;
  }
}

/** The open cursors: results that clients haven't fetched yet. */
export class Cursors {
  private readonly open = new Map<number, Cursor>();
  private lastId = 0;

  /** Returns the first batch and keeps a cursor for the rest, unless `singleBatch` is set. */
  first(
    collection: string,
    results: Results,
    owner: string,
    { batchSize = FIRST_BATCH, singleBatch = false, sources = [] }: BatchOptions = {},
  ): Batch {
    const cursor = new Cursor(collection, results, sources, owner);
    const documents = cursor.take(batchSize);
    if (cursor.isAtEnd || singleBatch) return new Batch("firstBatch", documents, 0, collection);
    this.open.set(++this.lastId, cursor);
    return new Batch("firstBatch", documents, this.lastId, collection);
  }

  next(id: number, owner: string, batchSize = Number.POSITIVE_INFINITY): Batch {
    const cursor = this.open.get(id);
    if (!cursor || cursor.owner !== owner) {
      throw new DatabaseError("CursorNotFound", `cursor id ${id} not found`);
    }
    const documents = cursor.take(batchSize);
    if (cursor.isAtEnd) this.open.delete(id);
    return new Batch("nextBatch", documents, cursor.isAtEnd ? 0 : id, cursor.collection);
  }

  /** Returns whether the cursor existed and belonged to `owner`. */
  close(id: number, owner: string): boolean {
    return this.open.get(id)?.owner === owner && this.open.delete(id);
  }

  closeIdle(): void {
    for (const [id, { lastUse }] of this.open) {
      if (now() - lastUse > MAX_IDLE_MS) this.open.delete(id);
    }
  }
}
