/** The share lists of documents and library folders. */
import type { Owned, UserShare } from "@quorvex/contracts/sharing";
import type { Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";
import { isSameId } from "../../platform/recordId.ts";
import { Refused } from "../../platform/refused.ts";
import { refuseLongText } from "../../platform/textLimits.ts";
import { idOf, objectsIn } from "../input.ts";
import { buildMutationFilter } from "../ownership.ts";

type Share = UserShare<Types.ObjectId, Date>;

/** The list of documents holds all recipients of each. */
const MAX_RECIPIENTS = 200;
const LIMITS = { name: 200 };
const TOO_MANY = new Refused(400, {
  code: "TOO_MANY_RECIPIENTS",
  message: `En fazla ${MAX_RECIPIENTS} kişiyle paylaşılabilir / It can be shared with at most ${MAX_RECIPIENTS} people`,
});

export interface Shareable extends Pick<Owned<Types.ObjectId>, "ownerId" | "ownerName"> {
  sharedWith: Share[];
}

export function shareOf({ sharedWith }: Shareable, userId: unknown): Share | undefined {
  return sharedWith.find((entry) => isSameId(entry.userId, userId));
}

/** Who shared the record with the viewer; nothing for its owner and for a viewer who isn't in the list. */
export function sharerFor(record: Shareable, viewer: Actor) {
  const entry = isSameId(record.ownerId, viewer.ownerId) ? null : shareOf(record, viewer.ownerId);
  if (!entry) return undefined;
  return {
    sharedBy: String(entry.sharedById ?? record.ownerId),
    sharedByName: entry.sharedByName || record.ownerName || "",
  };
}

/**
 * Appends and saves the recipients that are complete and not yet in the list. Returns them in the
 * audit log's form, null if there were none, or a refusal.
 */
export async function addRecipients(
  record: Shareable & { save(): Promise<unknown> },
  targets: unknown[],
  actor: Actor,
) {
  const known = new Set(record.sharedWith.map(({ userId }) => String(userId)));
  const sharer = { sharedAt: new Date(), sharedById: actor.ownerId, sharedByName: actor.ownerName };
  const firstNew = record.sharedWith.length;
  for (const { userId: id, userType, userName } of objectsIn(targets)) {
    if (!id || !userType || !userName) continue;
    const userId = idOf(id);
    if (known.has(String(userId))) continue;
    const tooLong = refuseLongText(LIMITS, { name: userName });
    if (tooLong) return tooLong;
    known.add(String(userId));
    // The schema validates the type and the name when the record is saved.
    record.sharedWith.push({ userId, userType, userName, ...sharer } as Share);
  }
  const added = record.sharedWith.slice(firstNew);
  if (added.length === 0) return null;
  if (record.sharedWith.length > MAX_RECIPIENTS) return TOO_MANY;
  await record.save();
  return {
    recipientCount: added.length,
    targetIds: Array.from(added, ({ userId }) => String(userId)),
    targetNames: Array.from(added, ({ userName }) => userName),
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
