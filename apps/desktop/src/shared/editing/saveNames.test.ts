/*
 * Checks the merge of names alone, then the loop that saves, reads the newer list and merges
 * again. The second test plays the server with a `stored` list that refuses an outdated digest.
 */
import { CHANGED_MEANWHILE, digestOf } from "@quorvex/rules/editing/digest";
import { expect, test } from "vitest";
import { ApiError } from "../api/failure.ts";
import { mergeNames, saveNames } from "./saveNames.ts";

const REFUSAL = new ApiError({ statusCode: 409, message: "", code: CHANGED_MEANWHILE.code });
const nameOf = (name: string) => name;
/**
 * The filter makes "" an empty list, not a list with one empty name.
 */
const namesIn = (text: string) => text.split(" ").filter(Boolean);

test.each([
  ["both added one", "Al", "Al Bo", "Al Cy", "Al Cy Bo"],
  ["both added the same one", "Al", "Al Bo", "Al Bo", "Al Bo"],
  ["I removed one, they added one", "Al Bo", "Bo", "Al Bo Cy", "Bo Cy"],
  ["they removed one that I kept", "Al Bo", "Al Bo Cy", "Bo", "Bo Cy"],
  ["I emptied the list, they added one", "Al Bo", "", "Al Bo Cy", "Cy"],
])("%s", (_case, loaded, mine, stored, merged) => {
  const names = { loaded: namesIn(loaded), mine: namesIn(mine), nameOf };
  expect(mergeNames(names, namesIn(stored))).toEqual(namesIn(merged));
});

test("two colleagues in a row are merged, and a list that never rests is given up", async () => {
  let stored = ["Al", "Cy"];
  let colleaguesLeft = 1;
  async function save(list: readonly string[] = [], loadedDigest?: string): Promise<void> {
    if (loadedDigest !== digestOf(stored)) throw REFUSAL;
    stored = [...list];
  }
  // Returns the list from before the colleague's next save, so the digest made from it is already
  // outdated. The first run is refused with Al, then with Al Cy, and succeeds with Al Cy D0.
  async function readNewer(): Promise<string[]> {
    const seen = stored;
    if (colleaguesLeft-- > 0) stored = [...stored, `D${colleaguesLeft}`];
    return seen;
  }
  const names = { loaded: ["Al"], mine: ["Al", "Bo"], nameOf };
  await saveNames(names, save, readNewer);
  expect(stored).toEqual(["Al", "Cy", "D0", "Bo"]);
  // Infinity stays Infinity when decremented, so every read is followed by another change until
  // the tries run out.
  colleaguesLeft = Infinity;
  await expect(saveNames(names, save, readNewer)).rejects.toBe(REFUSAL);
});
