/** The mobile API and its worker as real processes under the restricted database user, with the push stand-in. */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type PushStandIn, startPushStandIn } from "@quorvex/push-stand-in";
import { mongo } from "mongoose";
import { applyRights } from "../src/operations/mobileUser/apply.ts";
import { mobileUri } from "../src/operations/mobileUser/rights.ts";
import { type ServerProcess, spawnServer, untilReady } from "./serverProcess.ts";

type Settings = Readonly<Record<string, string>>;

export const DATABASE_PASSWORD = "test@mobile/password";
export const MOBILE_LISTENING = /servis [\d.]+:(\d+) dinliyor/u;

export interface MobileProcesses {
  /** One for each instance, without "/v1". */
  urls: string[];
  instances: ServerProcess[];
  worker: ServerProcess;
  push: PushStandIn;
  logs(): string;
  stop(): Promise<void>;
}

export async function restrictedUri(adminUri: string): Promise<string> {
  const client = await mongo.MongoClient.connect(adminUri);
  // The client is closed even when applying the rights fails. Reading the database name afterwards
  // needs no open connection.
  await applyRights(client.db(), DATABASE_PASSWORD).finally(() => client.close());
  const uri = mobileUri(DATABASE_PASSWORD, client.db().databaseName, new URL(adminUri).host);
  return `${uri}&directConnection=true`;
}

const waitForOutput = (server: ServerProcess, line: RegExp) =>
  untilReady(server, () => line.exec(server.printed()));

async function kill({ child }: ServerProcess): Promise<void> {
  // `kill` returns false when the process has already gone. Its exit event is then past, and
  // waiting for it would hang `stop`.
  if (child.kill("SIGKILL")) await once(child, "exit");
}

/** `settings` are those of the main API, with `MONGODB_URI`, `REDIS_URL` and `MAIN_API_INTERNAL_URL`. */
export async function startMobileProcesses(
  { MONGODB_URI = "", ...settings }: Settings,
  instanceCount = 1,
): Promise<MobileProcesses> {
  const dir = await mkdtemp(join(tmpdir(), "quorvex-push-"));
  const push = await startPushStandIn({ dir });
  // `settings` comes last, so a caller can replace the values above it. `MONGODB_URI` was taken
  // out beforehand and goes in only as the restricted address.
  const env = {
    MOBILE_PORT: "0",
    MOBILE_JWT_SECRET: "test-mobile-jwt-secret",
    MOBILE_MONGODB_URI: await restrictedUri(MONGODB_URI),
    ...push.settings,
    ...settings,
  };
  const flags = ["--max-old-space-size=200", "--max-semi-space-size=16"];
  const instances = Array.from({ length: instanceCount }, () =>
    spawnServer("mobileApi", env, flags),
  );
  const worker = spawnServer("mobileWorker", env, flags);
  // Port 0 lets the system pick a free port, so an instance's number is known only from its
  // printed line.
  const [ports] = await Promise.all([
    Promise.all(instances.map((instance) => waitForOutput(instance, MOBILE_LISTENING))),
    waitForOutput(worker, /hazır/u),
  ]);
  const all = [...instances, worker];
  return {
    urls: ports.map(([, port]) => `http://127.0.0.1:${port}`),
    instances,
    worker,
    push,
    logs: () => all.map(({ printed }) => printed()).join(""),
    async stop() {
      await Promise.all([...all.map(kill), push.stop()]);
      await rm(dir, { recursive: true, force: true });
    },
  };
}
