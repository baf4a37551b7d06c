/*
 * Implements the commands that read documents and those that continue or close cursors. `find` and
 * `count` turn the request into a `Search` and run it directly on a collection, falling back to a
 * `Reader` pipeline for a view, while `distinct` and `aggregate` go through the `Reader` in either
 * case. `find` and `aggregate` hand their complete results to `cursors.first`, which sends one
 * batch and keeps the rest under the user's id for `getMore` and `killCursors`.
 */
import { fieldsOfProjection } from "../query/fieldsRead.ts";
import { compileProjection } from "../query/projection.ts";
import { search, type Search } from "../storage/search.ts";
import { ignoresCase } from "../values/collation.ts";
import { asCount, asDocument, asDocuments, asText } from "../values/fields.ts";
import { keyOf } from "../values/keys.ts";
import { pathFrom, someValueAt } from "../values/paths.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";
import { type Command, type Context, needs } from "./command.ts";
import { collectionOf, fullNameOf } from "./request.ts";
import type { Results, Sources } from "./cursors.ts";
import { Reader } from "./reader.ts";

function readerFor({ catalog, request, checkTime }: Context): Reader {
  const allowDiskUse = request.body["allowDiskUse"] === true;
  return new Reader(catalog, request.database, { checkTime, allowDiskUse });
}

/** Reads filter, sort, skip and limit from the request. `count` and `distinct` call the filter "query". */
function searchFrom({ request: { body }, checkTime }: Context, filterName: string): Search {
  const { [filterName]: filter, sort, skip, limit, allowDiskUse, collation } = body;
  return {
    filter: asDocument(filterName, filter ?? {}),
    sort: asDocument("sort", sort ?? {}),
    skip: asCount("skip", skip ?? 0),
    limit: asCount("limit", limit ?? 0),
    allowDiskUse: allowDiskUse === true,
    ignoresCase: ignoresCase(collation),
    checkTime,
  };
}

/** Converts a search to pipeline stages, because a view can only be read through a pipeline. */
function asPipeline({ filter, sort = {}, skip, limit }: Search): Document[] {
  // The order is that in which `splitPipeline` takes stages off again, so the `Reader` can push
  // them back down into a collection search. Skipping or limiting before the sort would also
  // change the result. A skip or limit of 0 means none, so its stage is left out.
  return [
    { $match: filter },
    ...(Object.keys(sort).length > 0 ? [{ $sort: sort }] : []),
    ...(skip ? [{ $skip: skip }] : []),
    ...(limit ? [{ $limit: limit }] : []),
  ];
}

/** Runs a search. Without a projection, stored documents are returned as their BSON bytes. */
function chosen(
  context: Context,
  wanted: Search,
  projection: Document,
): { results: Results; sources?: Sources } {
  const { catalog, request } = context;
  // An empty projection means the whole document, which spares decoding and encoding: the stored
  // bytes are sent as they are.
  const isWhole = Object.keys(projection).length === 0;
  const project = compileProjection(projection, "find");
  const collection = catalog.collection(fullNameOf(request));
  // A name that is neither a collection nor a view goes on to `search` with an undefined
  // collection.
  if (!collection && catalog.view(fullNameOf(request))) {
    const documents = readerFor(context).aggregate(collectionOf(request), asPipeline(wanted));
    return { results: isWhole ? documents : documents.map((document) => project(document)) };
  }
  // `wanted` is spread last so that its `fields`, if set, win over those of the projection.
  // `count` relies on this to ask for no fields.
  const { documents } = search(collection, {
    fields: fieldsOfProjection(projection),
    ...wanted,
  });
  const results = documents.map((stored) => (isWhole ? stored.bytes : project(stored.content)));
  // Results and sources have to stay in step, because the cursor looks up both by position to skip
  // documents deleted between batches. Results from a view have no sources and are all sent.
  return { results, sources: documents };
}

const find: Command = {
  fields: [
    "filter",
    "sort",
    "projection",
    "skip",
    "limit",
    "batchSize",
    "singleBatch",
    "allowDiskUse",
    "collation",
    "noCursorTimeout",
  ],
  rights: needs("find"),
  run(context) {
    const { request, cursors, identity } = context;
    const { projection, singleBatch } = request.body;
    const { results, sources } = chosen(
      context,
      searchFrom(context, "filter"),
      asDocument("projection", projection ?? {}),
    );
    return cursors.first(fullNameOf(request), results, identity.userId, {
      batchSize: batchSizeFrom(request.body),
      singleBatch: singleBatch === true,
      sources,
    });
  },
};

/**
 * Leaves a missing size undefined so that the cursors' own defaults apply: 101 documents for a
 * first batch, no limit on the count for later ones. A size of 0 is kept: the first batch is then
 * empty, and the cursor stays open if there are results.
 */
function batchSizeFrom({ batchSize }: Document): number | undefined {
  return batchSize === undefined ? undefined : asCount("batchSize", batchSize);
}

const count: Command = {
  fields: ["query", "skip", "limit"],
  rights: needs("find"),
  run(context) {
    const wanted = searchFrom(context, "query");
    const collection = context.catalog.collection(fullNameOf(context.request));
    // Without filter, skip and limit, the collection's size is the answer and no search is needed.
    // A view has no such size, so it is always read.
    const isWhole = Object.keys(wanted.filter).length === 0 && !wanted.skip && !wanted.limit;
    return {
      n:
        collection && isWhole
          ? collection.size
          : chosen(context, { ...wanted, fields: new Set() }, {}).results.length,
    };
  },
};

const distinct: Command = {
  fields: ["key", "query"],
  rights: needs("find"),
  run(context) {
    const { key, query } = context.request.body;
    const path = pathFrom(asText("key", key));
    const values = new Map<string, Value>();
    // Gathers array elements one by one, with `keyOf` deciding which values are the same:
    // documents with `["a", "b"]` and `["b", "c"]` yield "a", "b" and "c".
    const collect = (value: Value): boolean => {
      for (const item of Array.isArray(value) ? value : [value]) {
        if (item !== undefined) values.set(keyOf(item), item);
      }
      return false; // so that the search for further values goes on
    };
    // Projects the one path so that the search needs to read little else. `_id` has to be excluded
    // explicitly, unless the path starts there, because a projection includes it by default.
    const stages = [
      { $match: asDocument("query", query ?? {}) },
      { $project: { [path.join(".")]: 1, _id: path[0] === "_id" ? 1 : 0 } },
    ];
    for (const document of readerFor(context).aggregate(collectionOf(context.request), stages)) {
      someValueAt(document, path, collect);
    }
    return { values: [...values.values()] };
  },
};

const aggregate: Command = {
  fields: ["pipeline", "cursor", "allowDiskUse"],
  // Rights are needed on the joined collections too, otherwise a `$lookup` could show documents
  // that the user may not read directly.
  rights: (request) =>
    [collectionOf(request), ...collectionsJoinedBy(request.body["pipeline"])].map((collection) => ({
      action: "find",
      database: request.database,
      collection,
    })),
  run(context) {
    const { request, cursors, identity } = context;
    const { pipeline, cursor } = request.body;
    const results = readerFor(context).aggregate(
      collectionOf(request),
      asDocuments("pipeline", pipeline),
    );
    return cursors.first(fullNameOf(request), results, identity.userId, {
      batchSize: batchSizeFrom(asDocument("cursor", cursor)),
    });
  },
};

/** The other collections that a pipeline reads. */
function collectionsJoinedBy(pipeline: Value): string[] {
  // Recurses because pipelines nest: a `$lookup` from "orders" whose own pipeline has a `$lookup`
  // from "items" gives both names. Each `$facet` holds several pipelines, and `$unionWith` calls
  // its collection `coll` instead of `from`.
  return asDocuments("pipeline", pipeline ?? []).flatMap((stage) => {
    const facets = stage["$facet"];
    if (isDocument(facets)) return Object.values(facets).flatMap(collectionsJoinedBy);
    const joined = stage["$lookup"] ?? stage["$unionWith"];
    if (!isDocument(joined)) return [];
    const name = asText("from", joined["from"] ?? joined["coll"]);
    return [name, ...collectionsJoinedBy(joined["pipeline"])];
  });
}

/** Only the user who opened a cursor can continue it, so no further right is needed. */
const getMore: Command = {
  fields: ["collection", "batchSize"],
  rights: () => [],
  run({ request: { body }, cursors, identity }) {
    const id = asCount("getMore", body["getMore"]);
    return cursors.next(id, identity.userId, batchSizeFrom(body));
  },
};

const killCursors: Command = {
  fields: ["cursors"],
  // No right is needed because `close` compares the owner. Another user's cursor stays open and is
  // reported as not found.
  rights: () => [],
  run({ request: { body }, cursors, identity }) {
    const ids = Array.isArray(body["cursors"]) ? body["cursors"] : [];
    // Closes all cursors first and then sorts the ids by outcome, matched by position. If the open
    // cursor 7 is listed twice, the first closing succeeds and the second doesn't, so 7 appears in
    // both lists.
    const isClosed = ids.map((id) => cursors.close(asCount("cursors", id), identity.userId));
    return {
      cursorsKilled: ids.filter((_id, i) => isClosed[i]),
      cursorsNotFound: ids.filter((_id, i) => !isClosed[i]),
      cursorsAlive: [],
      cursorsUnknown: [],
    };
  },
};

export const readingCommands = { find, count, distinct, aggregate, getMore, killCursors };
