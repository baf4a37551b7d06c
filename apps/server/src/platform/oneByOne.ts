import { setImmediate as nextTurn } from "node:timers/promises";

/**
 * Handles rows in their order. Other requests go on after each row: a row that waits for nothing would otherwise make
 * them wait for the whole list.
 */
export async function oneByOne<Row, Result>(
  rows: readonly Row[],
  handle: (row: Row) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  for (const row of rows) {
    results.push(await handle(row));
    await nextTurn();
  }
  return results;
}
