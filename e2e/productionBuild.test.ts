/** `npm run build`, and then every process of the process manager's file, as a server would run them. */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import { mkdtemp, symlink } from "node:fs/promises";
import { createRequire } from "node:module";
import { join } from "node:path";
import { promisify } from "node:util";
import { start as startDatabase } from "@quorvex/docdb";
import { restrictedUri } from "@quorvex/server/test/mobileProcesses";
import { freePort, startTestRedis } from "@quorvex/server/test/redis";
import { tiedToParent } from "@quorvex/server/test/tiedToParent";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ROOT } from "@quorvex/test-kit/buildOnce";
import { type DocumentedSettings, writeDocumentedSettings } from "./documentedSettings.ts";

const SERVER = join(ROOT, "apps/server");
const BUILD_TIMEOUT_MS = 20 * 60_000;

interface Entry {
  name: string;
  script: string;
  cwd: string;
  node_args: string[];
  env: Record<string, string>;
}

const { apps } = createRequire(import.meta.url)(join(SERVER, "ecosystem.config.cjs")) as {
  apps: Entry[];
};

/** The workers have no port: they print that they are ready. */
const HEALTH_PATHS: Record<string, string> = {
  "quorvex-backend": "/health-check",
  "quorvex-mobile": "/v1/meta",
  "admin-api": "/api/v1/health",
  "document-viewer": "/api/health",
};

/** The servers that can't be had here. All else is as the document for operators says. */
let standIns: Record<string, string>;
let settings: DocumentedSettings;
const cleanups: (() => unknown)[] = [];

interface Started {
  url: string;
  child: ChildProcess;
  printed: () => string;
}

interface RunOptions {
  flags?: string[];
  env?: Record<string, string | undefined>;
  node?: string;
}

/** Runs a built file as the process manager does, with its settings in the working directory. */
async function run(
  script: string,
  settingsFile: "server.env" | "site.env",
  { flags = [], env = {}, node = process.execPath }: RunOptions = {},
): Promise<Omit<Started, "url">> {
  const cwd = await mkdtemp(join(settings.folder, "run-"));
  await symlink(join(settings.folder, settingsFile), join(cwd, ".env"));
  const [program = "", ...args] = tiedToParent([node, ...flags, script], "KILL");
  const child = spawn(program, args, {
    cwd,
    env: { PATH: process.env["PATH"], TZ: "Europe/London", ...env },
  });
  cleanups.push(() => child.kill("SIGKILL"));
  let printed = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => (printed += chunk.toString()));
  }
  return { child, printed: () => printed };
}

async function start(
  name: string,
  changes: Record<string, string> = {},
  node?: string,
): Promise<Started> {
  const app = apps.find((entry) => entry.name === name);
  if (!app) throw new Error(`${name} is not in ecosystem.config.cjs`);
  const port = String(await freePort());
  const isSite = app.cwd.endsWith("site");
  const started = await run(join(app.cwd, app.script), isSite ? "site.env" : "server.env", {
    node,
    flags: app.node_args,
    env: { ...(!isSite && standIns), ...app.env, PORT: port, MOBILE_PORT: port, ...changes },
  });
  const url = `http://127.0.0.1:${port}`;
  const path = HEALTH_PATHS[name];
  const isUp = async () =>
    path ? (await fetch(url + path).catch(() => null))?.ok : started.printed().includes("hazır");
  await expect
    .poll(async () => (await isUp()) || started.printed(), { timeout: 100_000 })
    .toBe(true);
  return { ...started, url };
}

/** Returns true if the process ends in order, and what it has printed otherwise. */
async function stop({ child, printed }: Started): Promise<string | true> {
  const exited = once(child, "exit");
  child.kill("SIGTERM");
  await exited;
  // The site's framework exits with 128 plus the signal's number.
  return child.exitCode === 0 || child.exitCode === 143 || printed();
}

beforeAll(async () => {
  const env = { ...process.env, NODE_ENV: "production" };
  await promisify(execFile)("npm", ["run", "build"], { cwd: ROOT, env, maxBuffer: 1e8 }).catch(
    ({ stdout, stderr }: { stdout: string; stderr: string }) => {
      throw new Error(`the build failed:\n${stdout}${stderr}`);
    },
  );
  const [database, redis] = await Promise.all([startDatabase(), startTestRedis()]);
  settings = await writeDocumentedSettings();
  cleanups.push(
    () => database.close(),
    () => redis.stop(),
    () => settings.remove(),
  );
  const MONGODB_URI = `${database.uri}quorvex`;
  standIns = { MONGODB_URI, REDIS_URL: redis.url };
  const seed = await run(join(SERVER, "dist/processes/seed.js"), "server.env", { env: standIns });
  const [exitCode] = await once(seed.child, "exit");
  if (exitCode !== 0) throw new Error(`the seed failed: ${seed.printed()}`);
  standIns["MOBILE_MONGODB_URI"] = await restrictedUri(MONGODB_URI);
}, BUILD_TIMEOUT_MS);

afterAll(async () => {
  for (const cleanUp of cleanups.toReversed()) await cleanUp();
});

/** `./dev` runs the tests on the servers' version. The machine's own may be the oldest that is supported. */
const MACHINE_NODE = process.env["QUORVEX_MACHINE_NODE"] ?? process.execPath;

test.for(apps)(
  "$name starts from the built files and the documented settings on this machine's Node.js, and stops when it is told to",
  async ({ name }) => expect(await stop(await start(name, {}, MACHINE_NODE))).toBe(true),
);

test("the documented check of the site reaches the main API", async () => {
  const api = await start("quorvex-backend");
  const site = await start("document-viewer", { QUORVEX_API_URL: api.url });
  expect(site.printed()).not.toContain("settings_missing");
  const response = await fetch(`${site.url}/api/password-reset/check`, {
    method: "POST",
    body: JSON.stringify({ token: "x" }),
  });
  expect(await response.json()).toEqual({ success: false, code: "RESET_TOKEN_INVALID" });
});

test("no build holds a test, the test kit or the development bridge", () => {
  const filesOf = (folder: string) =>
    readdirSync(join(ROOT, folder), { recursive: true, encoding: "utf8" }).map((file) =>
      join(folder, file),
    );
  const server = ["apps/server", "packages/rules", "packages/contracts"].flatMap((folder) =>
    filesOf(`${folder}/dist`),
  );
  expect(server.filter((file) => /\.(?:test|bench)\.|\/test\//u.test(file))).toEqual([]);

  const page = filesOf("apps/desktop/out/renderer").filter((file) => file.endsWith(".js"));
  const scriptsWith = (text: string) =>
    page.filter((file) => readFileSync(join(ROOT, file), "utf8").includes(text));
  expect(scriptsWith("shellRecord")).toEqual([]);

  const firstPage = readFileSync(join(ROOT, "apps/desktop/out/renderer/index.html"), "utf8");
  const guideScripts = scriptsWith("wage slip").map((file) => file.split("/").at(-1) ?? "");
  expect(guideScripts.map((name) => firstPage.includes(name))).toEqual([false]);
});
