/** Saving a long text or a list that a colleague may have changed since the client loaded it. */
import { CHANGED_MEANWHILE as REFUSAL, isChangedMeanwhile } from "@quorvex/rules/editing/digest";
import mongoose, { type HydratedDocument, type Model } from "mongoose";
import { bothLanguages, refusedByCode } from "../platform/requests/refused.ts";

export const CHANGED_MEANWHILE = refusedByCode(409, REFUSAL.code, {
  message: bothLanguages(REFUSAL),
});

export type SavedRow<Field extends string> = Partial<Record<Field, unknown>> & { updatedAt?: Date };

/**
 * Saves the record, unless its `field` is no longer the one that the client loaded. Returns false if it
 * isn't. Without a digest, as from an older client, the later save wins.
 */
export async function saveOverLoaded<Field extends string>(
  record: HydratedDocument<SavedRow<Field>>,
  field: Field,
  { stored, loadedDigest }: { stored: SavedRow<Field>; loadedDigest: unknown },
): Promise<boolean> {
  if (!record.isModified(field) || loadedDigest === undefined) {
    await record.save();
    return true;
  }
  const wanted: unknown = record.get(field);
  if (isChangedMeanwhile({ loadedDigest, stored: stored[field], wanted })) return false;
  // Another save can come between the read and this write. The filter doesn't hold the field itself: MongoDB
  // refuses a command above 16 MB, and a letter with pictures can have 10.
  record.$where = { updatedAt: stored.updatedAt ?? null };
  try {
    await record.save();
    return true;
  } catch (error) {
    if (!(error instanceof mongoose.Error.DocumentNotFoundError)) throw error;
  }
  // Sharing and filing change the record too, but not this field.
  const current = await record
    .$model<Model<SavedRow<Field>>>()
    .findById(record._id)
    .select([field, "updatedAt"])
    .lean<SavedRow<Field> | null>();
  return current !== null && saveOverLoaded(record, field, { stored: current, loadedDigest });
}
