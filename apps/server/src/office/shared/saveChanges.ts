import mongoose, { type Document } from "mongoose";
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
