/*
 * Keeps one collection's documents in memory, with the `_id` index as the primary store and the
 * secondary indexes pointing to the same stored objects. Insert and replace first work out index
 * keys, look for duplicates and check the size, then file the document and report its bytes to the
 * change log. Journal replay takes another path: `restore` and `forget` touch only the `_id` index
 * and log nothing, and `buildIndex` then fills the secondary indexes from it. Nothing here commits
 * the log.
 */
import { ObjectId } from "bson";
import { DatabaseError } from "../errors.ts";
import { decodeFields, encode, MAX_DOCUMENT_BYTES } from "../values/codec.ts";
import { keyOf } from "../values/keys.ts";
import { typeNameOf } from "../values/types.ts";
import { type Document, Kind, kindOf, type Value } from "../values/value.ts";
import type { Changes } from "./changeLog.ts";
import { CollectionIndex } from "./collectionIndex.ts";
import { ID_INDEX, type IndexDefinition, isSameIndex } from "./indexDefinition.ts";
import { StoredDocument } from "./storedDocument.ts";

/**
 * The documents of one collection with their indexes. A write is checked in full before it changes
 * anything, so a refused one leaves no trace.
 */
export class Collection {
  /** With the database in front: "quorvex.employees". */
  readonly name: string;
  /** Whether unsorted queries give their results in reverse. */
  readonly isReversed: boolean;
  readonly byId = new CollectionIndex(ID_INDEX);
  private readonly log: Changes;
  /**
   * The secondary indexes, without the `_id` index. Each must hold the current keys of all
   * documents, so every write has to update them together with `byId`.
   */
  private others: CollectionIndex[] = [];

  constructor(name: string, log: Changes, isReversed: boolean) {
    this.name = name;
    this.log = log;
    this.isReversed = isReversed;
  }

  /**
   * A document has exactly one key in the `_id` index, so the number of keys is the number of
   * documents.
   */
  get size(): number {
    return this.byId.size;
  }

  get indexes(): CollectionIndex[] {
    return [this.byId, ...this.others];
  }

  /** The collection's metadata for the journal: its index definitions. */
  get definition(): Document {
    // The `_id` index is left out because every collection creates it by itself.
    return { indexes: this.others.map(({ definition }) => ({ ...definition })) };
  }

  logDefinition(): void {
    this.log.define(this.name, this.definition);
  }

  /**
   * The index is unique, so there is at most one document to take; an unknown id gives undefined.
   */
  withId(id: Value): StoredDocument | undefined {
    const [document] = this.byId.withKey(keyOf(id));
    return document;
  }

  /** Adds a document. `received` is its original BSON, if available, which avoids encoding it again. */
  insert(document: Document, received?: Buffer): void {
    const id = this.checkedIdKey(document);
    // The keys for all indexes are worked out and checked before the first `add`. A clash in the
    // last index therefore leaves the earlier ones untouched.
    const filings = this.others.map((index) => {
      const keys = index.keysOf(document);
      this.refuseTaken(index, keys, document);
      return { index, keys };
    });
    const bytes = received ?? encode(document);
    if (bytes.length > MAX_DOCUMENT_BYTES) {
      throw new DatabaseError(
        "BSONObjectTooLarge",
        `object to insert too large. size in bytes: ${bytes.length}, max size: ${MAX_DOCUMENT_BYTES}`,
      );
    }
    const stored = new StoredDocument(id, bytes, document);
    this.byId.add([id], stored);
    for (const { index, keys } of filings) index.add(keys, stored);
    this.log.put(this.name, bytes);
  }

  /** Gives a stored document new content; its `_id` has to be the same. */
  replace(stored: StoredDocument, document: Document): void {
    const old = stored.content;
    // Collects the index changes without applying them, since a later index or the size check can
    // still refuse the write.
    const moves = [];
    for (const index of this.others) {
      if (!hasChanged(index.fieldsRead, old, document)) continue;
      const from = index.keysOf(old);
      const to = index.keysOf(document);
      // The document itself is passed along, so keys that it keeps don't count as duplicates.
      this.refuseTaken(index, to, document, stored);
      moves.push({ index, from, to });
    }
    const bytes = encode(document);
    if (bytes.length > MAX_DOCUMENT_BYTES) {
      throw new DatabaseError(
        17419,
        `Resulting document after update is larger than ${MAX_DOCUMENT_BYTES}`,
      );
    }
    // Removing has to come before adding, as the two key lists can overlap. When an array goes
    // from [1, 2] to [2, 3], adding first would let the removal delete the key for 2 again.
    for (const { index, from, to } of moves) {
      index.remove(from, stored);
      index.add(to, stored);
    }
    // The stored object stays the same, so `byId` and the skipped indexes remain correct without
    // being touched.
    stored.replace(bytes, document);
    this.log.put(this.name, bytes);
  }

  remove(stored: StoredDocument): void {
    const { content } = stored;
    stored.isDeleted = true;
    this.byId.remove([stored.id], stored);
    // The keys are not kept anywhere but worked out again from the content, which must be the
    // content they were filed under.
    for (const index of this.others) index.remove(index.keysOf(content), stored);
    this.log.remove(this.name, { _id: content["_id"] });
  }

  /** Loads a document during journal replay, before the secondary indexes are built. */
  restore(id: string, bytes: Buffer): void {
    // A later entry for the same id overwrites the earlier one, so the last content in the journal
    // wins.
    const [present] = this.byId.withKey(id);
    if (present) present.replace(bytes);
    else this.byId.add([id], new StoredDocument(id, bytes));
  }

  /** Removes a document during journal replay. */
  forget(id: string): void {
    const [present] = this.byId.withKey(id);
    if (present) this.byId.remove([id], present);
  }

  /** Builds an index unless the same index already exists. Returns whether it was created. */
  createIndex(definition: IndexDefinition): boolean {
    // Includes the `_id` index, so a request that repeats it or takes its name is compared too.
    const others = this.indexes.map((index) => index.definition);
    const namesake = others.find(({ name }) => name === definition.name);
    if (namesake) {
      if (!isSameIndex(namesake, definition)) {
        throw new DatabaseError(
          "IndexKeySpecsConflict",
          `An existing index has the same name as the requested index. ${shownBoth(definition, namesake)}`,
        );
      }
      // Asking for an identical index again changes nothing and logs nothing.
      if (isSameExpiry(namesake, definition)) return false;
      throw new DatabaseError(
        "IndexOptionsConflict",
        `An equivalent index already exists with the same name but different options. ${shownBoth(definition, namesake)}`,
      );
    }
    const twin = others.find((other) => isSameIndex(other, definition));
    if (twin) {
      throw new DatabaseError(
        "IndexOptionsConflict",
        `Index already exists with a different name: ${twin.name}`,
      );
    }
    this.buildIndex(definition);
    this.logDefinition();
    return true;
  }

  /**
   * Doesn't log the definition; `createIndex` does so afterwards.
   */
  buildIndex(definition: IndexDefinition): void {
    const index = new CollectionIndex(definition);
    const fields = index.fieldsRead;
    for (const stored of this.byId.all) {
      // A document that isn't decoded yet gets only the fields that the index reads, which is
      // enough for its keys and for a duplicate key error.
      const document = stored.decodedContent ?? decodeFields(stored.bytes, fields);
      const keys = index.keysOf(document);
      this.refuseTaken(index, keys, document);
      index.add(keys, stored);
    }
    // The index joins the collection only once it is complete. If a duplicate stops the loop, the
    // collection keeps its old indexes.
    this.others.push(index);
  }

  /**
   * The test sees only secondary indexes, so the `_id` index can't be dropped.
   */
  dropIndexes(isDropped: (definition: IndexDefinition) => boolean): void {
    this.others = this.others.filter(({ definition }) => !isDropped(definition));
    this.logDefinition();
  }

  /**
   * Returns the key under which the document is filed in `byId`, after making sure that it is
   * free.
   */
  private checkedIdKey(document: Document): string {
    const id = document["_id"];
    const kind = kindOf(id);
    if (kind === Kind.array || kind === Kind.regularExpression) {
      throw new DatabaseError(
        "InvalidIdField",
        `The '_id' value cannot be of type ${typeNameOf(id)}`,
      );
    }
    const key = keyOf(id);
    this.refuseTaken(this.byId, [key], document);
    return key;
  }

  private refuseTaken(
    index: CollectionIndex,
    keys: string[],
    document: Document,
    self?: StoredDocument,
  ): void {
    // An empty key list, as for a document that a sparse or partial index excludes, never clashes.
    const taken = index.isUnique ? index.takenKey(keys, self) : undefined;
    // The error names the clashing element, not the whole array: if 2 is taken, `{tags: [1, 2]}`
    // reports `{tags: 2}`.
    if (taken !== undefined) throw this.duplicateKey(index, index.valuesBehind(taken, document));
  }

  /** Clients read the clashing fields from `keyPattern` and `keyValue`, and some from the message. */
  private duplicateKey({ definition }: CollectionIndex, values: Document): DatabaseError {
    const shown = Object.entries(values).map(
      ([name, value]) => `${name}: ${shownInMessage(value)}`,
    );
    return new DatabaseError(
      "DuplicateKey",
      `E11000 duplicate key error collection: ${this.name} index: ${definition.name} dup key: { ${shown.join(", ")} }`,
      { keyPattern: definition.key, keyValue: values },
    );
  }
}

/** Comparing by identity is enough, because an update shares unchanged values with the old document. */
function hasChanged(fields: ReadonlySet<string>, old: Document, document: Document): boolean {
  // These are top-level names, so an index on "a.b" compares the whole of "a". A needless
  // difference only costs working out the keys again, whereas a missed one would leave old keys in
  // the index.
  for (const name of fields) {
    if (old[name] !== document[name]) return true;
  }
  return false;
}

function isSameExpiry(a: IndexDefinition, b: IndexDefinition): boolean {
  return a.expireAfterSeconds === b.expireAfterSeconds;
}

function shownBoth(requested: IndexDefinition, existing: IndexDefinition): string {
  return `Requested index: ${JSON.stringify(requested)}, existing index: ${JSON.stringify(existing)}`;
}

/**
 * Gives strings, ids and dates a shell-like form, so the email "x" appears as `email: "x"`; other
 * values are shown as JSON.
 */
function shownInMessage(value: Value): string {
  if (typeof value === "string") return `"${value}"`;
  if (value instanceof ObjectId) return `ObjectId('${value.toHexString()}')`;
  if (value instanceof Date) return `new Date(${value.getTime()})`;
  return JSON.stringify(value);
}
