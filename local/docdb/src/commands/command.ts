import type { Accounts } from "../access/accounts.ts";
import type { Identity, Right } from "../access/identity.ts";
import { DatabaseError } from "../errors.ts";
import type { Catalog } from "../storage/catalog.ts";
import type { Collection } from "../storage/collection.ts";
import { asText } from "../values/fields.ts";
import type { Document } from "../values/value.ts";
import type { Batch, Cursors } from "./cursors.ts";
import type { FailPoint } from "./failPoint.ts";

/** What a client asks, as `{find: "employees", filter: …, $db: "quorvex"}`. */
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
  /** How it came, if that was by itself. */
  bytes?: Buffer;
}

/** What there is of everything once in a server. */
export interface Server {
  catalog: Catalog;
  accounts: Accounts;
  cursors: Cursors;
  failPoint: FailPoint;
  onUnauthorized?: (message: string) => void;
}

export interface Context extends Server {
  request: Request;
  identity: Identity;
  /** Ends the command when the time that the client gave it is up. */
  checkTime: () => void;
}

/**
 * A command runs from beginning to end before the next one begins, so none ever sees another's work half
 * done: a conditional update or an upsert needs no lock.
 */
export interface Command {
  /** The fields it understands, beside its name and those that every command may have; or all. */
  fields: readonly string[] | "any";
  /** What the client must be allowed to do. */
  rights(request: Request): Right[];
  run(context: Context): Document | Batch;
}

/** The name of the collection that a command is about, which stands beside the command's name. */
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

/** The collection that a command writes to. If there is none yet it is made, where that is wanted. */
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
