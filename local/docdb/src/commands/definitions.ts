/*
 * Implements the commands that create, change, list and drop collections, views and indexes,
 * gathered in one record keyed by command name. Each `run` works out its target from the request
 * and acts on the catalog or on a collection taken from it. Input is parsed before the catalog is
 * changed, so a rejected view or index definition leaves nothing half made. The two listings reply
 * through a cursor that belongs to the calling user, while the others return a plain document.
 */
import { DatabaseError } from "../errors.ts";
import { compileFilter } from "../query/filter.ts";
import { compilePipeline } from "../query/pipeline.ts";
import type { View } from "../storage/catalog.ts";
import type { Collection } from "../storage/collection.ts";
import { ID_INDEX, indexDefinitionFrom } from "../storage/indexDefinition.ts";
import { equal } from "../values/compare.ts";
import { asDocument, asDocuments, asText } from "../values/fields.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";
import {
  collectionToWrite,
  type Command,
  type Context,
  needs,
  needsOnDatabase,
} from "./command.ts";
import { PROFILE } from "./profiler.ts";
import { fullNameOf } from "./request.ts";

/**
 * Builds the view from the request alone. With `collMod`, nothing is carried over from the old
 * definition: an omitted `pipeline` becomes an empty one, and `viewOn` has to be given again.
 */
function viewFrom({ viewOn, pipeline }: Document): View {
  const stages = asDocuments("pipeline", pipeline ?? []);
  compilePipeline(stages); // validates the pipeline now instead of on each read
  return { viewOn: asText("viewOn", viewOn), pipeline: stages };
}

/**
 * For index commands that make no sense without a collection. `createIndexes` goes through
 * `collectionToWrite` instead, as it may create one.
 */
function existingCollection({ catalog, request }: Context): Collection {
  const name = fullNameOf(request);
  const collection = catalog.collection(name);
  if (collection) return collection;
  throw new DatabaseError("NamespaceNotFound", `ns does not exist: ${name}`);
}

/** Only the profiler's collection can be capped: it is read and dropped long before it is full. */
const create: Command = {
  fields: ["viewOn", "pipeline", "capped", "size"],
  rights: needs("createCollection"),
  run({ catalog, request }) {
    const name = fullNameOf(request);
    // Tests for the presence of the field, not its value, so `capped: false` is refused too. For
    // the profiler's collection the field is accepted but has no effect, since only the name
    // reaches `createCollection`.
    if ("capped" in request.body && request.body["create"] !== PROFILE) {
      throw new DatabaseError("NotImplemented", "capped collections are not supported");
    }
    if ("viewOn" in request.body) catalog.createView(name, viewFrom(request.body));
    else catalog.createCollection(name);
    return {};
  },
};

/** Replaces a view's pipeline. */
const collMod: Command = {
  fields: ["viewOn", "pipeline"],
  rights: needs("collMod"),
  run({ catalog, request }) {
    const name = fullNameOf(request);
    if (!catalog.view(name)) throw new DatabaseError("NamespaceNotFound", `no such view: ${name}`);
    catalog.changeView(name, viewFrom(request.body));
    return {};
  },
};

const drop: Command = {
  fields: [],
  rights: needs("dropCollection"),
  run({ catalog, request }) {
    const name = fullNameOf(request);
    if (!catalog.drop(name)) throw new DatabaseError("NamespaceNotFound", "ns not found");
    return { ns: name };
  },
};

/** Keeps the database's users and roles. */
const dropDatabase: Command = {
  fields: [],
  rights: needsOnDatabase("dropDatabase"),
  run({ catalog, request: { database } }) {
    // Names from `contentsOf` lack the database prefix, which `drop` needs. In a database "shop",
    // "orders" is dropped as "shop.orders", while "system.profile" stays along with the other
    // `system.` collections.
    for (const { name } of catalog.contentsOf(database)) {
      if (!name.startsWith("system.")) catalog.drop(`${database}.${name}`);
    }
    return { dropped: database };
  },
};

const listCollections: Command = {
  fields: ["filter", "nameOnly", "authorizedCollections", "cursor"],
  rights: needsOnDatabase("listCollections"),
  run({ catalog, cursors, identity, request: { database, body } }) {
    const filter = compileFilter(asDocument("filter", body["filter"] ?? {}));
    const all = catalog.contentsOf(database).map(({ name, view }): Document =>
      view
        ? { name, type: "view", options: { ...view }, info: { readOnly: true } }
        : {
            name,
            type: "collection",
            options: {},
            info: { readOnly: false },
            idIndex: { ...ID_INDEX },
          },
    );
    // The filter sees the full entry before `nameOnly` trims it, so a filter on `options` or
    // `info` works even when the reply holds only names and types.
    const listed = all
      .filter((entry) => filter(entry))
      .map(({ name, type, ...rest }) =>
        body["nameOnly"] === true ? { name, type } : { name, type, ...rest },
      );
    // No batch size is passed on, so the first batch has at most 101 entries and `getMore` fetches
    // the rest.
    return cursors.first(`${database}.$cmd.listCollections`, listed, identity.userId);
  },
};

const createIndexes: Command = {
  fields: ["indexes"],
  rights: needs("createIndex"),
  run(context) {
    const { body } = context.request;
    // Converts all definitions before the collection is looked up or created, so a malformed one
    // doesn't leave a new, empty collection behind.
    const definitions = asDocuments("indexes", body["indexes"]).map(indexDefinitionFrom);
    // Has to come before the next call, which creates a missing collection: afterwards it could no
    // longer be told whether the collection was there.
    const createdCollectionAutomatically = !collectionToWrite(context, false);
    const collection = collectionToWrite(context, true);
    const numIndexesBefore = collection.indexes.length;
    for (const definition of definitions) collection.createIndex(definition);
    return {
      numIndexesBefore,
      numIndexesAfter: collection.indexes.length,
      createdCollectionAutomatically,
    };
  },
};

const listIndexes: Command = {
  fields: ["cursor"],
  rights: needs("listIndexes"),
  run(context) {
    const { indexes, name } = existingCollection(context);
    const definitions = indexes.map(({ definition }): Document => ({ ...definition }));
    return context.cursors.first(name, definitions, context.identity.userId);
  },
};

/** Drops one index, by name or key, a list of them, or with "*" all but that of `_id`. */
const dropIndexes: Command = {
  fields: ["index"],
  rights: needs("dropIndex"),
  run(context) {
    const collection = existingCollection(context);
    const { index } = context.request.body;
    const nIndexesWas = collection.indexes.length;
    if (index === "*") {
      // This accepts the `_id` index as well, so sparing it is up to `Collection.dropIndexes`.
      collection.dropIndexes(() => true);
      return { nIndexesWas };
    }
    // Resolves every name before dropping anything: if the second of two indexes is unknown, the
    // first one is kept too.
    const names = (Array.isArray(index) ? index : [index]).map((one) => indexName(collection, one));
    collection.dropIndexes(({ name }) => names.includes(name));
    return { nIndexesWas };
  },
};

/**
 * Finds an index by its key if `wanted` is a document, and by its name otherwise. A missing
 * `index` field matches nothing and so ends in `IndexNotFound`.
 */
function indexName({ indexes }: Collection, wanted: Value): string {
  const found = indexes.find(({ definition }) =>
    isDocument(wanted) ? equal(definition.key, wanted) : definition.name === wanted,
  );
  if (!found) {
    throw new DatabaseError(
      "IndexNotFound",
      `index not found with name [${typeof wanted === "string" ? wanted : JSON.stringify(wanted)}]`,
    );
  }
  const { name } = found.definition;
  // Checked on the index that was found, so asking by key is refused just as asking by name is.
  if (name === ID_INDEX.name) throw new DatabaseError("InvalidOptions", "cannot drop _id index");
  return name;
}

export const definitionCommands = {
  create,
  collMod,
  drop,
  dropDatabase,
  listCollections,
  createIndexes,
  listIndexes,
  dropIndexes,
};
