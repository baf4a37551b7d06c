/**
 * Does with one program what the process manager does at a reload, as `ecosystem.config.cjs` says: starts a new
 * process beside the old one, and stops the old one when the new one listens.
 */
import cluster, { type Worker } from "node:cluster";
import { once } from "node:events";
import { createRequire } from "node:module";
import { setTimeout as delay } from "node:timers/promises";
import { fileURLToPath } from "node:url";

const [name = "", program = ""] = process.argv.slice(2);
const { apps } = createRequire(import.meta.url)("../ecosystem.config.cjs") as {
  apps: { name: string; listen_timeout?: number }[];
};
/** The process manager's own limit is 3 s. One that the file sets is doubled, for a busy machine. */
const listenMs = 2 * (apps.find((app) => app.name === name)?.listen_timeout ?? 1_500);

/** Every start takes longer than the process manager's own limit. */
const SLOW_START = "data:text/javascript,await new Promise((done) => setTimeout(done, 4000))";

cluster.setupPrimary({
  exec: fileURLToPath(new URL(`../src/processes/${program}.ts`, import.meta.url)),
  execArgv: ["--import", SLOW_START, "--conditions=quorvex", "--import", "tsx"],
  args: [],
});

async function start(): Promise<Worker> {
  const worker = cluster.fork();
  await Promise.race([once(worker, "listening"), delay(listenMs, undefined, { ref: false })]);
  return worker;
}

let current = await start();
async function reload(): Promise<void> {
  const old = current;
  current = await start();
  old.process.kill("SIGINT");
  await once(old, "exit");
  console.log("reloaded");
}
process.on("SIGHUP", () => void reload());
console.log("started");
