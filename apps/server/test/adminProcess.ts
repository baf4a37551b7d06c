/** Runs the admin API and its seed as child processes. */
import { once } from "node:events";
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { type ServerProcess, spawnServer, untilReady } from "./serverProcess.ts";

type Settings = Readonly<Record<string, string>>;

export const ADMIN_PASSWORD = "only-for-the-tests";

export const ADMIN_TEST_VALUES = {
  JWT_ACCESS_SECRET: "test-admin-access-secret",
  JWT_REFRESH_SECRET: "test-admin-refresh-secret",
  BCRYPT_ROUNDS: "4",
  SEED_ADMIN_EMAIL: "admin@quorvex.example",
  SEED_ADMIN_PASSWORD: ADMIN_PASSWORD,
};

/**
 * The capture group holds the port that the child reports in its output, which is how the parent
 * learns where to send calls.
 */
const LISTENING = /listening on :(\d+)/u;

let addresses = 0;

/** An X-Forwarded-For header with an address that no earlier request used. */
export function newClientAddress(): Record<string, string> {
  // The counter fills the last two bytes of the address: the 300th call gives 300 >> 8 = 1 and 300
  // & 255 = 44, so 198.19.1.44. Addresses repeat after 65,536 calls.
  addresses += 1;
  return { "x-forwarded-for": `198.19.${(addresses >> 8) & 0xff}.${addresses & 0xff}` };
}

export async function runAdminSeed(settings: Settings) {
  const { child, printed } = spawnServer("adminSeed", { ...ADMIN_TEST_VALUES, ...settings });
  // "close" comes after the child's output streams have ended, unlike "exit", so the printed text
  // is complete here.
  await once(child, "close");
  return { exitCode: child.exitCode, printed: printed() };
}

export interface AdminProcess extends ServerProcess {
  /** Ends in `/api/v1`. */
  url: string;
  /** Resolves with the exit code. */
  stop(signal?: NodeJS.Signals): Promise<number | null>;
}

export async function startAdminProcess(settings: Settings): Promise<AdminProcess> {
  const server = spawnServer("adminApi", { ...ADMIN_TEST_VALUES, ...settings });
  const { child, printed } = server;
  // Listening starts before the wait for readiness. If the child ended before `stop` was called, a
  // listener added there would wait forever.
  const closed = once(child, "close");
  const [, port] = await untilReady(server, () => LISTENING.exec(printed()));
  return {
    child,
    printed,
    url: `http://127.0.0.1:${port}${ADMIN_API_PREFIX}`,
    async stop(signal = "SIGKILL") {
      child.kill(signal);
      await closed;
      // Null when a signal ended the process, as with the default SIGKILL.
      return child.exitCode;
    },
  };
}
