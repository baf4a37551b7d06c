/** What the server's benchmarks share. */
import { type ApiProcess, startApiProcess } from "../test/apiProcess.ts";
import { startTestDatabase } from "../test/database.ts";
import { loadTestSettings } from "../test/settings.ts";

export async function elapsedMs(work: () => unknown): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

/** Runs `measure` against an API in a process of its own, with an empty database. */
export async function withApiProcess(
  measure: (api: ApiProcess) => Promise<void>,
  settings: Readonly<Record<string, string>> = {},
): Promise<void> {
  loadTestSettings(settings);
  const database = await startTestDatabase();
  const api = await startApiProcess(database.uri, settings);
  try {
    await measure(api);
  } finally {
    await api.kill();
    await database.stop();
  }
}
