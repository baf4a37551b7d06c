/** Whether any record of the database points at an account or a company. */
import mongoose, { type Schema, type SchemaType, type Types } from "mongoose";
import { CodedError } from "../../platform/codedError.ts";
import { loadEveryRecord } from "../../records/everyRecord.ts";

type Id = Types.ObjectId;

const SCAN_MAX_MS = 120_000;

/**
 * Mail, audit and sign-in rows, which aren't an account's data. Users and companies are scanned separately.
 */
const IGNORED_COLLECTIONS = new Set([
  "users",
  "companies",
  "logs",
  "emailoutbox",
  "emailverifytokens",
  "passwordresettokens",
  "loginattempts",
  "ratelimithits",
  "notifications",
  "notificationprefs",
  "appsettings",
  "modules",
  "storagestats",
  "admin_presence_stats",
  "announcements",
  "announcement_reads",
  "emailtemplates",
]);

/** Checked in every collection, including those without a schema here. */
const REF_FIELDS = `
agentId userId company companyId ownerId createdBy updatedBy tenantId sharedById authorId senderId
recipientId uploadedBy requestedBy toAgentId fromAgentId usedBy teamId accountId actorId by closedBy
decidedBy deletedBy disabledBy removedBy resolvedBy revokedBy setBy targetId scopeId resourceId
members copiedFrom.id`
  .trim()
  .split(/\s+/u);

type DeepType = SchemaType & { schema?: Schema; embeddedSchemaType?: SchemaType };

function idPathsOf(schema: Schema, prefix = ""): string[] {
  const paths: string[] = [];
  schema.eachPath((path, type: DeepType) => {
    if (type.schema) paths.push(...idPathsOf(type.schema, `${prefix}${path}.`));
    else if (path !== "_id" && (type.embeddedSchemaType ?? type).instance === "ObjectId") {
      paths.push(prefix + path);
    }
  });
  return paths;
}

export interface RefPaths {
  /** By collection: every path that our records declare to hold an id. */
  byCollection: ReadonlyMap<string, ReadonlySet<string>>;
  /** Record files that failed to load, whose paths are therefore missing. */
  failed: readonly string[];
}

async function readRefPaths(): Promise<RefPaths> {
  const failed = await loadEveryRecord();
  const byCollection = new Map<string, Set<string>>();
  for (const { collection, schema } of Object.values(mongoose.models)) {
    const paths = byCollection.get(collection.name) ?? new Set<string>();
    for (const path of idPathsOf(schema)) paths.add(path);
    byCollection.set(collection.name, paths);
  }
  return { byCollection, failed };
}

let refPaths: Promise<RefPaths> | undefined;

/** Cached per process. */
export function modelRefPaths(): Promise<RefPaths> {
  refPaths ??= readRefPaths();
  return refPaths;
}

export async function fieldsFor(collection: string): Promise<string[]> {
  const { byCollection } = await modelRefPaths();
  return [...new Set([...REF_FIELDS, ...(byCollection.get(collection) ?? [])])];
}

/** Excludes views: a view of companies would make each own company look like a reference to its owner. */
export async function scannedCollections(): Promise<string[]> {
  const all = (await mongoose.connection.listCollections()) as { name: string; type?: string }[];
  return all
    .filter(({ name, type }) => type === "collection" && !name.startsWith("system."))
    .map(({ name }) => name)
    .filter((name) => !IGNORED_COLLECTIONS.has(name))
    .toSorted();
}

/** Every value at a dotted path; at a list, the path goes on in each element. */
function valuesAt(record: unknown, path: string): unknown[] {
  return path.split(".").reduce<unknown[]>(
    (found, name) =>
      found.flatMap((value) => {
        const next = (value as Record<string, unknown> | null | undefined)?.[name];
        return Array.isArray(next) ? (next as unknown[]) : [next];
      }),
    [record],
  );
}

/** A filter for the rows to scan. */
export type Rows = { _id: { $in: readonly Id[] } } | { _id: { $nin: readonly Id[] } };

/** The database refuses a projection that names a field and another one below it. */
function withoutNested(fields: readonly string[]): string[] {
  return fields.filter((field) => !fields.some((other) => field.startsWith(`${other}.`)));
}

/** The ids, as text, that some row of the collection points at. */
export async function idsPointedAt(
  collection: string,
  ids: readonly Id[],
  deadline: number,
  rows: Rows = { _id: { $nin: [] } },
): Promise<Set<string>> {
  if (Date.now() > deadline) throw new CodedError("CLEANUP_BUDGET", "the time is used up");
  if (ids.length === 0) return new Set();
  const fields = await fieldsFor(collection);
  const wanted = new Set(ids.map(String));
  const found = new Set<string>();
  const projection = Object.fromEntries(withoutNested(fields).map((field) => [field, 1]));
  const cursor = mongoose.connection
    .collection(collection)
    .find(
      { ...rows, $or: fields.map((field) => ({ [field]: { $in: ids } })) },
      { projection, maxTimeMS: SCAN_MAX_MS },
    );
  for await (const record of cursor) {
    const values = fields.flatMap((field) => valuesAt(record, field)).map(String);
    for (const value of values) if (wanted.has(value)) found.add(value);
  }
  return found;
}
