/*
 * Explains a command by extracting its query, running that through the same collection search as a
 * real read, and converting the resulting plan to a reply document. The counts are therefore
 * measured, not estimated, and the search is subject to the request's time limit. Pipeline stages
 * that the search can't take over are not run, and writes are not applied.
 */
import { fieldsOfProjection, fieldsReadBy } from "../query/fieldsRead.ts";
import type { Plan } from "../storage/plan.ts";
import { search, type Search } from "../storage/search.ts";
import { asCount, asDocument, asDocuments, asText } from "../values/fields.ts";
import { type Document, isDocument, type Value } from "../values/value.ts";
import type { Command } from "./command.ts";
import { splitPipeline } from "./reader.ts";

/** Returns the query plan of a command without applying its writes. */
const explain: Command = {
  fields: ["verbosity"],
  // The right to read is enough even for an explained update or delete, as only its filter is run.
  rights: ({ database, body }) => {
    const { collection } = explained(body);
    return [{ action: "find", database, collection }];
  },
  run({ request: { database, body }, catalog, checkTime }) {
    const { collection, wanted } = explained(body);
    const name = `${database}.${collection}`;
    const { documents, plan, examined } = search(catalog.collection(name), {
      ...wanted,
      checkTime,
    });
    // The search does the sorting itself if the plan doesn't deliver documents in order, so that
    // step is added on top of the plan's own stages.
    const isSorting = Object.keys(wanted.sort ?? {}).length > 0 && !plan.isSorted;
    const stages = shown(plan);
    return {
      queryPlanner: {
        namespace: name,
        winningPlan: isSorting ? { stage: "SORT", inputStage: stages } : stages,
      },
      executionStats: { nReturned: documents.length, totalDocsExamined: examined },
    };
  },
};

/** Extracts the collection and the query from the command to explain. */
function explained(body: Document): { collection: string; wanted: Omit<Search, "checkTime"> } {
  const command = asDocument("explain", body["explain"]);
  // The first key names the command and its value the collection: `{find: "orders", filter: {}}`
  // gives "find" and "orders". The order of keys therefore matters.
  const [name = "", collection] = Object.entries(command)[0] ?? [];
  return { collection: asText(name, collection), wanted: wantedBy(command) };
}

function wantedBy(command: Document): Omit<Search, "checkTime"> {
  if ("pipeline" in command) {
    const { found, rest } = splitPipeline(asDocuments("pipeline", command["pipeline"]));
    // The remaining stages only determine which fields are needed, so `nReturned` counts the
    // documents that would enter them, not the pipeline's final results.
    return { ...found, fields: fieldsReadBy(rest) };
  }
  // Of several updates or deletes, only the first is explained. Its filter is in `q`, while other
  // commands have theirs in `filter` or `query`.
  const statement = firstOf(command["updates"]) ?? firstOf(command["deletes"]);
  return {
    filter: asDocument("filter", statement?.["q"] ?? command["filter"] ?? command["query"] ?? {}),
    sort: asDocument("sort", command["sort"] ?? {}),
    skip: asCount("skip", command["skip"] ?? 0),
    limit: asCount("limit", command["limit"] ?? 0),
    fields: fieldsOfProjection(asDocument("projection", command["projection"] ?? {})),
  };
}

function firstOf(list: Value): Document | undefined {
  const [first] = Array.isArray(list) ? list : [];
  return isDocument(first) ? first : undefined;
}

/**
 * An index scan yields references to documents, so it is shown beneath a `FETCH`. For an `OR`, one
 * `FETCH` covers the scans of all branches. Any other stage is shown by its name alone.
 */
function shown({ stage, index, branches = [] }: Plan): Document {
  if (stage === "IXSCAN") return { stage: "FETCH", inputStage: shownIndex(stage, index) };
  if (stage === "OR") {
    const inputStages = branches.map((branch) => shownIndex("IXSCAN", branch.index));
    return { stage: "FETCH", inputStage: { stage, inputStages } };
  }
  return { stage };
}

function shownIndex(stage: string, index: Plan["index"]): Document {
  return { stage, keyPattern: index?.definition.key, indexName: index?.definition.name };
}

export const explainCommands = { explain };
