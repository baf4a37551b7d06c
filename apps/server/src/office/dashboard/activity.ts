/** The activity feed: the newest audit log rows that the caller may see, in a fixed number of reads a page. */
import type { ActivityItem, ActivityPage } from "@quorvex/contracts/api/dashboard";
import type { AuditCategory } from "@quorvex/contracts/auditLog";
import type { Types } from "mongoose";
import { type LogFilter, sinceOwnedBy, SMALL_DETAILS } from "../../core/audit/logQueries.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { type Log, Logs } from "../../records/core/logs.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { beyond, cursorOf, type Position } from "../timeIdCursor.ts";
import { companyIdsOf, type Scope } from "../viewer.ts";
import {
  isPayRunRow,
  label,
  MAX_TEXT,
  metaOf,
  RUN_TOTALS,
  type RunTotals,
} from "./activityMeta.ts";

const HIDDEN_CATEGORIES: readonly AuditCategory[] = ["Auth", "Other"];
/** The `before` and `after` snapshots are never read. */
const FIELDS = {
  ...Object.fromEntries(
    [
      "category",
      "action",
      "title",
      "actorName",
      "actorType",
      "companyId",
      "entity",
      "createdAt",
    ].map((field) => [field, 1]),
  ),
  ...SMALL_DETAILS,
};

type Id = Types.ObjectId;
type Row = Log & { _id: Id };
type Run = RunTotals & { _id: Id; company: Id };

function readRows(owner: LogFilter, limit: number, before: Position | undefined): Promise<Row[]> {
  return Logs.find({
    ...owner,
    category: { $nin: HIDDEN_CATEGORIES },
    ...(before && beyond("createdAt", "$lt", before)),
  })
    .select(FIELDS)
    .sort({ createdAt: -1, _id: -1 })
    .limit(limit)
    .lean();
}

/** By id: the page's pay runs that still exist in the caller's companies. */
async function readRuns(rows: readonly Row[], companyIds: () => Promise<Id[]>) {
  const ids = rows.flatMap((row) => (isPayRunRow(row) ? String(row.entity?.id) : []));
  if (!ids.some(isRecordId)) return new Map<string, Run>();
  const runs = await PayrollBatches.find({
    _id: { $in: ids.filter(isRecordId) },
    company: { $in: await companyIds() },
  })
    .select(["company", ...RUN_TOTALS])
    .lean<Run[]>();
  return new Map(runs.map((run) => [String(run._id), run]));
}

/** After a transfer the old agent keeps its rows, but is not told what the company is called now. */
async function readCompanyNames(ids: readonly Id[], { tenantId }: Scope) {
  if (ids.length === 0 || !tenantId) return new Map<string, string | undefined>();
  const companies = await Companies.find({ _id: { $in: ids }, agentId: tenantId })
    .select("companyName")
    .lean();
  return new Map(companies.map(({ _id, companyName }) => [String(_id), companyName]));
}

function itemOf(row: Row, company: ActivityItem["company"], run: Run | undefined): ActivityItem {
  const { entity } = row;
  return {
    id: String(row._id),
    category: row.category,
    action: row.action,
    title: label(row.title, 2 * MAX_TEXT) ?? null,
    actor: { name: row.actorName ?? null, type: row.actorType ?? null },
    company,
    entity: entity
      ? {
          type: entity.type ?? null,
          id: entity.id?.toString() ?? null,
          name: label(entity.name) ?? null,
        }
      : null,
    meta: metaOf(row, run),
    createdAt: row.createdAt.toISOString(),
  };
}

export async function activity(
  scope: Scope,
  limit: number,
  before?: Position,
): Promise<ActivityPage> {
  // A team member's companies decide, not the row's `teamId`, which says whom an action was about.
  const assigned = scope.userType === "team" ? await companyIdsOf(scope) : null;
  if (assigned?.length === 0) return { items: [], nextCursor: null };
  const owner = assigned
    ? { companyId: { $in: assigned }, ...sinceOwnedBy(scope.tenantId) }
    : { agentId: scope.userId };
  const rows = await readRows(owner, limit, before);
  const runs = await readRuns(rows, async () => assigned ?? companyIdsOf(scope));
  const runOf = (row: Row) => runs.get(String(row.entity?.id));
  // Older pay run rows name no company.
  const companyOf = (row: Row) => row.companyId ?? runOf(row)?.company;
  const names = await readCompanyNames(
    rows.flatMap((row) => companyOf(row) ?? []),
    scope,
  );
  const items = rows.map((row) => {
    const id = companyOf(row)?.toString() ?? null;
    return itemOf(row, { id, name: names.get(id ?? "") ?? null }, runOf(row));
  });
  const last = rows[limit - 1];
  return { items, nextCursor: last ? cursorOf(last.createdAt, last._id) : null };
}
