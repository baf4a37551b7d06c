import mongoose, { type Document, type HydratedDocument } from "mongoose";
import { CHANGED_MEANWHILE, type SavedRow, saveOverLoaded } from "../../documents/loadedText.ts";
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
 * Like `saveChanges`, for a record with a list that is saved as a whole. Two people who each add a name would
 * otherwise lose the first one's, so the save is refused if the stored list isn't the one that the client loaded.
 */
export async function saveWithList<Field extends string>(
  record: HydratedDocument<SavedRow<Field>>,
  changes: object,
  list: { field: Field; loadedDigest: unknown; notFound: Refused },
): Promise<Refused | null> {
  const { field, loadedDigest, notFound } = list;
  const stored = record.toObject();
  record.set(definedFields(changes));
  try {
    const isSaved = await saveOverLoaded(record, field, { stored, loadedDigest });
    return isSaved ? null : CHANGED_MEANWHILE;
  } catch (error) {
    if (error instanceof mongoose.Error.DocumentNotFoundError) return notFound;
    throw error;
  }
}
