/** Listing, reading and downloading files, and the storage statistics. */
import type { filesApi } from "@quorvex/contracts/api/files";
import type { Actor } from "../../core/audit/actor.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { pick } from "../../platform/database/pick.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { AVAILABLE, type FileRow, Files } from "../../records/documents/files.ts";
import { StorageStats } from "../../records/documents/storageStats.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { idOf } from "../input.ts";
import { isTeamMember } from "../ownership.ts";
import { LISTED_SHARES } from "../shareList.ts";
import {
  auditFile,
  buildVisibilityFilter,
  FILE_NOT_FOUND,
  fileHandler,
  findVisibleFile,
  requestAttachment,
} from "./fileAccess.ts";
import { issueDownload } from "./fileDownload.ts";
import { downloadName } from "./fileNames.ts";
import { fileFilterOf, sortOrderOf } from "./fileQuery.ts";
import { getAgentQuota, tenantRow } from "./storage.ts";

const DEFAULT_PAGE_SIZE = 50;
/**
 * A request for limit=500 is answered with limit 200.
 */
const MAX_PAGE_SIZE = 200;
/**
 * The later keys replace the ones spread from the schema, so their order matters. $literal makes
 * the empty object a value; without it MongoDB would read it as a projection.
 */
const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(Files.schema.paths).map((path) => [path, 1])),
  metadata: { $literal: {} },
  sharedWith: LISTED_SHARES.sharedWith,
};
/**
 * Used when the tenant has no statistics row yet, so that a new tenant reports zero bytes used.
 */
const NO_USAGE = { totalBytes: 0, totalCount: 0, byPool: {}, byMime: [] };

/**
 * The files that a team member has by a share. Asked of the database, because a list has only the first shares of each
 * file, and removed members stay among them.
 */
async function sharedWithColleagues({ agentId }: Actor, files: FileRow[]) {
  const shared = files.filter(({ sharedWith }) => sharedWith.length > 0);
  // Saves both queries when no file on the page is shared.
  if (shared.length === 0) return [];
  const memberIds = await Teams.distinct("_id", { agentId, status: { $ne: "removed" } });
  // The target's type isn't compared, so a member who was noted as a "user" counts as a colleague
  // too.
  return Files.distinct("_id", {
    _id: { $in: shared.map(({ _id }) => _id) },
    "sharedWith.targetId": { $in: memberIds },
  });
}

/**
 * Combines what the caller may see with what the query asks for, then adds company names and the
 * colleague flag to the one page that was read.
 */
export const list = fileHandler<typeof filesApi.list>(
  "[files/list]",
  async ({ query }, res, actor) => {
    // The uploads of a former client aren't this office's any more.
    const clients =
      query.phoneUploads === "true"
        ? await pick(Companies, ["companyName"]).find({
            agentId: actor.agentId,
            ...(Boolean(query.companyId) && { _id: idOf(query.companyId) }),
          })
        : [];
    const matches = fileFilterOf(
      query,
      clients.map(({ _id }) => _id),
    );
    const visible = await buildVisibilityFilter(actor);
    // The query's conditions go under $and, because both filters can have keys such as $or, and a
    // plain spread would let one overwrite the other and widen what is visible.
    const filter = { ...visible, ...AVAILABLE, $and: [matches] };
    const { page, limit, skip } = readPaging(query, DEFAULT_PAGE_SIZE, MAX_PAGE_SIZE);
    // The page and the total use the same filter, so the total covers every page of the same
    // result.
    const [found, total] = await Promise.all([
      Files.find(filter, null, { sort: sortOrderOf(query.sortBy), skip, limit })
        .select(LISTED_FIELDS)
        .lean<FileRow[]>(),
      Files.countDocuments(filter),
    ]);
    // Empty unless phone uploads were asked for; a file without a stored company name then gets an
    // empty one.
    const names = new Map(clients.map(({ _id, companyName }) => [String(_id), companyName]));
    // Ids become strings because a Set compares ObjectIds by identity, and equal ids from two
    // queries are different objects.
    const withColleagues = new Set((await sharedWithColleagues(actor, found)).map(String));
    // An upload from the phone app stores no name of its company.
    const items = found.map((file) => ({
      ...file,
      companyName: file.companyName || (names.get(String(file.company)) ?? ""),
      colleaguesHaveIt: withColleagues.has(String(file._id)),
    }));
    return res.json({ success: true, items, total, page, limit });
  },
);

export const get = fileHandler<typeof filesApi.get>("[files/get]", async (req, res, actor) => {
  const file = await findVisibleFile(actor, req.params.id);
  return file ? res.json({ success: true, file }) : FILE_NOT_FOUND;
});

/**
 * Issues the address first, which also counts the download, then audits it and returns the address
 * with the name to save under.
 */
export const download = fileHandler<typeof filesApi.download>(
  "[files/download]",
  async (req, res, actor) => {
    // A request's attachment is missing from the lists but may still be opened by the member who
    // has its company, so it is tried second.
    const file =
      (await findVisibleFile(actor, req.params.id, AVAILABLE)) ??
      (await requestAttachment(actor, req.params.id));
    if (!file) return FILE_NOT_FOUND;
    const ip = req.ip ?? "";
    const { url, expiresAt } = await issueDownload(file, ip);
    const { originalName, pool } = file;
    // The header comes from the client and may be long; at most 200 characters go into the audit
    // entry.
    const meta = { originalName, pool, ip, ua: (req.get("user-agent") ?? "").slice(0, 200) };
    await auditFile(req, file, { action: ACTIONS.FILE_DOWNLOADED, meta });
    return res.json({ success: true, downloadUrl: url, filename: downloadName(file), expiresAt });
  },
);

export const storageStats = fileHandler<typeof filesApi.storageStats>(
  "[files/storage-stats]",
  async (_req, res, actor) => {
    const { agentId } = actor;
    // A team member gets an empty list of managers and doesn't see the usage of others. The quota
    // stays that of the whole tenant.
    const [row, managers, quota] = await Promise.all([
      StorageStats.findOne(tenantRow(agentId)).lean(),
      isTeamMember(actor) ? [] : StorageStats.find({ agentId, scope: "manager" }).lean(),
      getAgentQuota(agentId),
    ]);
    const agent = row ?? NO_USAGE;
    return res.json({
      success: true,
      agent,
      managers,
      quota: { ...quota, used: agent.totalBytes },
    });
  },
);
