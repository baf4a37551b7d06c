/** A change that is logged with a small body is logged with the largest one too. */
import { expect, test } from "vitest";
import type { Change } from "./databaseWatch.ts";
import { startForFile, type SweepTarget, titled } from "./sweep.ts";
import { worstBodies } from "./worstBodies.ts";

/** A row holds only the start of a letter, so a longer one would show no more. */
const LETTER_CHARACTERS = 1_000_000;

const isLogged = (changes: readonly Change[]) =>
  changes.some(({ collection }) => collection === "logs");

/** The collections whose records have changed. Counted attempts are no records. */
const changedIn = (changes: readonly Change[]) =>
  changes
    .map(({ collection }) => collection)
    .filter((name) => name !== "logs" && name !== "ratelimithits");

export function sweepLoggedChanges(target: SweepTarget): void {
  const { setup, send, sendText, plausible } = startForFile(target);
  const writes = target.routes.filter(({ method }) => method !== "GET");
  test.each(titled(writes))("%s", async (_title, route) => {
    const { token, ids } = setup().owner;
    const sendUsual = () => send(route, plausible(route, ids), token);
    const usual = (await sendUsual()).changes;
    if (!isLogged(usual)) return;
    const records = new Set(changedIn(usual));
    const unlogged: string[] = [];
    for (const { name, method, url, json } of worstBodies(target, route, ids, LETTER_CHARACTERS)) {
      const { changes } = await sendText(method, url, { token, body: json.toString() });
      const isChanged = changedIn(changes).some((collection) => records.has(collection));
      if (isChanged && !isLogged(changes)) unlogged.push(name);
    }
    // The usual request's row can have come late from the route before, which a second one shows.
    const isSure = unlogged.length > 0 && isLogged((await sendUsual()).changes);
    expect(isSure ? unlogged : []).toEqual([]);
  });
}
