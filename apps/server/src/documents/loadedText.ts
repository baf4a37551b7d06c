/** Saving a long text or a list that a colleague may have changed since the client loaded it. */
import { CHANGED_MEANWHILE as REFUSAL, isChangedMeanwhile } from "@quorvex/rules/editing/digest";
import mongoose, { type HydratedDocument, type Model } from "mongoose";
import { bothLanguages, refusedByCode } from "../platform/requests/refused.ts";

export const CHANGED_MEANWHILE = refusedByCode(409, REFUSAL.code, {
  message: bothLanguages(REFUSAL),
});

/** For a record with several such fields. */
export const changedMeanwhile = (field: string) =>
  refusedByCode(409, REFUSAL.code, { message: bothLanguages(REFUSAL), field });

export type SavedRow<Field extends string> = Partial<Record<Field, unknown>> & { updatedAt?: Date };

interface Loaded<Field extends string> {
  stored: SavedRow<Field>;
  /** Without a digest, as from an older client, the later save of the field wins. */
  digests: Partial<Record<Field, unknown>>;
}

/**
 * Saves the record, unless one of these fields is no longer what the client loaded. Returns that field, or null once
 * the record is saved.
 */
export async function saveOverAllLoaded<Field extends string>(
  record: HydratedDocument<SavedRow<Field>>,
  { stored, digests }: Loaded<Field>,
): Promise<Field | null> {
  const fields = (Object.keys(digests) as Field[]).filter(
    (field) => digests[field] !== undefined && record.isModified(field),
  );
  const [first] = fields;
  if (first === undefined) {
    await record.save();
    return null;
  }
  const changed = fields.find((field) =>
    isChangedMeanwhile({
      loadedDigest: digests[field],
      stored: stored[field],
      wanted: record.get(field) as unknown,
    }),
  );
  if (changed !== undefined) return changed;
  // Another save can come between the read and this write. The filter doesn't hold the field itself: MongoDB
  // refuses a command above 16 MB, and a letter with pictures can have 10.
  record.$where = { updatedAt: stored.updatedAt ?? null };
  try {
    await record.save();
    return null;
  } catch (error) {
    if (!(error instanceof mongoose.Error.DocumentNotFoundError)) throw error;
  }
  // Sharing and filing change the record too, but not these fields.
  const current = await record
    .$model<Model<SavedRow<Field>>>()
    .findById(record._id)
    .select([...fields, "updatedAt"])
    .lean<SavedRow<Field> | null>();
  return current === null ? first : saveOverAllLoaded(record, { stored: current, digests });
}

/** Like `saveOverAllLoaded`, for a record with one such field. True once the record is saved. */
export async function saveOverLoaded<Field extends string>(
  record: HydratedDocument<SavedRow<Field>>,
  field: Field,
  { stored, loadedDigest }: { stored: SavedRow<Field>; loadedDigest: unknown },
): Promise<boolean> {
  const digests = { [field]: loadedDigest } as Record<Field, unknown>;
  return (await saveOverAllLoaded(record, { stored, digests })) === null;
}
