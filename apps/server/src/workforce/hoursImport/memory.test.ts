import { createRequire } from "node:module";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type ApiProcess, startApiProcess } from "../../../test/apiProcess.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { uploadHours } from "../../../test/hoursFiles.ts";
import { signedIn } from "../../../test/people.ts";
import { ALL_ROUTES, loadTestSettings } from "../../../test/settings.ts";

const PATIENT = { TIMESHEET_PARSE_TIMEOUT_MS: "120000", DATABASE_TIMEOUT_MS: "30000" };
const FILE_BYTES = 28 * 1024 * 1024;

const { apps } = createRequire(import.meta.url)("../../../ecosystem.config.cjs") as {
  apps: { name: string; max_memory_restart: string }[];
};

let database: TestDatabase;
let api: ApiProcess;
beforeAll(async () => {
  loadTestSettings(PATIENT);
  database = await startTestDatabase();
  api = await startApiProcess(database.uri, { ...PATIENT, ...ALL_ROUTES });
});
afterAll(async () => {
  await api.kill();
  await database.stop();
});

test("three offices import 28 MB each at once, and the API stays below its memory limit", async () => {
  const row = `E1,Joan Baker,19/10/2026,09:00,17:00,${"x".repeat(900)},${"y".repeat(900)}\n`;
  const rows = row.repeat(Math.floor(FILE_BYTES / row.length));
  const file = Buffer.from(`Payroll ID,Name,Date,Start,End,Note,Remark\n${rows}`);
  const owners = await Promise.all([1, 2, 3].map(() => signedIn("agent")));
  // The API then knows the callers, and needn't ask the database while this process is busy with the files.
  const known = await Promise.all(
    owners.map(({ token }) => api.call("GET", "/companies", { token })),
  );
  expect(known.map(({ status }) => status)).toEqual([200, 200, 200]);
  const answers = await Promise.all(owners.map((owner) => uploadHours(api, owner, { file })));
  expect(answers.map(({ status }) => status)).toEqual([201, 201, 201]);

  const limit = apps.find(({ name }) => name === "quorvex-backend")?.max_memory_restart;
  expect((api.peakMemory() ?? 0) / 1024 ** 2).toBeLessThan(Number.parseInt(limit ?? "", 10));
});
