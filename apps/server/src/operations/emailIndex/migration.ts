/** The steps that both e-mail index migrations share. Each creates the new index before it drops the old one. */
import { isDeepStrictEqual } from "node:util";
import type { mongo, Types } from "mongoose";
import { listIndexes } from "../../platform/database/connection.ts";
import { messageOf } from "../../platform/log.ts";
import {
  createEmailIndex,
  type EmailIndex,
  HAS_EMAIL,
} from "../../records/workforce/employeeEmailIndex.ts";
import { type Args, connect, requireDatabaseUri, requireOneMode, Stop } from "../script.ts";

export type StoredIndex = mongo.IndexDescriptionInfo;

export interface Migration {
  apply: boolean;
  employees: mongo.Collection;
  /** As they were when the migration started. */
  indexes: StoredIndex[];
}

/** Earlier releases of the server created the filter without `$type`; it selects the same records. */
const EQUIVALENT_FILTERS = [HAS_EMAIL, { email: { $gt: "" } }];

export const named = (indexes: readonly StoredIndex[], name: string) =>
  indexes.find((index) => index.name === name);

export const namesOf = (indexes: readonly StoredIndex[]): string =>
  indexes.map(({ name }) => name).join(", ") || "none";

export function hasTargetForm(index: StoredIndex | undefined, target: EmailIndex): boolean {
  return (
    index?.unique === true &&
    isDeepStrictEqual(Object.entries(index.key), Object.entries(target.key)) &&
    EQUIVALENT_FILTERS.some((filter) => isDeepStrictEqual(index.partialFilterExpression, filter))
  );
}

export async function startMigration(args: Args): Promise<Migration> {
  const apply = requireOneMode(args, "Give exactly one of --dry-run / --apply.");
  const db = await connect(requireDatabaseUri());
  const info = await db.command({ buildInfo: 1 }).catch(() => null);
  console.log(`MongoDB ${String(info?.["version"] ?? "?")} (partial indexes need >= 3.2)`);
  const employees = db.collection("employees");
  return { apply, employees, indexes: await listIndexes(employees) };
}

export function stopIfMisdefined({ indexes }: Migration, target: EmailIndex): void {
  const index = named(indexes, target.name);
  if (index && !hasTargetForm(index, target)) {
    throw new Stop(`${target.name} exists with other options — stop, check by hand.`, 1);
  }
}

interface Duplicate {
  _id: { email: string; companyId?: Types.ObjectId };
  count: number;
  ids: Types.ObjectId[];
}

/** Stops the migration if records would break the target index. `title` begins the message. */
export async function stopIfDuplicates(
  { employees }: Migration,
  target: EmailIndex,
  title: string,
): Promise<void> {
  const groupKey = Object.fromEntries(Object.keys(target.key).map((field) => [field, `$${field}`]));
  const pipeline = [
    { $match: HAS_EMAIL },
    { $group: { _id: groupKey, count: { $sum: 1 }, ids: { $push: "$_id" } } },
    { $match: { count: { $gt: 1 } } },
  ];
  const duplicates = await employees
    .aggregate<Duplicate>(pipeline, { allowDiskUse: true })
    .toArray();
  if (duplicates.length === 0) return;
  const lines = duplicates.map(({ _id: { email, companyId }, count, ids }) => {
    const company = companyId ? `company ${String(companyId)} / ` : "";
    return `  ${company}${email} x${count}: ${ids.join(", ")}`;
  });
  throw new Stop([`${title} (${duplicates.length}) — stop:`, ...lines].join("\n"), 1);
}

export interface Swap {
  target: EmailIndex;
  oldName: string;
  /** Printed after the server has refused to create the target. */
  adviceOnFailure?: string;
}

export function printPlan({ indexes }: Migration, { target, oldName }: Swap): void {
  const create = named(indexes, target.name) ? "" : `create ${target.name}, then `;
  const drop = named(indexes, oldName) ? `drop ${oldName}` : "change nothing else";
  console.log(`Dry run: would ${create}${drop}.`);
}

/** Returns the indexes on `email` that exist afterwards. */
export async function swapIndexes(migration: Migration, swap: Swap): Promise<StoredIndex[]> {
  const { employees, indexes } = migration;
  const { target, oldName, adviceOnFailure = "" } = swap;
  if (!named(indexes, target.name)) {
    await createEmailIndex(employees, target).catch((error: mongo.MongoServerError) => {
      const failure = `Create failed (${error.codeName ?? error.code}): ${messageOf(error)}`;
      throw new Stop(`${failure}\n${adviceOnFailure}`.trim(), 1);
    });
  }
  if (named(indexes, oldName)) {
    await employees.dropIndex(oldName);
    console.log(`Dropped ${oldName}.`);
  }
  // An index that ignores case only finds records, and is no part of the migration.
  const after = (await listIndexes(employees)).filter(
    ({ key, collation }) => "email" in key && !collation,
  );
  console.log(`Email indexes after: ${namesOf(after)}`);
  return after;
}
