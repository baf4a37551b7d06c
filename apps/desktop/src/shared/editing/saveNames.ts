import { CHANGED_MEANWHILE, digestOf } from "@quorvex/rules/editing/digest";
import { toFailure } from "../api/failure.ts";

const MOST_TRIES = 5;

interface Names<Entry> {
  /** As the form had loaded them. */
  loaded: readonly Entry[];
  /** With the user's changes; undefined if there are none. */
  mine: readonly Entry[] | undefined;
  nameOf: (entry: Entry) => string;
}

/** The stored list with the names that the user has added, and without those that they have removed. */
export function mergeNames<Entry>(
  { loaded, mine = loaded, nameOf }: Names<Entry>,
  stored: readonly Entry[],
): Entry[] {
  const setOf = (list: readonly Entry[]) => new Set(list.map(nameOf));
  const [before, wanted, current] = [setOf(loaded), setOf(mine), setOf(stored)];
  return [
    ...stored.filter((entry) => wanted.has(nameOf(entry)) || !before.has(nameOf(entry))),
    ...mine.filter((entry) => !before.has(nameOf(entry)) && !current.has(nameOf(entry))),
  ];
}

/**
 * Saves a record with a short list of names. If a colleague has changed the list meanwhile, the user's own
 * additions and removals are made in the newer one, and that is saved.
 */
export async function saveNames<Entry, Answer>(
  names: Names<Entry>,
  /** Without a list, the record's own stays as it is. */
  save: (list?: Entry[], loadedDigest?: string) => Promise<Answer>,
  readNewer: () => Promise<readonly Entry[]>,
): Promise<Answer> {
  if (!names.mine) return save();
  let [list, stored] = [[...names.mine], names.loaded];
  for (let triesLeft = MOST_TRIES - 1; ; triesLeft--) {
    try {
      return await save(list, digestOf(stored));
    } catch (error) {
      const { code, field } = toFailure(error);
      // A text can't be merged: `useTextSave` asks about it.
      const isList = code === CHANGED_MEANWHILE.code && field !== "description";
      if (!isList || triesLeft === 0) throw error;
    }
    stored = await readNewer();
    list = mergeNames(names, stored);
  }
}
