/** A client gives each send an id, and repeats it with the same one if the answer was lost. */
import { createHash } from "node:crypto";
import { CLIENT_ID } from "@quorvex/contracts/chat";
import { Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";

/** A send id that doesn't match `CLIENT_ID` is ignored, not refused. */
export function sendIdOf(value: unknown): string | undefined {
  return typeof value === "string" && CLIENT_ID.test(value) ? value : undefined;
}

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
