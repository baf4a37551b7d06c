import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { TimesheetImportRows } from "../../records/workforce/timesheetImportRows.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { LARGE_FILE_ROWS as ROWS, prepareLargeImport } from "../../../test/largeHoursFile.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi({ TIMESHEET_PARSE_TIMEOUT_MS: "120000" });
});
afterAll(() => api.stop());

/** Only the first 20 of the 300 parts reach the database; the rest would only slow the test down. */
function shortenWrites(): void {
  const rows = TimesheetImportRows.collection;
  const write = rows.bulkWrite.bind(rows);
  let parts = 0;
  vi.spyOn(rows, "bulkWrite").mockImplementation((...sent) => {
    parts += 1;
    return parts <= 20 ? write(...sent) : Promise.resolve({} as never);
  });
}

/** Counts the rows that this thread unpacks (each part is a JSON array) in every turn of the event loop. */
function countRowsPerTurn(): () => number[] {
  const parse = vi.spyOn(JSON, "parse");
  const counts: number[] = [];
  const endTurn = () => {
    const parts = parse.mock.results.flatMap(({ value }) =>
      Array.isArray(value) ? value.length : [],
    );
    if (parts.length > 0) counts.push(parts.reduce((sum, rows) => sum + rows));
    parse.mockClear();
    next = setImmediate(endTurn);
  };
  let next = setImmediate(endTurn);
  return () => {
    clearImmediate(next);
    return counts;
  };
}

test(
  "150,000 rows are imported in small parts, so other requests get their turn",
  { timeout: 600_000 },
  async () => {
    const importFile = await prepareLargeImport(api.url);
    shortenWrites();
    const stopCounting = countRowsPerTurn();
    const summary = await importFile();
    const rowsPerTurn = stopCounting();

    expect(summary).toMatchObject({
      rows: ROWS,
      matched: ROWS / 2,
      unmatched: ROWS / 2,
      employees: 100,
    });
    expect(rowsPerTurn.reduce((sum, rows) => sum + rows, 0)).toBeGreaterThan(ROWS);
    expect(Math.max(...rowsPerTurn)).toBeLessThanOrEqual(1_000);
  },
);
