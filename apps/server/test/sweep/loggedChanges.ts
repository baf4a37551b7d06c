/** A change that is logged with a small body is logged with the largest one too. */
import { expect, test } from "vitest";
import type { Change } from "./databaseWatch.ts";
import { startForFile, type SweepTarget, titled } from "./sweep.ts";
import { worstBodies } from "./worstBodies.ts";

/** Counted attempts are no records, and the copy of a tax form is renewed whenever somebody looks at it. */
const NO_RECORDS = new Set(["ratelimithits", "p45documents", "p60documents"]);

/** A row holds only the start of a letter, so a longer one would show no more. */
const LETTER_CHARACTERS = 1_000_000;

interface Log {
  collection: string;
  /** If given, every other route must log the usual request. Otherwise the sweep only tests those that do. */
  unlogged?: readonly string[];
}

export function sweepLoggedChanges(
  target: SweepTarget,
  { collection: log, unlogged }: Log = { collection: "logs" },
): void {
  const isLogged = (changes: readonly Change[]) =>
    changes.some(({ collection }) => collection === log);
  /** The collections whose records have changed. */
  const changedIn = (changes: readonly Change[]) =>
    changes
      .map(({ collection }) => collection)
      .filter((name) => name !== log && !NO_RECORDS.has(name));

  const { setup, send, sendText, plausible } = startForFile(target);
  const writes = target.routes.filter(({ method }) => method !== "GET");
  test.each(titled(writes))("%s", async (_title, route) => {
    const { token, ids } = setup().owner;
    const usual = await send(route, plausible(route, ids), token);
    const isTested = isLogged(usual.changes);
    const mayBeUnlogged = unlogged?.includes(route.name) ?? true;
    const faults = isTested || mayBeUnlogged ? [] : [`${usual.status} ${usual.sent}`];
    const records = new Set(changedIn(usual.changes));
    const bodies = isTested ? worstBodies(target, route, ids, LETTER_CHARACTERS) : [];
    for (const { name, method, url, json } of bodies) {
      const { changes } = await sendText(method, url, { token, body: json.toString() });
      const isChanged = changedIn(changes).some((collection) => records.has(collection));
      if (isChanged && !isLogged(changes)) faults.push(name);
    }
    expect(faults).toEqual([]);
  });
}
