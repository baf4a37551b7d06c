/** The whole system on lines that fail, with processes that get killed, and an HMRC that has bad days. */
import type { CaughtMail } from "@quorvex/mail-catcher";
import { vi } from "vitest";
import { loadMobileConfig } from "../../src/phone/api/config.ts";
import {
  closeDatabase,
  connectDatabase,
  prepareCollections,
} from "../../src/platform/database/connection.ts";
import { LISTENING } from "../apiProcess.ts";
import { openEmptyDatabase } from "../database.ts";
import { startTestHmrc } from "../hmrc.ts";
import type { Caller } from "../httpCaller.ts";
import { type Line, startDatabaseLine, startLine, uriThroughProxy } from "../line.ts";
import { startTestMail } from "../mail.ts";
import { DATABASE_PASSWORD, MOBILE_LISTENING, restrictedUri } from "../mobileProcesses.ts";
import { PASSWORD } from "../people.ts";
import { startTestRedis } from "../redis.ts";
import { Secrets } from "../secrets.ts";
import { type ServerProcess, spawnServer } from "../serverProcess.ts";
import { loadTestSettings, testEnvironment } from "../settings.ts";
import { READY } from "../workerProcess.ts";
import { recordingCaller } from "./callers.ts";
import { type KeptProcess, keepRunning } from "./keptProcess.ts";

/** Each process has lines of its own, so that one can be cut off and another not. */
export interface TroubledProcess extends KeptProcess {
  name: string;
  toDatabase: Line;
  toMailServer: Line;
  isReady(): Promise<boolean>;
}

export interface TroubledApi extends TroubledProcess {
  /** Works across restarts. */
  call: Caller;
}

export type TroubledSystem = Awaited<ReturnType<typeof startTroubledSystem>>;

/** No rate limits, and short timeouts, so that what gets stuck is found soon. */
const HASTE = {
  GENERAL_RATE_MAX: "1000000",
  API_RATE_MAX: "1000000",
  PAYROLL_RATE_MAX: "1000000",
  MAIL_USER_PER_MINUTE: "1000000",
  MAIL_TENANT_DAILY_SYSTEM: "1000000",
  MOBILE_RATE_DISABLE: "1",
  HMRC_TOKEN_TIMEOUT_MS: "3000",
  HMRC_SUBMIT_TIMEOUT_MS: "4000",
  HMRC_POLL_TIMEOUT_MS: "3000",
  SMTP_TIMEOUT_MS: "4000",
  RECONCILE_MS: "2000",
  MOBILE_RECONCILE_MS: "2000",
  SENDING_MS: "20000",
  RUN_LOCK_MS: "15000",
};

const MOBILE = {
  MOBILE_PORT: "0",
  MOBILE_JWT_SECRET: "test-mobile-jwt-secret",
  MOBILE_JWT_TTL_SEC: "7200",
};

/** The database is this process's too, on a line of its own without faults. */
export async function startTroubledSystem(
  today: string,
  settings: Readonly<Record<string, string>> = {},
) {
  const [database, redis, hmrc, mail] = await Promise.all([
    openEmptyDatabase(),
    startTestRedis(),
    startTestHmrc(today),
    startTestMail(),
  ]);
  const shared = {
    ...hmrc.settings,
    ...mail.settings,
    ...HASTE,
    ...MOBILE,
    QUORVEX_TODAY: today,
    ...settings,
  };
  loadTestSettings(shared);
  // The test's own connection must not time out because the machine is busy.
  await connectDatabase(database.uri, 60_000);
  await prepareCollections();
  const mobileUri = await restrictedUri(database.uri);
  loadMobileConfig(testEnvironment({ ...shared, MOBILE_MONGODB_URI: mobileUri }));

  const secrets = new Secrets();
  secrets.add("password", PASSWORD, DATABASE_PASSWORD);
  secrets.addFromSettings(testEnvironment(MOBILE));

  const lines: Line[] = [];
  const keepLine = async (starting: Promise<Line>): Promise<Line> => {
    const line = await starting;
    lines.push(line);
    return line;
  };

  async function keep(
    name: string,
    started?: (server: ServerProcess) => void,
  ): Promise<TroubledProcess> {
    const [toDatabase, toRedis, toMailServer] = await Promise.all([
      keepLine(startDatabaseLine(database.uri)),
      keepLine(startLine(redis.port)),
      keepLine(startLine(mail.smtpPort)),
    ]);
    const overLine = (uri: string) => uriThroughProxy(uri, toDatabase.port);
    const own = {
      ...shared,
      ...(name.startsWith("mobile")
        ? { MOBILE_MONGODB_URI: overLine(mobileUri) }
        : { MONGODB_URI: overLine(database.uri) }),
      REDIS_URL: `redis://127.0.0.1:${toRedis.port}`,
      SMTP_PORT: String(toMailServer.port),
    };
    const kept = keepRunning(() => {
      const server = spawnServer(name, own);
      started?.(server);
      return server;
    });
    const isReady = () => Promise.resolve(kept.printed().includes(READY));
    return { ...kept, name, toDatabase, toMailServer, isReady };
  }

  /** The API is ready once the path `probe` answers with anything but 503. */
  async function keepApi(name: string, listening: RegExp, probe: string): Promise<TroubledApi> {
    const line = await keepLine(startLine());
    const kept = await keep(name, ({ child, printed }) => {
      const follow = (): void => {
        const port = Number(listening.exec(printed())?.[1]);
        if (!port) return;
        line.leadTo(port);
        child.stdout.off("data", follow);
      };
      child.stdout.on("data", follow);
    });
    const call = recordingCaller(`http://127.0.0.1:${line.port}`, secrets);
    const isReady = async () =>
      listening.test(kept.printed()) &&
      (await call("GET", probe, { timeoutMs: 5_000 })).status !== 503;
    return { ...kept, call, isReady };
  }

  const [firstApi, secondApi, mobileApi, worker, mobileWorker] = await Promise.all([
    keepApi("api", LISTENING, "/companies"),
    keepApi("api", LISTENING, "/companies"),
    keepApi("mobileApi", MOBILE_LISTENING, "/v1/meta"),
    keep("worker"),
    keep("mobileWorker"),
  ]);
  const processes = [firstApi, secondApi, mobileApi, worker, mobileWorker];

  // The mail server keeps only its newest mails, and a long run sends more.
  const delivered = new Set<CaughtMail>();
  const deliveredMails = (): CaughtMail[] => {
    for (const one of mail.messages()) delivered.add(one);
    return [...delivered];
  };
  const collector = setInterval(deliveredMails, 1_000);

  return {
    apis: [firstApi, secondApi] as const,
    mobileApi,
    worker,
    mobileWorker,
    processes,
    /** All but HMRC's: what can be cut, slow or silent. */
    lines,
    hmrc,
    mail,
    deliveredMails,
    redisUrl: redis.url,
    secrets,
    /** Resolves once every process does its work. */
    async ready(): Promise<void> {
      const check = async (one: TroubledProcess): Promise<void> => {
        if (!(await one.isReady())) throw new Error(`${one.name} doesn't start: ${one.printed()}`);
      };
      await vi.waitFor(() => Promise.all(processes.map(check)), {
        timeout: 150_000,
        interval: 250,
      });
    },
    async stop(): Promise<void> {
      clearInterval(collector);
      await Promise.all(processes.map((process) => process.stop()));
      for (const line of lines) line.stop();
      await closeDatabase();
      await Promise.all([database.close(), redis.stop(), hmrc.stop(), mail.stop()]);
    },
  };
}
