import { createHash } from "node:crypto";
import { Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";
import { sendIdOf } from "../chat/chatInput.ts";

/**
 * The id of the record that a send creates. A person's repeat has the same `clientId` and so gets the same id: the
 * handler then finds the record that the first send has stored, whose answer was lost.
 */
export function sentRecordId({ ownerId }: Actor, clientId: unknown): Types.ObjectId {
  const sendId = sendIdOf(clientId);
  if (!sendId) return new Types.ObjectId();
  const hash = createHash("sha256")
    .update(`${String(ownerId)}:${sendId}`)
    .digest("hex");
  return new Types.ObjectId(hash.slice(0, 24));
}
