/** `backfill-batch-log-company`: links pay-run audit rows that have no company to the company of their run. */
import { appendFileSync } from "node:fs";
import { type mongo, Types } from "mongoose";
import { isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { isLocalDatabase } from "../connectionString.ts";
import { type Args, connect, databaseUri, printError, type Script, Stop } from "../script.ts";

/**
 * Audit rows with other actions are never read.
 */
export const ACTIONS = ["payroll.batch.created", "payroll.batch.completed"];

/**
 * Ids may be stored as object ids or as text, so they are compared with `isSameId` or converted
 * first, not compared with `===`.
 */
type Id = Types.ObjectId | string;

interface LogRow {
  companyId?: Id | null;
  agentId?: Id | null;
  entity?: { id?: Id | null };
  meta?: { batchId?: Id | null };
}

/**
 * A null batch means no usable reference or no such run. A null company means that the run names
 * none or that its company is gone; `decide` tells these apart.
 */
interface Run {
  batch: { company?: Id | null } | null;
  company: { agentId?: Id | null } | null;
}

interface BatchRef {
  kind: "oid" | "batchId";
  value: string;
}

type Reason =
  | "ALREADY_SET"
  | "NO_BATCH_REF"
  | "BATCH_GONE"
  | "BATCH_NO_COMPANY"
  | "COMPANY_GONE"
  | "LOG_NO_AGENT"
  | "AGENT_MISMATCH";

interface Link {
  _id: Types.ObjectId;
  companyId: string;
}

/** A "created" row holds the run's record id in `meta.batchId`; a "completed" row holds the run's key there. */
export function batchRefOf({ entity, meta }: LogRow): BatchRef | null {
  // The entity's id comes first. A missing id becomes the text "undefined" or "null", which is no
  // record id, so the search moves on.
  const recordId = [entity?.id, meta?.batchId].map(String).find(isRecordId);
  if (recordId) return { kind: "oid", value: recordId };
  const key = typeof meta?.batchId === "string" ? meta.batchId.trim() : "";
  return key ? { kind: "batchId", value: key } : null;
}

/** A row is linked only if the company belongs to the row's own agent, so no other agent's row gets it. */
export function decide(facts: Run & { log: LogRow }): { companyId: string } | { reason: Reason } {
  const { log, batch, company } = facts;
  // The order matters, because `findRun` returns nulls for several causes. Without a reference the
  // batch is null too, and without a company on the batch the company is null too, so the earlier
  // cause must be tested first to be reported.
  if (log.companyId !== null && log.companyId !== undefined) return { reason: "ALREADY_SET" };
  if (!batchRefOf(log)) return { reason: "NO_BATCH_REF" };
  if (!batch) return { reason: "BATCH_GONE" };
  if (!batch.company) return { reason: "BATCH_NO_COMPANY" };
  if (!company) return { reason: "COMPANY_GONE" };
  if (!log.agentId) return { reason: "LOG_NO_AGENT" };
  if (!isSameId(company.agentId, log.agentId)) return { reason: "AGENT_MISMATCH" };
  return { companyId: String(batch.company) };
}

export function readOptions(args: Args) {
  const valueOf = (name: string): string | undefined => {
    // A name at the end of the arguments has no value, and a following word that starts with `--`
    // is the next option, not a value.
    const value = args.includes(name) ? args[args.indexOf(name) + 1] : undefined;
    return value?.startsWith("--") ? undefined : value;
  };
  const numberOf = (name: string, byDefault: number, min: number): number => {
    // Text without a leading number falls back to the default; a number below the minimum is
    // raised to it. The minimum of 1 for `--batch` matters because a step of 0 would keep
    // `writeLinks` looping forever.
    const value = Number.parseInt(valueOf(name) ?? "", 10);
    return Number.isNaN(value) ? byDefault : Math.max(value, min);
  };
  return {
    apply: args.includes("--apply"),
    allowRemote: args.includes("--allow-remote"),
    out: valueOf("--out"),
    limit: numberOf("--limit", 10, 0),
    batch: numberOf("--batch", 500, 1),
  };
}

async function findRun(db: mongo.Db, ref: BatchRef | null): Promise<Run> {
  if (!ref) return { batch: null, company: null };
  const filter =
    ref.kind === "oid" ? { _id: new Types.ObjectId(ref.value) } : { batchId: ref.value };
  const batch = await db
    .collection<{ batchId: string; company?: Types.ObjectId }>("payrollbatches")
    .findOne(filter, { projection: { batchId: 1, company: 1 } });
  if (!batch?.company) return { batch, company: null };
  const company = await db
    .collection<{ agentId?: Id }>("companies")
    .findOne({ _id: batch.company }, { projection: { agentId: 1 } });
  return { batch, company };
}

async function findLinks(db: mongo.Db): Promise<{ links: Link[]; refusals: Map<Reason, number> }> {
  const projection = { companyId: 1, agentId: 1, "entity.id": 1, "meta.batchId": 1 };
  // In a MongoDB filter, null matches rows where the field is null and rows where it is missing.
  const rows = db
    .collection<LogRow>("logs")
    .find({ action: { $in: ACTIONS }, companyId: null }, { projection });
  const runs = new Map<string, Run>();
  const links: Link[] = [];
  const refusals = new Map<Reason, number>();
  for await (const log of rows) {
    const ref = batchRefOf(log);
    // Rows of one run share a lookup if they refer to it in the same way; by record id and by key
    // are two entries. Rows without a reference share one entry too.
    const cacheKey = `${ref?.kind}:${ref?.value}`;
    const run = runs.get(cacheKey) ?? (await findRun(db, ref));
    runs.set(cacheKey, run);
    const decision = decide({ log, ...run });
    if ("companyId" in decision) links.push({ _id: log._id, companyId: decision.companyId });
    else refusals.set(decision.reason, (refusals.get(decision.reason) ?? 0) + 1);
  }
  return { links, refusals };
}

/**
 * One JSON object per line, with the row's id as hex text, used for both the preview and the undo
 * file.
 */
const undoLine = ({ _id, companyId }: Link): string =>
  JSON.stringify({ _id, old: null, new: companyId });

async function writeLinks(
  db: mongo.Db,
  links: readonly Link[],
  batchSize: number,
): Promise<number> {
  let written = 0;
  for (let start = 0; start < links.length; start += batchSize) {
    // The filter repeats the null test, so a row that got a company after `findLinks` read it is
    // neither overwritten nor counted. Unordered, one failed update doesn't hold back the others
    // in its batch.
    const updates = links.slice(start, start + batchSize).map(({ _id, companyId }) => ({
      updateOne: {
        filter: { _id, companyId: null },
        update: { $set: { companyId: new Types.ObjectId(companyId) } },
      },
    }));
    written += (await db.collection("logs").bulkWrite(updates, { ordered: false })).modifiedCount;
  }
  return written;
}

export const backfillBatchLogCompany: Script = {
  async run(args) {
    const { apply, allowRemote, out, limit, batch } = readOptions(args);
    const uri = databaseUri.fromAnyVariable();
    if (uri && !allowRemote && !isLocalDatabase(uri)) {
      throw new Stop("The database is not on this machine. Add --allow-remote to use it.", 1);
    }
    // Stops before connecting, so no write can start without a place for the undo list.
    if (apply && !out) throw new Stop("--apply needs --out FILE for the undo list.", 1);

    const db = await connect(uri);
    const { links, refusals } = await findLinks(db);
    console.log(`Rows to link: ${links.length}`);
    for (const [reason, count] of refusals) console.log(`Not linked, ${reason}: ${count}`);
    for (const link of links.slice(0, limit)) console.log(`  ${undoLine(link)}`);
    // `--apply` without a file has already stopped above; testing `out` again narrows its type to
    // a string.
    if (!apply || !out) {
      console.log("Dry run: nothing written. Add --apply --out FILE to write.");
      return 0;
    }

    // Appended, so that a second run after a failure keeps the first run's list.
    appendFileSync(out, links.map((link) => `${undoLine(link)}\n`).join(""), { flush: true });
    // The list is on disk before the first update. A run that dies here may have listed rows it
    // never changed, but has changed none that it didn't list.
    const written = await writeLinks(db, links, batch);
    // Skipped rows are those that another writer changed or removed since they were read.
    console.log(`Linked: ${written}, skipped: ${links.length - written}. Undo list: ${out}`);
    return 0;
  },
  onError: printError("ERR", 1),
};
