/** Saving a long text that a colleague may have changed since the client loaded it. */
import { CHANGED_MEANWHILE as REFUSAL, isChangedMeanwhile } from "@quorvex/rules/editing/digest";
import mongoose, { type HydratedDocument } from "mongoose";
import { bothLanguages } from "../platform/answers.ts";
import { withCode } from "../platform/refused.ts";

export const CHANGED_MEANWHILE = withCode(409, REFUSAL.code, bothLanguages(REFUSAL));

/**
 * Saves the record, unless its text `field` is no longer the one that the client loaded. Returns false if it
 * isn't. Without a digest, as from an older client, the later save wins.
 */
export async function saveOverLoaded<Field extends string>(
  record: HydratedDocument<Record<Field, string>>,
  field: Field,
  { stored, loadedDigest }: { stored: string; loadedDigest: unknown },
): Promise<boolean> {
  if (!record.isModified(field) || loadedDigest === undefined) {
    await record.save();
    return true;
  }
  if (isChangedMeanwhile({ loadedDigest, stored, wanted: record.get(field) })) return false;
  // Another save can come between the read and this write. An empty text may be missing.
  record.$where = { [field]: stored || { $in: ["", null] } };
  try {
    await record.save();
    return true;
  } catch (error) {
    if (error instanceof mongoose.Error.DocumentNotFoundError) return false;
    throw error;
  }
}
