/** The API and the worker as child processes, with their database, Redis, mail catcher and HMRC stand-in. */
import { once } from "node:events";
import { type ApiProcess, startApiProcess } from "./apiProcess.ts";
import { openEmptyDatabase } from "./database.ts";
import { startTestHmrc, type TestHmrc } from "./hmrc.ts";
import { startTestMail } from "./mail.ts";
import { startTestRedis } from "./redis.ts";
import { spawnWorker, type WorkerProcess } from "./workerProcess.ts";

export interface TestSystem {
  /** The API's current address. `moveTo` changes it. */
  url(): string;
  mailUrl: string;
  hmrc: TestHmrc;
  /** Restarts the API and the worker with their clock, and HMRC's, set to this day. */
  moveTo(today: string): Promise<void>;
  stop(): Promise<void>;
}

export async function startTestSystem(today: string): Promise<TestSystem> {
  let hmrcDay = today;
  const [database, redis, mail, hmrc] = await Promise.all([
    openEmptyDatabase(),
    startTestRedis(),
    startTestMail(),
    startTestHmrc(() => hmrcDay),
  ]);
  const settings = { ...hmrc.settings, ...mail.settings, REDIS_URL: redis.url };
  let api: ApiProcess;
  let worker: WorkerProcess;

  async function startProcesses(day: string): Promise<void> {
    const onDay = { ...settings, QUORVEX_TODAY: day };
    worker = spawnWorker({ ...onDay, MONGODB_URI: database.uri });
    [api] = await Promise.all([startApiProcess(database.uri, onDay), worker.ready()]);
  }
  async function endProcesses(): Promise<void> {
    const ended = once(worker.child, "exit");
    worker.child.kill("SIGTERM");
    await Promise.all([api.kill(), ended]);
  }

  await startProcesses(today);
  return {
    url: () => api.url,
    mailUrl: `http://127.0.0.1:${mail.webPort}`,
    hmrc,
    async moveTo(day) {
      await endProcesses();
      hmrcDay = day;
      await startProcesses(day);
    },
    async stop() {
      await endProcesses();
      await Promise.all([database.close(), redis.stop(), mail.stop(), hmrc.stop()]);
    },
  };
}
