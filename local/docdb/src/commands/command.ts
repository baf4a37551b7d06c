import type { Accounts } from "../access/accounts.ts";
import type { Identity, Right } from "../access/identity.ts";
import { DatabaseError } from "../errors.ts";
import type { Catalog } from "../storage/catalog.ts";
import type { Collection } from "../storage/collection.ts";
import { asText } from "../values/fields.ts";
import type { Document } from "../values/value.ts";
import type { Batch, Cursors } from "./cursors.ts";
import type { FailPoint } from "./failPoint.ts";
import type { Profiler } from "./profiler.ts";

/** A client's command, such as `{find: "employees", filter: …, $db: "quorvex"}`. */
export interface Request {
  /** The name of the body's first field. */
  command: string;
  database: string;
  body: Document;
  /** The documents to insert. */
  documents: readonly ReceivedDocument[];
}

export interface ReceivedDocument {
  content: Document;
  /** The original BSON, if the document was sent separately from the command body. */
  bytes?: Buffer;
}

/** The state shared by all connections of a server. */
export interface Server {
  catalog: Catalog;
  accounts: Accounts;
  cursors: Cursors;
  failPoint: FailPoint;
  profiler: Profiler;
  onUnauthorized?: (message: string) => void;
}

export interface Context extends Server {
  request: Request;
  identity: Identity;
  /** Throws if the command has exceeded its `maxTimeMS`. */
  checkTime: () => void;
}

/**
 * Commands run one at a time and to completion, so each is atomic with respect to the others: a conditional
 * update or an upsert needs no lock.
 */
export interface Command {
  /** The fields that the command accepts, in addition to its name and the common fields. */
  fields: readonly string[] | "any";
  /** The rights that the client needs to run the command. */
  rights(request: Request): Right[];
  run(context: Context): Document | Batch;
}

/** The collection name, which is the value of the command field: `{find: "employees"}`. */
export function collectionOf({ command, body }: Request): string {
  return asText(command, body[command]);
}

/** The collection's name with the database in front. */
export function fullNameOf(request: Request): string {
  return `${request.database}.${collectionOf(request)}`;
}

/** The usual case: the command needs to be allowed one action on its collection. */
export function needs(action: string): Command["rights"] {
  return (request) => [{ action, database: request.database, collection: collectionOf(request) }];
}

export function needsOnDatabase(action: string): Command["rights"] {
  return ({ database }) => [{ action, database, collection: "" }];
}

/** The collection that a command writes to. If it doesn't exist and `creates` is true, it is created. */
export function collectionToWrite(context: Context, creates: true): Collection;
export function collectionToWrite(context: Context, creates: boolean): Collection | undefined;
export function collectionToWrite(
  { catalog, request }: Context,
  creates: boolean,
): Collection | undefined {
  const name = fullNameOf(request);
  const collection = catalog.collection(name);
  if (collection) return collection;
  if (catalog.view(name)) {
    throw new DatabaseError(
      "CommandNotSupportedOnView",
      `Namespace ${name} is a view, not a collection`,
    );
  }
  return creates ? catalog.createCollection(name) : undefined;
}
