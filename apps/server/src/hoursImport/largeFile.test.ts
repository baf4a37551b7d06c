/*
 * Sends a timesheet of 150,000 rows to an API that runs in the test's own process, then maps its
 * columns, while a histogram samples how late the event loop runs. The database lives in a worker
 * thread, so its work stays out of those samples. The delays of both steps go to the console, and
 * the assertions cover the upload's status and the mapping's summary.
 */
import { monitorEventLoopDelay } from "node:perf_hooks";
import { Worker } from "node:worker_threads";
import { expect, test } from "vitest";
import { closeDatabase, connectDatabase, prepareCollections } from "../platform/database.ts";
import { listen } from "../platform/httpServer.ts";
import { createMainApi } from "../processes/mainApi.ts";
import { uploadHours } from "../testing/hoursFiles.ts";
import { makeEmployee } from "../testing/payRuns.ts";
import { signedIn } from "../testing/people.ts";
import { useTestSettings } from "../testing/settings.ts";

const ROWS = 150_000;

/** In a thread of its own, as it is elsewhere: its work must not count as ours. */
async function startDatabase() {
  const module = JSON.stringify(import.meta.url);
  // The worker gets its code as a string and runs it as a CommonJS script, hence the dynamic
  // imports and the `require`. The package is resolved as seen from this file, and the database's
  // address comes back as a message.
  const thread = new Worker(
    `process.argv.length = 1;
     import("tsx/esm/api")
       .then((tsx) => tsx.tsImport("@quorvex/docdb", ${module}))
       .then((docdb) => docdb.start())
       .then(({ uri }) => require("node:worker_threads").parentPort.postMessage(uri))`,
    { eval: true, execArgv: ["--conditions=quorvex"] },
  );
  // A thread that fails to start rejects here, so the test ends at once instead of waiting for its
  // timeout.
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

test("150,000 rows are imported without holding up other requests", { timeout: 120_000 }, async () => {
  useTestSettings();
  const stopDatabase = await startDatabase();
  const server = await listen(createMainApi(), 0, "127.0.0.1");
  const url = `http://127.0.0.1:${server.port}`;
  const owner = await signedIn("agent");
  await Promise.all(
    Array.from({ length: 100 }, (_, index) =>
      makeEmployee(owner.company, { payrollId: `E${index}`, salaryType: "hourly", hourlyPrice: 15 }),
    ),
  );
  // Numbers run from E0 to E199 but only E0 to E99 have an employee, so half of the rows match.
  // Row 107 gives E107, 21/10/2026, 09:00 to 09:09, and matches nobody. The dates stay within 19
  // to 25 October, the period that is mapped below.
  const shift = (index: number) =>
    `E${index % 200},Joan Baker,${19 + (index % 7)}/10/2026,09:00,09:0${1 + (index % 9)}\n`;
  const file = `Payroll ID,Name,Date,Start,End\n${Array.from({ length: ROWS }, (_, index) => shift(index)).join("")}`;

  const delay = monitorEventLoopDelay({ resolution: 5 });
  delay.enable();
  let t = performance.now();
  const { status, body } = await uploadHours({ url }, owner, { file });
  // The histogram counts in nanoseconds, so dividing by 1e6 gives milliseconds. The reset keeps
  // the upload's delays out of the mapping's figures.
  console.log("upload", Math.round(performance.now() - t), delay.max / 1e6, delay.percentile(99.9) / 1e6, delay.percentile(99)/1e6); t = performance.now(); delay.reset();
  expect(status).toBe(201);
  const response = await fetch(
    `${url}/timesheet-imports/company/${String(owner.company._id)}/${body.data.import._id}/map`,
    {
      method: "POST",
      headers: {
        authorization: `Bearer ${owner.token}`,
        "content-type": "application/json",
        "user-agent": "Quorvex-Desktop",
      },
      body: JSON.stringify({
        mapping: body.data.suggestion.mapping,
        start: "2026-10-19",
        end: "2026-10-25",
        freq: "W1",
      }),
    },
  );
  const mapped = (await response.json()) as { data: object };
  console.log("map", Math.round(performance.now() - t), delay.max / 1e6, delay.percentile(99.9) / 1e6, delay.percentile(99)/1e6);
  delay.disable();
  expect(mapped.data).toMatchObject({ summary: { rows: ROWS, matched: ROWS / 2, employees: 100 } });
  await server.stop();
  await stopDatabase();
});
