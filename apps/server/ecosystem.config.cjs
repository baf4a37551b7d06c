/**
 * The server's processes for a process manager, on the built files. The queue worker and the phone's worker run once
 * on each machine: they share their queues, so a second copy beside them would only take memory.
 */
const { mkdirSync, realpathSync } = require("node:fs");
const path = require("node:path");

/**
 * The path by which the shell came here can hold a link to the release in use. The process manager keeps it, so what
 * it starts later, after a crash or with the machine, is the release to which the link points by then.
 */
const { PWD } = process.env;
const here = PWD && realpathSync(PWD) === __dirname ? PWD : __dirname;

const site = `${here}/../site`;
// The process manager creates this folder only at the first start, and a reloaded site doesn't start without it.
mkdirSync(`${site}/logs`, { recursive: true, mode: 0o700 });

const cluster = {
  exec_mode: "cluster",
  kill_timeout: 10_000,
  // A reload stops the old process after this time, even if the new one doesn't listen yet.
  listen_timeout: 60_000,
};
/**
 * In MB. Without the second limit, Node.js 24 holds 100 MB more than it needs, which is near the restart. The APIs
 * collect garbage themselves after large requests.
 */
const heap = (size) => [`--max-old-space-size=${size}`, "--max-semi-space-size=16"];
/**
 * In bytes. Otherwise malloc keeps the memory of large buffers, up to 200 MB. A cluster takes this variable only from
 * the process manager's own environment: see step 9 in docs/operations.md.
 */
const buffers = { MALLOC_MMAP_THRESHOLD_: "1048576" };
const single = { exec_mode: "fork", instances: 1 };

/**
 * A reload keeps the folder and the script of the first start, which may belong to an earlier release. The process
 * manager holds them under these two names, and takes over the variables of a reloaded file.
 * @param {{ cwd: string, script: string }} app
 */
const startedFrom = ({ cwd, script }) => ({ pm_cwd: cwd, pm_exec_path: path.join(cwd, script) });

module.exports = {
  apps: [
    {
      name: "quorvex-backend",
      script: "dist/processes/api.js",
      ...cluster,
      instances: "max",
      // Room for the whole heap, the program and buffers.
      node_args: heap(300),
      max_memory_restart: "500M",
    },
    {
      name: "quorvex-fps-worker",
      script: "dist/processes/worker.js",
      ...single,
      node_args: heap(200),
      max_memory_restart: "300M",
      // Longer than the longest call to HMRC, so that a submission under way is stored before the end.
      kill_timeout: 90_000,
    },
    {
      name: "quorvex-mobile",
      script: "dist/processes/mobileApi.js",
      ...cluster,
      instances: 2,
      node_args: heap(200),
      max_memory_restart: "300M",
    },
    {
      name: "quorvex-mobile-worker",
      script: "dist/processes/mobileWorker.js",
      ...single,
      node_args: heap(200),
      max_memory_restart: "300M",
      kill_timeout: 30_000,
    },
    {
      name: "admin-api",
      script: "dist/processes/adminApi.js",
      // Its rate limits and its lock on administrator changes are in memory.
      ...single,
      node_args: heap(300),
      max_memory_restart: "500M",
      kill_timeout: 10_000,
      // The default port, 5001, is the main API's.
      env: { TZ: "Europe/London", PORT: "5002" },
    },
    {
      name: "document-viewer",
      cwd: site,
      script: "scripts/start.mjs",
      ...single,
      node_args: heap(320),
      max_memory_restart: "512M",
      error_file: "logs/err.log",
      out_file: "logs/out.log",
      merge_logs: true,
      // Loopback only: the reverse proxy passes visitors on.
      env: { TZ: "Europe/London", NODE_ENV: "production", HOSTNAME: "127.0.0.1", PORT: "3000" },
    },
  ]
    .map((app) => ({
      cwd: `${here}/`,
      time: true,
      // Otherwise a reload ends the prints, encryptions and checks that requests still wait for.
      treekill: false,
      env: { TZ: "Europe/London" },
      ...app,
    }))
    .map((app) => ({ ...app, env: { ...buffers, ...app.env, ...startedFrom(app) } })),
};
