/*
 * Keeps collections and views in memory and reports each change of them to a log, which either
 * does nothing lasting or is a journal in a folder. Opening with a folder first replays the
 * journal through `restore`, which rebuilds the maps, and only then installs the journal as the
 * log. Changes made later flow from the collections through `changes` to that log. When the
 * journal is rewritten, `writeTo` produces the current state in the form that `restore` reads.
 */
import { DatabaseError } from "../errors.ts";
import { decodeFields } from "../values/codec.ts";
import { asDocuments, asText } from "../values/fields.ts";
import { keyOf } from "../values/keys.ts";
import type { Document } from "../values/value.ts";
import { type ChangeLog, type Changes, memoryOnly } from "./changeLog.ts";
import { Collection } from "./collection.ts";
import { indexDefinitionFrom } from "./indexDefinition.ts";
import { Journal, type JournaledState } from "./journal.ts";

/** A read-only collection that is computed from another collection on each read. */
export interface View {
  viewOn: string;
  pipeline: Document[];
}

const MAX_NAME_BYTES = 255;

/** Documents per journal record when the journal is rewritten. */
const DOCUMENTS_A_RECORD = 1000;

/** All collections and views of all databases, by full name: "quorvex.employees". */
export class Catalog implements JournaledState {
  /**
   * A name is in `collections` or in `views`, never in both: refuseExisting checks both maps
   * before either gets a new name.
   */
  private readonly collections = new Map<string, Collection>();
  private readonly views = new Map<string, View>();
  private log: ChangeLog = memoryOnly;
  private readonly isReversed: boolean;

  /** Forwards to `this.log`, because collections are restored before the journal is assigned to it. */
  private readonly changes: Changes = {
    put: (collection, document) => this.log.put(collection, document),
    remove: (collection, id) => this.log.remove(collection, id),
    define: (name, definition) => this.log.define(name, definition),
  };

  private constructor(isReversed: boolean) {
    this.isReversed = isReversed;
  }

  /** With a folder, data is persisted there. Without one, it is kept in memory only. */
  static async open(folder: string | undefined, isReversed: boolean): Promise<Catalog> {
    const catalog = new Catalog(isReversed);
    // Until this assignment the log is still memoryOnly, so what is replayed isn't written to the
    // journal a second time.
    if (folder !== undefined) catalog.log = await Journal.open(folder, catalog);
    return catalog;
  }

  get allCollections(): Iterable<Collection> {
    return this.collections.values();
  }

  collection(name: string): Collection | undefined {
    return this.collections.get(name);
  }

  view(name: string): View | undefined {
    return this.views.get(name);
  }

  /** Returns the collection, creating it if it doesn't exist. */
  collectionFor(name: string): Collection {
    // For the name of a view this throws, since createCollection refuses names that are taken.
    return this.collections.get(name) ?? this.createCollection(name);
  }

  createCollection(name: string): Collection {
    this.refuseExisting(name);
    const collection = this.addCollection(name);
    // Logged here and not in addCollection, because `restore` also uses that method for
    // definitions that come from the journal.
    collection.logDefinition();
    return collection;
  }

  createView(name: string, view: View): void {
    this.refuseExisting(name);
    this.changeView(name, view);
  }

  /**
   * Replaces the view without checking the name, so it also serves for an existing view;
   * createView makes the check first.
   */
  changeView(name: string, view: View): void {
    this.views.set(name, view);
    this.log.define(name, { ...view });
  }

  /** Returns whether the collection or view existed. */
  drop(name: string): boolean {
    const existed = this.collections.delete(name) || this.views.delete(name);
    // An undefined definition marks the removal, and `restore` reads it that way.
    if (existed) this.log.define(name, undefined);
    return existed;
  }

  /** The collections and views of one database, named without the database prefix. */
  contentsOf(database: string): { name: string; collection?: Collection; view?: View }[] {
    // The dot belongs to the prefix, so `shop` doesn't also list the contents of `shop2`.
    const prefix = `${database}.`;
    const entries = [
      ...[...this.collections].map(([name, collection]) => ({ name, collection })),
      ...[...this.views].map(([name, view]) => ({ name, view })),
    ];
    return entries
      .filter(({ name }) => name.startsWith(prefix))
      .map((entry) => ({ ...entry, name: entry.name.slice(prefix.length) }));
  }

  commit(): void {
    this.log.commit();
  }

  close(): void {
    this.log.close();
  }

  restore(replay: (changes: Changes) => void): void {
    // Holds the latest index list of each collection. The indexes are built once after the replay,
    // so outdated definitions cost nothing and documents are already in place.
    const indexes = new Map<string, Document[]>();
    replay({
      put: (name, document) => {
        // Decodes only the `_id`, as the key needs no other field and the document is kept in its
        // encoded form.
        const id = keyOf(decodeFields(document, idOnly)["_id"]);
        this.collections.get(name)?.restore(id, document);
      },
      remove: (name, id) => this.collections.get(name)?.forget(keyOf(id["_id"])),
      define: (name, definition) => {
        if (!definition) {
          this.collections.delete(name);
          this.views.delete(name);
        } else if ("viewOn" in definition) {
          this.views.set(name, {
            viewOn: asText("viewOn", definition["viewOn"]),
            pipeline: asDocuments("pipeline", definition["pipeline"]),
          });
        } else {
          // A repeated definition must not replace the collection, or the documents restored so
          // far would be lost. Only its index list is renewed.
          if (!this.collections.has(name)) this.addCollection(name);
          indexes.set(name, asDocuments("indexes", definition["indexes"]));
        }
      },
    });
    // Goes by the collections that are left, so the index lists of dropped ones are ignored.
    for (const collection of this.collections.values()) {
      for (const definition of indexes.get(collection.name) ?? []) {
        collection.buildIndex(indexDefinitionFrom(definition));
      }
    }
  }

  sizeInBytes(): number {
    let size = 0;
    for (const collection of this.collections.values()) {
      // Counts the encoded documents only, without indexes, views or definitions.
      for (const { bytes } of collection.byId.all) size += bytes.length;
    }
    return size;
  }

  writeTo(changes: Changes, endRecord: () => void): void {
    for (const [name, view] of this.views) changes.define(name, { ...view });
    let count = 0;
    for (const [name, collection] of this.collections) {
      // The definition has to come before the documents, because `restore` skips documents of a
      // collection it doesn't know yet.
      changes.define(name, collection.definition);
      for (const { bytes } of collection.byId.all) {
        changes.put(name, bytes);
        // The count runs on across collections: with 700 documents in the first and 800 in the
        // second, the record ends after the 300th of the second. The last 500 are left to the
        // caller to finish.
        if (++count % DOCUMENTS_A_RECORD === 0) endRecord();
      }
    }
  }

  private addCollection(name: string): Collection {
    const collection = new Collection(name, this.changes, this.isReversed);
    this.collections.set(name, collection);
    return collection;
  }

  private refuseExisting(name: string): void {
    if (this.views.has(name) || this.collections.has(name)) {
      throw new DatabaseError("NamespaceExists", `Collection ${name} already exists.`);
    }
    // Cuts at the first dot only, so `shop.a.b` gives the collection `a.b`. Without a dot the
    // whole name is checked.
    const collection = name.slice(name.indexOf(".") + 1);
    // Refuses an empty name, a dot at either end, and `$` or a null character anywhere.
    const isValid = /^[^.$\0][^$\0]*$/.test(collection) && !collection.endsWith(".");
    // The limit applies to the full name with its database, in UTF-8 bytes, so an `é` counts as
    // two.
    if (!isValid || Buffer.byteLength(name) > MAX_NAME_BYTES) {
      throw new DatabaseError("InvalidNamespace", `Invalid namespace specified '${name}'`);
    }
  }
}

const idOnly = new Set(["_id"]);
