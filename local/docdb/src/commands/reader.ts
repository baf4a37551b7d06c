import { now } from "../clock.ts";
import { DatabaseError } from "../errors.ts";
import { fieldsReadBy } from "../query/fieldsRead.ts";
import { compilePipeline, type Surroundings } from "../query/pipeline.ts";
import type { Catalog, View } from "../storage/catalog.ts";
import { search, type Search } from "../storage/search.ts";
import { asCount, asDocument } from "../values/fields.ts";
import { type Document, isDocument } from "../values/value.ts";

/** The maximum nesting depth of views defined on other views. */
const MAX_VIEW_DEPTH = 20;

type Limits = Pick<Search, "allowDiskUse" | "checkTime">;

/** Reads the collections and views of one database, on behalf of one command. */
export class Reader {
  private readonly catalog: Catalog;
  private readonly database: string;
  private readonly limits: Limits;
  private readonly depth: number;

  constructor(catalog: Catalog, database: string, limits: Limits, depth = 0) {
    this.catalog = catalog;
    this.database = database;
    this.limits = limits;
    this.depth = depth;
  }

  /** The documents that match the filter, in no guaranteed order. */
  read(name: string, filter: Document): Document[] {
    return this.aggregate(name, [{ $match: filter }]);
  }

  /** Runs a pipeline. Its leading stages are pushed down to the collection search, which can use indexes. */
  aggregate(name: string, stages: Document[]): Document[] {
    const fullName = `${this.database}.${name}`;
    const view = this.catalog.view(fullName);
    if (view) return this.aggregateView(view, stages);
    const { found, rest } = splitPipeline(stages);
    const pipeline = compilePipeline(rest);
    const collection = this.catalog.collection(fullName);
    const fields = fieldsReadBy(rest);
    const { documents } = search(collection, { ...found, ...this.limits, fields });
    return pipeline(
      documents.map(({ content }) => content),
      this.surroundings,
    );
  }

  private aggregateView({ viewOn, pipeline }: View, stages: Document[]): Document[] {
    if (this.depth >= MAX_VIEW_DEPTH) {
      throw new DatabaseError(
        "ViewDepthLimitExceeded",
        `View depth limit exceeded; maximum depth is ${MAX_VIEW_DEPTH}`,
      );
    }
    const below = new Reader(this.catalog, this.database, this.limits, this.depth + 1);
    const { filter } = splitPipeline(stages).found;
    return below.aggregate(viewOn, [
      { $match: filterBelow(pipeline, filter) },
      ...pipeline,
      ...stages,
    ]);
  }

  private get surroundings(): Surroundings {
    return {
      read: (name, filter) => this.read(name, filter),
      variables: { NOW: new Date(now()) },
      checkTime: this.limits.checkTime,
    };
  }
}

/** Splits a pipeline into the leading stages that a collection search can run, and the remaining stages. */
export function splitPipeline(stages: Document[]): {
  found: Omit<Search, "checkTime">;
  rest: Document[];
} {
  const rest = [...stages];
  const next = (name: string) => {
    const [first = {}] = rest;
    const [stage, ...more] = Object.keys(first);
    return stage === name && more.length === 0 ? rest.shift()?.[name] : undefined;
  };
  const filter = next("$match");
  const sort = next("$sort");
  const skip = next("$skip");
  const limit = next("$limit");
  return {
    found: {
      filter: asDocument("$match", filter ?? {}),
      sort: asDocument("$sort", sort ?? {}),
      skip: asCount("$skip", skip ?? 0),
      limit: asCount("$limit", limit ?? 0),
    },
    rest,
  };
}

/**
 * The conditions of a filter on a view that can be pushed down to its source collection, where they can use
 * an index: those on fields that the view passes through unchanged.
 */
function filterBelow(pipeline: Document[], filter: Document): Document {
  const projection = pipeline.at(-1)?.["$project"];
  const lookups = pipeline.slice(0, -1).map((stage) => stage["$lookup"]);
  if (!isDocument(projection) || !lookups.every(isDocument)) return {};
  const added = lookups.map((lookup) => lookup["as"]);
  const isPassedOn = (name: string) => {
    const [first = ""] = name.split(".");
    const isShown = projection[name] === 1 || projection[first] === 1;
    return (
      !added.includes(first) && (isShown || (name === "_id" && projection["_id"] === undefined))
    );
  };
  return Object.fromEntries(Object.entries(filter).filter(([name]) => isPassedOn(name)));
}
