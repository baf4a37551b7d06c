/** Sharing a file with companies, employees and people of the same tenant. */
import type { filesApi } from "@quorvex/contracts/api/files";
import { FILE_SHARE_TARGET_TYPES, type FileShareTargetType } from "@quorvex/contracts/file";
import { type HydratedDocument, Types } from "mongoose";
import { type Actor, fullName } from "../../core/audit/actor.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { type FileRow, Files } from "../../records/documents/files.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { objectsIn } from "../input.ts";
import { buildMutationFilter } from "../ownership.ts";
import { isFull, saveNewShares, TOO_MANY_RECIPIENTS } from "../shareList.ts";
import { Refused, refused, refusedByCode } from "../../platform/requests/refused.ts";
import { auditFile, FILE_NOT_FOUND, fileHandler } from "./fileAccess.ts";

type Id = Types.ObjectId;
type Target = Pick<FileRow["sharedWith"][number], "targetType" | "targetId" | "targetName">;
/**
 * Returns pairs only for the ids it accepts. A missing id means an invalid target, while an
 * undefined name means a valid one that has no name.
 */
type NameFinder = (ids: Id[], agentId: Id) => Promise<[id: Id, name: string | undefined][]>;

const SHARE_TARGET_INVALID = refused(400, {
  code: "SHARE_TARGET_INVALID",
  tr: "Paylaşım hedefi geçersiz",
  en: "The share target is not valid",
});

/**
 * Removed members are left out, so sharing with one of them is refused as invalid.
 */
const findMembers: NameFinder = async (ids, agentId) => {
  const filter = { _id: { $in: ids }, agentId, status: { $ne: "removed" as const } };
  return (await Teams.find(filter).select("email").lean()).map(({ _id, email }) => [_id, email]);
};

/** Each finds only records of the tenant. */
const NAME_FINDERS: Record<FileShareTargetType, NameFinder> = {
  async company(ids, agentId) {
    const found = await Companies.find({ _id: { $in: ids }, agentId }, "companyName").lean();
    return found.map(({ _id, companyName }) => [_id, companyName]);
  },
  async employee(ids, agentId) {
    // Employees are matched by company here, so the tenant's companies are read first and limit
    // the search.
    const companyId = { $in: await Companies.distinct("_id", { agentId }) };
    const found = await Employees.find(
      { _id: { $in: ids }, companyId },
      "firstName lastName",
    ).lean();
    return found.map((employee) => [employee._id, fullName(employee)]);
  },
  team: findMembers,
  async user(ids, agentId) {
    const agent = await Users.findById(agentId).select("email").lean();
    // The tenant's own account is returned even if it wasn't asked for. readTargets looks up only
    // the wanted keys, so the extra pair does no harm. Members are accepted as "user" too.
    return [[agentId, agent?.email], ...(await findMembers(ids, agentId))];
  },
};

/**
 * The type is part of the key: one person named as "team" and as "user" makes two targets.
 */
const keyOf = (targetType: string, targetId: Id): string => `${targetType} ${String(targetId)}`;

/** The named targets without repeats. Incomplete elements are skipped; one invalid target refuses all. */
async function readTargets(list: unknown[], agentId: Id): Promise<Target[] | Refused> {
  // Keyed by type and id, so a repeated target replaces its earlier copy.
  const targets = new Map<string, Target>();
  for (const { targetType: type, targetId: id } of objectsIn(list)) {
    if (!type || !id) continue;
    const targetType = oneOf(FILE_SHARE_TARGET_TYPES, type);
    if (!targetType || !isRecordId(id)) return SHARE_TARGET_INVALID;
    const targetId = new Types.ObjectId(id);
    // The name stays empty until the lookup below has confirmed the target.
    targets.set(keyOf(targetType, targetId), { targetType, targetId, targetName: "" });
  }
  // Holds the same objects as the map, so the names filled in further down appear in the returned
  // array.
  const wanted = [...targets.values()];
  // One lookup per type, not per target: three companies and two members take two finder calls.
  const found = await Promise.all(
    [...new Set(wanted.map(({ targetType }) => targetType))].map(async (type) => {
      const ids = wanted.flatMap(({ targetType, targetId }) =>
        targetType === type ? targetId : [],
      );
      const names = await NAME_FINDERS[type](ids, agentId);
      return names.map(([id, name]) => [keyOf(type, id), name ?? ""] as const);
    }),
  );
  const names = new Map(found.flat());
  for (const [key, target] of targets) {
    const name = names.get(key);
    // Compared with undefined and not by truthiness, because a record without a name has "" here
    // and is still valid.
    if (name === undefined) return SHARE_TARGET_INVALID;
    target.targetName = name;
  }
  return wanted;
}

function forAudit({ targetType, targetId, targetName }: Target) {
  return { type: targetType, id: targetId, name: targetName };
}

interface SharedFile {
  file: HydratedDocument<FileRow>;
  added: Target[];
}

/** Null if there is no such file. */
async function addTargets(
  actor: Actor,
  id: string,
  targets: readonly Target[],
): Promise<SharedFile | Refused | null> {
  // Read anew on each attempt, so that a retry sees the shares that another request has saved
  // meanwhile.
  const file = await Files.findOne(buildMutationFilter(actor, id));
  if (!file) return null;
  const present = new Set(file.sharedWith.map((entry) => keyOf(entry.targetType, entry.targetId)));
  const added = targets.filter(
    ({ targetType, targetId }) => !present.has(keyOf(targetType, targetId)),
  );
  // Nothing new to add, so nothing is written and the existing shares keep their date and sharer.
  if (added.length === 0) return { file, added };
  const sharer = { sharedAt: new Date(), sharedById: actor.ownerId, sharedByName: actor.ownerName };
  file.sharedWith.push(...added.map((target) => ({ ...target, ...sharer })));
  // Checked after the push but before the save, so the list is judged at its new length and a
  // refusal leaves the database as it was.
  if (isFull(file)) return TOO_MANY_RECIPIENTS;
  const isSaved = await saveNewShares(file, added, ["targetType", "targetId"]);
  // An unsuccessful save starts over. Targets that a parallel request added are then found in
  // `present` and drop out, so they aren't stored twice.
  return isSaved ? { file, added } : addTargets(actor, id, targets);
}

/**
 * Validates the whole list before touching the file. If each element is incomplete, no targets
 * remain and the answer is the unchanged share list.
 */
export const share = fileHandler<typeof filesApi.share>(
  "[files/share]",
  async (req, res, actor) => {
    const list = req.body.targets;
    if (!Array.isArray(list) || list.length === 0) return refusedByCode(400, "NO_TARGETS");
    const targets = await readTargets(list, actor.agentId);
    if (targets instanceof Refused) return targets;
    const shared = await addTargets(actor, req.params.id, targets);
    if (!shared) return FILE_NOT_FOUND;
    // Null and Refused are separate outcomes of addTargets; both must be ruled out before the file
    // is unpacked.
    if (shared instanceof Refused) return shared;
    const { file, added } = shared;
    const { originalName, sharedWith } = file;
    const meta = { originalName, recipientCount: added.length, targets: added.map(forAudit) };
    await auditFile(req, file, { action: ACTIONS.FILE_SHARED, meta });
    return res.json({ success: true, sharedWith });
  },
);

export const unshare = fileHandler<typeof filesApi.unshare>(
  "[files/unshare]",
  async (req, res, actor) => {
    const { id, targetId } = req.params;
    const file = await Files.findOne(buildMutationFilter(actor, id)).lean();
    if (!file) return FILE_NOT_FOUND;
    // Matches by id alone, as the $pull below does: a person shared with as "team" and as "user"
    // loses both entries in one call.
    const removed = file.sharedWith.filter((entry) => isSameId(entry.targetId, targetId));
    if (removed.length === 0) return refusedByCode(404, "SHARE_NOT_FOUND");
    const pull = { $pull: { sharedWith: { targetId } } };
    // The updated record is returned, so the answer also shows shares that were added since the
    // first read.
    const after = await Files.findByIdAndUpdate(file._id, pull, { returnDocument: "after" }).lean();
    if (!after) return FILE_NOT_FOUND;
    // The names come from the first read, because the updated record no longer has the removed
    // entries.
    const meta = { originalName: file.originalName, targetId, targets: removed.map(forAudit) };
    await auditFile(req, file, { action: ACTIONS.FILE_UNSHARED, meta });
    return res.json({ success: true, sharedWith: after.sharedWith });
  },
);
