/** Tells which documents a request has changed, and undoes the changes before the next request. */
import mongoose, { type mongo } from "mongoose";

const WRITES = /^(?:insert|update|replace|delete|findOneAnd|bulkWrite)/u;

type StoredDocument = mongo.WithId<mongo.Document>;

export interface Change {
  collection: string;
  id: string;
  isNew: boolean;
  /** The document as JSON; empty if it was deleted. */
  json: string;
}

export interface DatabaseWatch {
  /** Restores the state in which the watch began, and returns what had changed. */
  undo(): Promise<Change[]>;
  stop(): void;
}

/** The driver's own collection: calls on it aren't reported to mongoose's `debug` listener. */
function collection(name: string): mongo.Collection {
  return mongoose.connection.getClient().db().collection(name);
}

async function read(name: string): Promise<Map<string, StoredDocument>> {
  const documents = await collection(name).find().toArray();
  return new Map(documents.map((document) => [String(document._id), document]));
}

async function readAll(): Promise<Map<string, Map<string, StoredDocument>>> {
  const names = (await mongoose.connection.listCollections()).map(({ name }) => name);
  return new Map(await Promise.all(names.map(async (name) => [name, await read(name)] as const)));
}

export async function allDocumentIds(): Promise<Set<string>> {
  return new Set([...(await readAll()).values()].flatMap((documents) => [...documents.keys()]));
}

async function restore(name: string, before: Map<string, StoredDocument>): Promise<Change[]> {
  const after = await read(name);
  const changes = [...new Set([...before.keys(), ...after.keys()])].flatMap((id) => {
    const json = JSON.stringify(after.get(id)) ?? "";
    const isSame = json === JSON.stringify(before.get(id));
    return isSame ? [] : [{ collection: name, id, isNew: !before.has(id), json }];
  });
  const changed = changes.flatMap(({ id }) => after.get(id)?._id ?? []);
  const originals = changes.flatMap(({ id }) => before.get(id) ?? []);
  if (changed.length > 0) await collection(name).deleteMany({ _id: { $in: changed } });
  if (originals.length > 0) await collection(name).insertMany(originals);
  return changes;
}

export async function watchDatabase(): Promise<DatabaseWatch> {
  const original = await readAll();
  // Only the collections that were written are compared: reading all of them would take most of the time.
  const written = new Set<string>();
  mongoose.set("debug", (name: string, method: string) => {
    if (WRITES.test(method)) written.add(name);
  });
  return {
    async undo() {
      const names = [...written];
      written.clear();
      const restored = names.map((name) => restore(name, original.get(name) ?? new Map()));
      return (await Promise.all(restored)).flat();
    },
    stop: () => mongoose.set("debug", false),
  };
}
