import mongoose, { type Document, type HydratedDocument } from "mongoose";
import { changedMeanwhile, type SavedRow, saveOverAllLoaded } from "../../documents/loadedText.ts";
import type { Refused } from "../../platform/requests/refused.ts";
import { definedFields } from "./input.ts";

/**
 * Validates and saves the changes that aren't undefined; only changed fields are written. False when
 * somebody deleted the record after it was read.
 */
export async function saveChanges(record: Document, changes: object): Promise<boolean> {
  try {
    await record.set(definedFields(changes)).save();
    return true;
  } catch (error) {
    if (error instanceof mongoose.Error.DocumentNotFoundError) return false;
    throw error;
  }
}

/**
 * Like `saveChanges`, for fields that are saved as a whole. Two people who each add a name or a sentence would
 * otherwise lose the first one's, so the save is refused if the stored field isn't the one that the client loaded.
 */
export async function saveOverSeen<Field extends string>(
  record: HydratedDocument<SavedRow<NoInfer<Field>>>,
  changes: object,
  { digests, notFound }: { digests: Record<Field, unknown>; notFound: Refused },
): Promise<Refused | null> {
  const stored = record.toObject();
  record.set(definedFields(changes));
  try {
    const field = await saveOverAllLoaded(record, { stored, digests });
    return field && changedMeanwhile(field);
  } catch (error) {
    if (error instanceof mongoose.Error.DocumentNotFoundError) return notFound;
    throw error;
  }
}
