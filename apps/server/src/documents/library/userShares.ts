/** The share lists of documents and library folders. */
import type { Fields } from "@quorvex/contracts/auditLog";
import type { Owned, UserShare } from "@quorvex/contracts/sharing";
import type { Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { Refused } from "../../platform/requests/refused.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { idOf, objectsIn } from "../input.ts";
import { buildMutationFilter } from "../ownership.ts";
import { isFull, type Saveable, saveNewShares, TOO_MANY_RECIPIENTS } from "../shareList.ts";

type Share = UserShare<Types.ObjectId, Date>;

const LIMITS = { name: 200 };

export interface Shareable extends Pick<Owned<Types.ObjectId>, "ownerId" | "ownerName"> {
  sharedWith: Share[];
}

/** A record as a list reads it, with the first entries only. */
export interface ListedShares {
  sharedWithCount?: number;
  /** The viewer's own entry, if there is one. */
  ownShares?: Share[];
}

/** A record from elsewhere may lack the list. */
type MaybeShared = Partial<Pick<Shareable, "sharedWith">>;

export function shareOf({ sharedWith }: MaybeShared, userId: unknown): Share | undefined {
  return sharedWith?.find((entry) => isSameId(entry.userId, userId));
}

/** Who shared the record with the viewer; nothing for its owner and for a viewer who isn't in the list. */
export function sharerFor(record: Shareable & ListedShares, viewer: Actor) {
  if (isSameId(record.ownerId, viewer.ownerId)) return undefined;
  const entry = shareOf({ sharedWith: record.ownShares ?? record.sharedWith }, viewer.ownerId);
  if (!entry) return undefined;
  return {
    sharedBy: String(entry.sharedById ?? record.ownerId),
    sharedByName: entry.sharedByName || record.ownerName || "",
  };
}

/** The record for a response. */
export function withShareCount<Row extends Shareable & ListedShares>({
  ownShares: _own,
  ...row
}: Row) {
  const sharedWith = (row as MaybeShared).sharedWith ?? [];
  return { ...row, sharedWith, sharedWithCount: row.sharedWithCount ?? sharedWith.length };
}

/** The complete entries of a request that aren't in the list yet. */
function readNewShares({ sharedWith }: Shareable, targets: unknown[], actor: Actor) {
  const known = new Set(sharedWith.map(({ userId }) => String(userId)));
  const sharer = { sharedAt: new Date(), sharedById: actor.ownerId, sharedByName: actor.ownerName };
  const added: Share[] = [];
  for (const { userId: id, userType, userName } of objectsIn(targets)) {
    if (!id || !userType || !userName) continue;
    const userId = idOf(id);
    if (known.has(String(userId))) continue;
    const tooLong = refuseLongText(LIMITS, { name: userName });
    if (tooLong) return tooLong;
    known.add(String(userId));
    // The schema validates the type and the name when the record is saved.
    added.push({ userId, userType, userName, ...sharer } as Share);
  }
  return added;
}

/**
 * Shares the record that `find` reads. Returns it with the new recipients in the audit log's form, or with null if
 * there were none; null if there is no such record; or a refusal.
 */
export async function addRecipients<Row extends Shareable & Saveable>(
  find: () => Promise<Row | null>,
  targets: unknown[],
  actor: Actor,
): Promise<{ record: Row; added: Fields | null } | Refused | null> {
  const record = await find();
  if (!record) return null;
  const added = readNewShares(record, targets, actor);
  if (!Array.isArray(added)) return added;
  if (added.length === 0) return { record, added: null };
  record.sharedWith.push(...added);
  if (isFull(record)) return TOO_MANY_RECIPIENTS;
  if (!(await saveNewShares(record, added, ["userId"]))) return addRecipients(find, targets, actor);
  return {
    record,
    added: {
      recipientCount: added.length,
      targetIds: added.map(({ userId }) => String(userId)),
      targetNames: added.map(({ userName }) => userName),
    },
  };
}

/** The record from which `userId` may be removed: a recipient needs no right to remove itself. */
export function unshareFilter(actor: Actor, id: string, userId: string) {
  return isSameId(actor.ownerId, userId)
    ? { _id: idOf(id), "sharedWith.userId": actor.ownerId }
    : buildMutationFilter(actor, id);
}

export function describeRemoval({ userId, userName }: Share, actor: Actor) {
  const selfRemoved = isSameId(userId, actor.ownerId);
  return { targetId: String(userId), targetName: userName, selfRemoved };
}
