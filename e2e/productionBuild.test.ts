/** `npm run build`, and then every process of the process manager's file, as a server would run them. */
import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { promisify } from "node:util";
import { ADMIN_TEST_VALUES } from "@quorvex/server/test/adminProcess";
import { restrictedUri } from "@quorvex/server/test/mobileProcesses";
import { freePort } from "@quorvex/server/test/redis";
import { testEnvironment } from "@quorvex/server/test/settings";
import { tiedToParent } from "@quorvex/server/test/tiedToParent";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ROOT } from "./kit/cache.ts";
import { startSystem, type System } from "./kit/system.ts";

const SERVER = join(ROOT, "apps/server");
const BUILD_TIMEOUT_MS = 20 * 60_000;

interface Entry {
  name: string;
  script: string;
  cwd?: string;
  node_args: string;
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

let system: System;
const children: ChildProcess[] = [];

beforeAll(async () => {
  const env = { ...process.env, NODE_ENV: "production" };
  await promisify(execFile)("npm", ["run", "build"], { cwd: ROOT, env, maxBuffer: 1e8 }).catch(
    ({ stdout, stderr }: { stdout: string; stderr: string }) => {
      throw new Error(`the build failed:\n${stdout}${stderr}`);
    },
  );
  system = await startSystem({ data: "empty" });
  await system.stopProcesses();
  return () => system.stop();
}, BUILD_TIMEOUT_MS);

afterAll(() => {
  for (const child of children) child.kill("SIGKILL");
});

test.for(apps)("$name starts from the built files, and stops when it is told to", async (app) => {
  const port = String(await freePort());
  const [program = "", ...args] = tiedToParent(
    [process.execPath, app.node_args, app.script],
    "KILL",
  );
  const child = spawn(program, args, {
    cwd: app.cwd ?? SERVER,
    env: {
      PATH: process.env["PATH"],
      ...testEnvironment({ ...system.settings(), ...ADMIN_TEST_VALUES }),
      MOBILE_MONGODB_URI: await restrictedUri(system.databaseUri),
      MOBILE_JWT_SECRET: "test-mobile-jwt-secret",
      ...app.env,
      PORT: port,
      MOBILE_PORT: port,
    },
  });
  children.push(child);
  let printed = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => (printed += chunk.toString()));
  }

  const path = HEALTH_PATHS[app.name];
  const isUp = async () =>
    path
      ? (await fetch(`http://127.0.0.1:${port}${path}`).catch(() => null))?.ok
      : printed.includes("hazır");
  await expect.poll(async () => (await isUp()) || printed, { timeout: 100_000 }).toBe(true);

  const exited = once(child, "exit");
  child.kill("SIGTERM");
  await exited;
  // The site's framework exits with 128 plus the signal's number.
  expect(child.exitCode === 0 || child.exitCode === 143 || printed).toBe(true);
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
