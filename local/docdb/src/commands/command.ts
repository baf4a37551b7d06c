import type { Accounts } from "../access/accounts.ts";
import type { Identity, Right } from "../access/identity.ts";
import { DatabaseError } from "../errors.ts";
import type { Catalog } from "../storage/catalog.ts";
import type { Collection } from "../storage/collection.ts";
import type { Document } from "../values/value.ts";
import type { Batch, Cursors } from "./cursors.ts";
import type { FailPoint } from "./failPoint.ts";
import type { Profiler } from "./profiler.ts";
import { collectionOf, fullNameOf, type Request } from "./request.ts";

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
