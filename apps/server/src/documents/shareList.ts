/** The share lists of documents, library folders and files. */
import mongoose, { type Document, type Types } from "mongoose";
import { refused } from "../platform/requests/refused.ts";

const MAX_RECIPIENTS = 200;
/** A list of records gives so many recipients of each, and their number. */
const LISTED_RECIPIENTS = 20;

export const TOO_MANY_RECIPIENTS = refused(400, {
  code: "TOO_MANY_RECIPIENTS",
  tr: `En fazla ${MAX_RECIPIENTS} kişiyle paylaşılabilir`,
  en: `It can be shared with at most ${MAX_RECIPIENTS} people`,
});

interface Shared {
  sharedWith: object[];
}

/** What saving a record needs of it. */
export type Saveable = Pick<Document, "save" | "$where">;

/**
 * Saves the record, to whose list `added` has just been appended. False if another request has stored one of them
 * meanwhile, or the record is gone: read it again. `keys` are the fields that no two entries have in common.
 */
export async function saveNewShares<Entry extends object>(
  record: Saveable,
  added: readonly Entry[],
  keys: readonly (keyof Entry)[],
): Promise<boolean> {
  const keyOf = (entry: Entry) => Object.fromEntries(keys.map((key) => [key, entry[key]]));
  record.$where = {
    $nor: added.map((entry) => ({ sharedWith: { $elemMatch: keyOf(entry) } })),
    // Otherwise two requests at the same moment could exceed the limit together.
    [`sharedWith.${MAX_RECIPIENTS - added.length}`]: { $exists: false },
  };
  try {
    await record.save();
    return true;
  } catch (error) {
    const { DocumentNotFoundError, VersionError } = mongoose.Error;
    if (error instanceof DocumentNotFoundError || error instanceof VersionError) return false;
    throw error;
  }
}

export function isFull({ sharedWith }: Shared): boolean {
  return sharedWith.length > MAX_RECIPIENTS;
}

const ALL = { $ifNull: ["$sharedWith", []] };

/** A projection for lists of records. */
export const LISTED_SHARES = {
  // At the top of a projection, `$slice` would be another operator.
  sharedWith: { $ifNull: [{ $slice: ["$sharedWith", LISTED_RECIPIENTS] }, []] },
  sharedWithCount: { $size: ALL },
};

/** The viewer's own entry, which may be none of the listed ones. */
export function ownShare(viewerId: Types.ObjectId) {
  return { $filter: { input: ALL, cond: { $eq: ["$$this.userId", viewerId] } } };
}
