/** The whole system on lines that fail, with processes that get killed, and an HMRC that has bad days. */
import { start as startDatabase } from "@quorvex/docdb";
import { vi } from "vitest";
import { closeDatabase, connectDatabase, prepareCollections } from "../../src/platform/database.ts";
import { isOpen, LISTENING } from "../apiProcess.ts";
import { startTestHmrc, type TestHmrc } from "../hmrc.ts";
import { type Line, startLine } from "../line.ts";
import { startTestRedis } from "../redis.ts";
import { type ServerProcess, spawnServer } from "../serverProcess.ts";
import { loadTestSettings } from "../settings.ts";
import { READY } from "../workerProcess.ts";
import { type KeptProcess, keepRunning } from "./keptProcess.ts";

export interface TroubledSystem {
  /** The addresses of the API's processes, which stay the same. */
  urls: readonly [string, string];
  hmrc: TestHmrc;
  /** All but HMRC: what can be cut, slow or silent. */
  lines: readonly Line[];
  /** The worker is the last of them. */
  processes: readonly KeptProcess[];
  /** Resolves once every process does its work. */
  ready(): Promise<void>;
  stop(): Promise<void>;
}

/** Nobody waits long here, so that what gets stuck is found soon. */
const HASTE = {
  GENERAL_RATE_MAX: "1000000",
  API_RATE_MAX: "1000000",
  PAYROLL_RATE_MAX: "1000000",
  HMRC_TOKEN_TIMEOUT_MS: "3000",
  HMRC_SUBMIT_TIMEOUT_MS: "4000",
  HMRC_POLL_TIMEOUT_MS: "3000",
  RECONCILE_MS: "2000",
  SENDING_MS: "20000",
  RUN_LOCK_MS: "15000",
};

/** The database is this process's too, on a line of its own without faults. */
export async function startTroubledSystem(today: string): Promise<TroubledSystem> {
  const [database, redis, hmrc] = await Promise.all([
    startDatabase(),
    startTestRedis(),
    startTestHmrc(today),
  ]);
  const shared = { ...hmrc.settings, ...HASTE, QUORVEX_TODAY: today };
  loadTestSettings(shared);
  await connectDatabase(`${database.uri}quorvex`);
  await prepareCollections();

  const lines: Line[] = [];
  const lineTo = async (port = 0): Promise<Line> => {
    const line = await startLine(port);
    lines.push(line);
    return line;
  };
  /** Each process has its own ways to database and Redis, so that one can be cut off and another not. */
  async function keep(start: (addresses: Record<string, string>) => ServerProcess) {
    const [toDatabase, toRedis] = await Promise.all([lineTo(database.port), lineTo(redis.port)]);
    const addresses = {
      ...shared,
      MONGODB_URI: `mongodb://127.0.0.1:${toDatabase.port}/quorvex`,
      REDIS_URL: `redis://127.0.0.1:${toRedis.port}`,
    };
    return keepRunning(() => start(addresses));
  }
  async function keepApi(line: Line): Promise<KeptProcess> {
    return keep((addresses) => {
      const api = spawnServer("api", addresses);
      api.child.stdout.on("data", () => {
        const port = Number(LISTENING.exec(api.printed())?.[1]);
        if (port) line.leadTo(port);
      });
      return api;
    });
  }

  const toApis = [await lineTo(), await lineTo()];
  const processes = await Promise.all([
    ...toApis.map(keepApi),
    keep((addresses) => spawnServer("worker", addresses)),
  ]);
  const [first, second] = toApis.map(({ port }) => `http://127.0.0.1:${port}`);
  const urls = [first ?? "", second ?? ""] as const;
  return {
    urls,
    hmrc,
    lines,
    processes,
    async ready() {
      const isReady = async (): Promise<void> => {
        const isWorking = processes.at(-1)?.printed().includes(READY);
        if (!isWorking || !(await Promise.all(urls.map(isOpen))).every(Boolean)) {
          throw new Error("the processes don't start");
        }
      };
      await vi.waitFor(isReady, { timeout: 60_000, interval: 100 });
    },
    async stop() {
      await Promise.all(processes.map((process) => process.stop()));
      for (const line of lines) line.stop();
      await closeDatabase();
      await Promise.all([database.close(), redis.stop(), hmrc.stop()]);
    },
  };
}
