/** Start-up and shutdown of every server process: one clear log line if it can't start, and a graceful stop. */
import cluster from "node:cluster";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { CodedError } from "../platform/codedError.ts";
import { messageOf } from "../platform/log.ts";
import { within } from "../platform/limits/timeLimit.ts";

/** Short: finishing the requests takes up to 8 s, and after 10 s the process manager kills the process. */
const LEAVE_CLUSTER_MS = 1_000;

/** Logs why the process can't start, and exits. */
export function giveUpStarting(error: unknown): never {
  const code = error instanceof CodedError ? `${error.code}: ` : "";
  console.error(`[startup] ${code}${messageOf(error)}`);
  process.exit(1);
}

/** The clean-up that must finish before the process exits. */
export type Stop = (signal: NodeJS.Signals) => Promise<void>;

/**
 * The process manager may have handed this process a connection that it hasn't accepted yet. If it exits then, that
 * request hangs; after a disconnect, another process gets it.
 */
async function leaveCluster(): Promise<void> {
  const { worker } = cluster;
  if (!worker?.isConnected()) return;
  const left = once(worker, "disconnect");
  worker.disconnect();
  await within(LEAVE_CLUSTER_MS, "leaving the cluster", left).catch(() => {});
}

/**
 * Starts the process. A stop signal during start-up takes effect once start-up has finished, so that the
 * clean-up is complete. Further signals are ignored.
 */
export async function runProcess(start: () => Promise<Stop>): Promise<void> {
  // When the log's disk is full, its lines are lost. Without a listener the process would end.
  for (const output of [process.stdout, process.stderr]) output.on("error", () => {});
  if (existsSync(".env")) process.loadEnvFile(".env");
  const started = start();
  let isLeaving = false;
  const leave = async (signal: NodeJS.Signals): Promise<void> => {
    if (isLeaving) return;
    isLeaving = true;
    let exitCode = 0;
    try {
      const stop = await started;
      await stop(signal);
    } catch (error) {
      console.error(`[process] did not end tidily: ${messageOf(error)}`);
      exitCode = 1;
    }
    await leaveCluster();
    process.exit(exitCode);
  };
  process.on("SIGTERM", (signal) => void leave(signal));
  process.on("SIGINT", (signal) => void leave(signal));
  await started.catch(giveUpStarting);
}
