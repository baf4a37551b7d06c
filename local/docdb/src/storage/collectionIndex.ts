import { compileFilter, type Filter } from "../query/filter.ts";
import { withoutCase } from "../values/collation.ts";
import { entriesOf } from "../values/entries.ts";
import { EMPTY_ARRAY_KEY, keyOf } from "../values/keys.ts";
import { type Path, pathFrom, someValueAt } from "../values/paths.ts";
import { type Document, fieldOf, type Value } from "../values/value.ts";
import { type Condition, conditionsOf } from "./implication.ts";
import { ID_INDEX, type IndexDefinition } from "./indexDefinition.ts";
import { SortedKeys } from "./sortedKeys.ts";
import type { StoredDocument } from "./storedDocument.ts";

/** Finds documents by the values of some fields, joined to one key. Arrays give a key per element. */
export class CollectionIndex {
  readonly definition: IndexDefinition;
  /** The names of the indexed fields, in order. */
  readonly fields: readonly string[];
  readonly isUnique: boolean;
  readonly ignoresCase: boolean;
  /** True once an array has given a document several keys. */
  hasSeveralKeys = false;

  /** The top-level fields that the index reads, including those in its partial filter. */
  readonly fieldsRead: ReadonlySet<string>;
  /** Those of a partial index. A query can use the index only if it implies all of them. */
  readonly conditions: readonly Condition[];

  private readonly paths: readonly Path[];
  /** The filter of a partial index. */
  private readonly filter: Filter | undefined;
  private readonly documents = new Map<string, StoredDocument | Set<StoredDocument>>();
  /** The keys in order, made when a range or a sort order first needs them. */
  private sortedKeys: SortedKeys | undefined;

  constructor(definition: IndexDefinition) {
    this.definition = definition;
    this.fields = Object.keys(definition.key);
    this.paths = this.fields.map(pathFrom);
    this.ignoresCase = definition.collation !== undefined;
    this.isUnique = definition.unique === true || definition.name === ID_INDEX.name;
    const { partialFilterExpression: filter } = definition;
    this.filter = filter && compileFilter(filter);
    this.conditions = filter ? conditionsOf(filter) : [];
    const names = [...this.fields, ...this.conditions.map(({ name }) => name)];
    this.fieldsRead = new Set(names.map((name) => pathFrom(name)[0] ?? ""));
  }

  /** A document's index keys. Empty if a sparse or partial index excludes the document. */
  keysOf(document: Document): string[] {
    if (this.filter && !this.filter(document)) return [];
    if (
      this.definition.sparse &&
      !this.paths.some((path) => someValueAt(document, path, isPresent))
    ) {
      return [];
    }
    const plainKey = this.plainKeyOf(document);
    if (plainKey !== undefined) return [plainKey];
    const entries = entriesOf(this.ignoresCase ? withoutCase(document) : document, this.paths);
    this.hasSeveralKeys ||= entries.length > 1;
    return [...new Set(entries.map(joinedKey))];
  }

  /** Fast path for top-level fields without arrays. Returns undefined in any other case. */
  private plainKeyOf(document: Document): string | undefined {
    let key = "";
    for (const path of this.paths) {
      const value = fieldOf(document, path[0] ?? "");
      if (path.length > 1 || Array.isArray(value)) return undefined;
      key += keyOf(this.ignoresCase ? withoutCase(value) : value);
    }
    return key;
  }

  /** For a unique index: the first of `keys` that already belongs to another document. */
  takenKey(keys: string[], self?: StoredDocument): string | undefined {
    return keys.find((key) => {
      const owner = this.documents.get(key);
      return owner !== undefined && owner !== self;
    });
  }

  /** The values, field by field, that make up one of a document's keys. */
  valuesBehind(key: string, document: Document): Document {
    const values = entriesOf(document, this.paths).find((entry) => joinedKey(entry) === key) ?? [];
    return Object.fromEntries(this.fields.map((name, i) => [name, values[i] ?? null]));
  }

  /** Adds a document under its keys. For a unique index, the caller must check for duplicates first. */
  add(keys: string[], document: StoredDocument): void {
    for (const key of keys) {
      const present = this.isUnique ? undefined : this.documents.get(key);
      if (present === undefined) {
        this.documents.set(key, document);
        this.sortedKeys?.add(key);
      } else if (present instanceof Set) {
        present.add(document);
      } else if (present !== document) {
        this.documents.set(key, new Set([present, document]));
      }
    }
  }

  remove(keys: string[], document: StoredDocument): void {
    for (const key of keys) {
      const present = this.documents.get(key);
      if (present instanceof Set) present.delete(document);
      if (present === document || (present instanceof Set && present.size === 0)) {
        this.documents.delete(key);
        this.sortedKeys?.delete(key);
      }
    }
  }

  /** All documents in insertion order. Only valid for a unique index. */
  get all(): Iterable<StoredDocument> {
    return this.documents.values() as Iterable<StoredDocument>;
  }

  get size(): number {
    return this.documents.size;
  }

  withKey(key: string): Iterable<StoredDocument> {
    const present = this.documents.get(key);
    if (present === undefined) return [];
    return present instanceof Set ? present : [present];
  }

  /** The documents with keys from `from` (inclusive) to `until` (exclusive), in key order. */
  *between(from: string, until: string, descending: boolean): Generator<StoredDocument> {
    const keys = (this.sortedKeys ??= new SortedKeys(this.documents.keys()));
    const range = descending ? keys.descending(from, until) : keys.ascending(from, until);
    for (const key of range) yield* this.withKey(key);
  }
}

function isPresent(value: Value): boolean {
  return value !== undefined;
}

function joinedKey(values: Value[]): string {
  return values.map((value) => (value === undefined ? EMPTY_ARRAY_KEY : keyOf(value))).join("");
}
