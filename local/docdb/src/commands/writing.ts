/*
 * Carries out the commands that write documents and builds their replies. The insert, update and
 * delete commands pass their statements to one shared loop, which turns a failed statement into a
 * write error, while their callbacks add up the counts. `findAndModify` deals with one document
 * and has no such loop, so its errors fail the command. An update is compiled first, then the
 * search picks the documents, then `change` or `upsert` writes. Statements that succeeded before
 * an error aren't undone here.
 */
import { ObjectId } from "bson";
import { now } from "../clock.ts";
import { badValue, DatabaseError } from "../errors.ts";
import { compileProjection } from "../query/projection.ts";
import { compileUpdate, documentFromFilter, type Update } from "../query/update.ts";
import type { Collection } from "../storage/collection.ts";
import { search } from "../storage/search.ts";
import type { StoredDocument } from "../storage/storedDocument.ts";
import { asCount, asDocument, asDocuments, onlyKnown } from "../values/fields.ts";
import type { Document, Value } from "../values/value.ts";
import { collectionToWrite, type Command, type Context, needs } from "./command.ts";
import type { ReceivedDocument, Request } from "./request.ts";

/** Moves `_id` to the front, as in all stored documents. Generates an `_id` if there is none. */
function withIdFirst(document: Document): Document {
  const [first] = Object.keys(document);
  // A document that already fits comes back as the same object, which `insert` relies on to decide
  // whether the received bytes still describe it.
  if (first === "_id" && document["_id"] !== undefined) return document;
  // The default applies to `undefined` only, so an `_id` of null is kept.
  const { _id = new ObjectId(), ...rest } = document;
  return { _id, ...rest };
}

/**
 * Runs the statements of one command and returns the write errors, each with its statement's index. Stops at
 * the first error unless `ordered` is false.
 */
function runStatements(
  statements: number,
  ordered: Value,
  run: (place: number) => void,
): Document[] {
  const errors: Document[] = [];
  for (let place = 0; place < statements; place++) {
    try {
      run(place);
    } catch (error) {
      // Other errors leave the loop at once, even if `ordered` is false, and no reply is built.
      if (!(error instanceof DatabaseError)) throw error;
      errors.push({
        index: place,
        code: error.code,
        errmsg: error.message,
        ...error.details,
      });
      // A missing `ordered` counts as true. If the second of three statements fails, the third
      // runs only with `ordered: false`.
      if (ordered !== false) break;
    }
  }
  return errors;
}

/** Adds `writeErrors` to the reply only if there are any. */
function withErrors(answer: Document, writeErrors: Document[]): Document {
  if (writeErrors.length > 0) answer["writeErrors"] = writeErrors;
  return answer;
}

const insert: Command = {
  fields: ["documents", "ordered"],
  rights: needs("insert"),
  run(context) {
    const { body } = context.request;
    const documents = documentsToInsert(context.request);
    // Refused before the collection is requested, so an empty batch gets no further than this
    // check.
    if (documents.length === 0) {
      throw new DatabaseError("InvalidOptions", "Write batch sizes must be between 1 and 100000");
    }
    const collection = collectionToWrite(context, true);
    let n = 0;
    const writeErrors = runStatements(documents.length, body["ordered"], (place) => {
      // `place` stays below the number of documents. The fallback is there for the type of an
      // indexed access.
      const { content, bytes } = documents[place] ?? { content: {} };
      const document = withIdFirst(content);
      // If the `_id` was moved or generated, the bytes no longer have the fields and order of the
      // document, so they are left out.
      collection.insert(document, document === content ? bytes : undefined);
      // Counted after the insert has returned. If the second of three documents fails in an
      // ordered batch, the reply has `n: 1` and an error with index 1.
      n++;
    });
    return withErrors({ n }, writeErrors);
  },
};

/** The documents arrive in a separate section of the message or, if there are few, in the command body. */
function documentsToInsert({ body, documents }: Request): readonly ReceivedDocument[] {
  // A separate section takes precedence, and the body's field isn't read then. Documents from the
  // body come without bytes.
  if (documents.length > 0) return documents;
  return asDocuments("documents", body["documents"]).map((content) => ({ content }));
}

/** Inserts the document for an upsert that matched nothing. */
function upsert(collection: Collection, filter: Document, update: Update): Document {
  // The `_id` is taken out because it is kept even for a replacement. If the filter yields `{_id:
  // 5, a: 1}`, an update with operators starts from both fields, but a replacement from `{_id:
  // 5}`.
  const { _id, ...others } = documentFromFilter(filter);
  const start = { ...(_id === undefined ? {} : { _id }), ...(update.replaces ? {} : others) };
  // Comes after `apply`, because the update itself may have set the `_id`. The caller reads the
  // final `_id` from the returned document.
  const document = withIdFirst(update.apply(start, { filter, inserting: true }));
  collection.insert(document);
  return document;
}

/** Applies an update to a stored document. Returns whether the document changed. */
function change(
  collection: Collection,
  stored: StoredDocument,
  filter: Document,
  update: Update,
): boolean {
  const old = stored.content;
  const updated = update.apply(old, { filter, inserting: false });
  // The same object means that nothing changed. An `apply` that returned an equal copy would cause
  // a write and raise `nModified`.
  if (updated === old) return false;
  collection.replace(stored, updated);
  return true;
}

/**
 * Takes the time once, so that all documents changed by a statement get the same `NOW`. Missing or
 * null array filters count as none.
 */
function updateFrom(update: Value, arrayFilters: Value): Update {
  return compileUpdate(update, asDocuments("arrayFilters", arrayFilters ?? []), {
    NOW: new Date(now()),
  });
}

function rightsToUpdate(request: Request, upserts: boolean) {
  return [...needs("update")(request), ...(upserts ? needs("insert")(request) : [])];
}

const update: Command = {
  fields: ["updates", "ordered"],
  // One upserting statement is enough for the whole command to need the right to insert as well.
  rights: (request) =>
    rightsToUpdate(
      request,
      asDocuments("updates", request.body["updates"]).some((statement) => statement["upsert"]),
    ),
  run(context) {
    const { body } = context.request;
    const statements = asDocuments("updates", body["updates"]);
    const upserted: Document[] = [];
    let n = 0;
    let nModified = 0;
    const writeErrors = runStatements(statements.length, body["ordered"], (place) => {
      const outcome = runUpdate(context, statements[place] ?? {});
      n += outcome.n;
      nModified += outcome.nModified;
      // Tests the document and not its `_id`, which may be a falsy value such as 0.
      if (outcome.upserted) upserted.push({ index: place, _id: outcome.upserted["_id"] });
    });
    const answer = upserted.length > 0 ? { n, nModified, upserted } : { n, nModified };
    return withErrors(answer, writeErrors);
  },
};

/**
 * `n` counts the matched documents, or 1 for an upsert. `nModified` leaves out matches that the
 * update didn't alter.
 */
interface UpdateOutcome {
  n: number;
  nModified: number;
  upserted?: Document;
}

function runUpdate(context: Context, statement: Document): UpdateOutcome {
  onlyKnown("updates", statement, ["q", "u", "multi", "upsert", "arrayFilters"]);
  const { q, u, multi, upsert: upserts, arrayFilters } = statement;
  const filter = asDocument("q", q);
  const compiled = updateFrom(u, arrayFilters);
  if (multi === true && compiled.replaces) {
    throw new DatabaseError(
      "FailedToParse",
      "multi update is not supported for replacement-style update",
    );
  }
  const collection = collectionToWrite(context, upserts === true);
  // 0 means no limit, so `multi` reaches all matches.
  const limit = multi === true ? 0 : 1;
  const { documents } = search(collection, { filter, limit, checkTime: context.checkTime });
  if (!collection) return { n: 0, nModified: 0 };
  if (documents.length === 0 && upserts === true) {
    return { n: 1, nModified: 0, upserted: upsert(collection, filter, compiled) };
  }
  // Called for its effect as well: `change` writes, and its result selects what counts as
  // modified. The matches are a finished list by then, so a changed document isn't met again.
  const changed = documents.filter((stored) => change(collection, stored, filter, compiled));
  return { n: documents.length, nModified: changed.length };
}

const deletion: Command = {
  fields: ["deletes", "ordered"],
  rights: needs("remove"),
  run(context) {
    const { request, checkTime } = context;
    const statements = asDocuments("deletes", request.body["deletes"]);
    const collection = collectionToWrite(context, false);
    let n = 0;
    const writeErrors = runStatements(statements.length, request.body["ordered"], (place) => {
      const statement = statements[place] ?? {};
      onlyKnown("deletes", statement, ["q", "limit"]);
      const filter = asDocument("q", statement["q"]);
      const limit = asCount("limit", statement["limit"]);
      // The limit comes from the statement: 1 removes the first match, 0 all of them. Without a
      // collection, there is nothing to remove.
      for (const stored of search(collection, { filter, limit, checkTime }).documents) {
        collection?.remove(stored);
        n++;
      }
    });
    return withErrors({ n }, writeErrors);
  },
};

const findAndModify: Command = {
  fields: ["query", "sort", "fields", "remove", "update", "new", "upsert", "arrayFilters"],
  // The right to find is needed too, because the reply can contain the document.
  rights: (request) => [
    ...needs("find")(request),
    ...(request.body["remove"] === true
      ? needs("remove")(request)
      : rightsToUpdate(request, request.body["upsert"] === true)),
  ],
  run(context) {
    const { request, checkTime } = context;
    const { query, sort, fields, remove, update: changes, arrayFilters } = request.body;
    const { new: wantsNew, upsert: upserts } = request.body;
    // Refuses both and neither: `{remove: true}` compares true with false and passes, while an
    // empty command compares false with false.
    if ((remove === true) === (changes !== undefined)) {
      throw badValue("Either an update or remove=true must be specified");
    }
    const filter = asDocument("query", query ?? {});
    const order = asDocument("sort", sort ?? {});
    // Compiled ahead of the search, so an error in the projection comes before anything is
    // written.
    const project = compileProjection(asDocument("fields", fields ?? {}), "find");
    const compiled = remove === true ? undefined : updateFrom(changes, arrayFilters);
    const collection = collectionToWrite(context, upserts === true);
    const [stored] = search(collection, { filter, sort: order, limit: 1, checkTime }).documents;

    if (collection && stored) {
      // Kept from before the write, since `stored.content` is read again below for the new
      // version.
      const old = stored.content;
      if (!compiled) {
        collection.remove(stored);
        return { lastErrorObject: { n: 1 }, value: project(old) };
      }
      change(collection, stored, filter, compiled);
      return {
        lastErrorObject: { n: 1, updatedExisting: true },
        value: project(wantsNew === true ? stored.content : old),
      };
    }
    if (!compiled) return { lastErrorObject: { n: 0 }, value: null };
    if (!collection || upserts !== true) {
      return { lastErrorObject: { n: 0, updatedExisting: false }, value: null };
    }
    // Without `new`, the value is null, as there was no document before the upsert.
    const made = upsert(collection, filter, compiled);
    return {
      lastErrorObject: { n: 1, updatedExisting: false, upserted: made["_id"] },
      value: wantsNew === true ? project(made) : null,
    };
  },
};

export const writingCommands = { insert, update, delete: deletion, findAndModify };
