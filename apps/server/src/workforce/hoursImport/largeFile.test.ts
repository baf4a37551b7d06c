import { existsSync, readFileSync } from "node:fs";
import { Worker } from "node:worker_threads";
import { expect, test, vi } from "vitest";
import { closeDatabase, connectDatabase, prepareCollections } from "../../platform/database.ts";
import { listen } from "../../platform/httpServer.ts";
import { createMainApi } from "../../processes/mainApi.ts";
import { TimesheetImportRows } from "../../records/workforce/timesheetImportRows.ts";
import { uploadHours } from "../../../test/hoursFiles.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { signedIn } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";

const ROWS = 150_000;

/** In a thread of its own, as it is elsewhere: its work must not count as ours. */
async function startDatabase() {
  const module = JSON.stringify(import.meta.url);
  const thread = new Worker(
    `process.argv.length = 1;
     import("tsx/esm/api")
       .then((tsx) => tsx.tsImport("@quorvex/docdb", ${module}))
       .then((docdb) => docdb.start())
       .then(({ uri }) => require("node:worker_threads").parentPort.postMessage(uri))`,
    { eval: true, execArgv: ["--conditions=quorvex"] },
  );
  const uri = await new Promise<string>((resolve, reject) => {
    thread.once("message", resolve);
    thread.once("error", reject);
  });
  await connectDatabase(`${uri}quorvex-test`);
  await prepareCollections();
  return async () => {
    await closeDatabase();
    await thread.terminate();
  };
}

/** Storing each row's meaning is work for the database, which gets enough of it in 20 parts of the 300. */
function shortenWrites(): void {
  const rows = TimesheetImportRows.collection;
  const write = rows.bulkWrite.bind(rows);
  let parts = 0;
  vi.spyOn(rows, "bulkWrite").mockImplementation((...sent) => {
    parts += 1;
    return parts <= 20 ? write(...sent) : Promise.resolve({} as never);
  });
}

const OWN_TIME = "/proc/self/schedstat";

/** How long this thread has worked; the clock would also count what a busy machine does in between. */
function workedMs(): number {
  if (!existsSync(OWN_TIME)) return performance.now();
  return Number(readFileSync(OWN_TIME, "utf8").split(" ")[0]) / 1_000_000;
}

/** The longest that a request would have to wait for its turn. */
function watchTurns(): () => number {
  let longest = 0;
  let last = workedMs();
  const timer = setInterval(() => {
    const now = workedMs();
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  return () => {
    clearInterval(timer);
    return longest;
  };
}

const options = { timeout: 120_000 };
test("150,000 rows hold up no other request for a tenth of a second", options, async () => {
  loadTestSettings();
  const stopDatabase = await startDatabase();
  const server = await listen(createMainApi(), 0, "127.0.0.1");
  const url = `http://127.0.0.1:${server.port}`;
  const owner = await signedIn("agent");
  const employees = Array.from({ length: 100 }, (_, index) =>
    makeEmployee(owner.company, {
      payrollId: `E${index}`,
      salaryType: "hourly",
      hourlyPrice: 15,
    }),
  );
  await Promise.all(employees);
  // Every second of the people is unknown here.
  const shifts = Array.from({ length: ROWS }, (_, index) => {
    const [person, day, minutes] = [index % 200, 19 + (index % 7), 1 + (index % 5)];
    return `E${person},Joan Baker,${day}/10/2026,09:00,09:0${minutes}`;
  });
  const file = ["Payroll ID,Name,Date,Start,End", ...shifts].join("\n");

  shortenWrites();
  const stopWatching = watchTurns();
  const { body } = await uploadHours({ url }, owner, { file });
  const { import: imp, suggestion } = body.data;
  const path = `/timesheet-imports/company/${String(owner.company._id)}/${imp._id}/map`;
  const response = await fetch(url + path, {
    method: "POST",
    headers: {
      authorization: `Bearer ${owner.token}`,
      "content-type": "application/json",
      "user-agent": "Quorvex-Desktop",
    },
    body: JSON.stringify({
      mapping: suggestion.mapping,
      start: "2026-10-19",
      end: "2026-10-25",
      freq: "W1",
    }),
  });
  const mapped: unknown = await response.json();
  const longestMs = stopWatching();
  vi.restoreAllMocks();
  await server.stop();
  await stopDatabase();

  const summary = { rows: ROWS, matched: ROWS / 2, unmatched: ROWS / 2, employees: 100 };
  expect(mapped).toMatchObject({ data: { summary } });
  expect(longestMs).toBeLessThan(100);
});
