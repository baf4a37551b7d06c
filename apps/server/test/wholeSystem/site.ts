/** The built document site, as a process of its own. */
import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { promisify } from "node:util";
import { freePort } from "../redis.ts";
import { untilReady } from "../serverProcess.ts";
import { TEST_VALUES } from "../settings.ts";
import { tiedToParent } from "../tiedToParent.ts";
import { buildOnce, ROOT } from "@quorvex/test-kit/buildOnce";

/** Only what the site imports, so that work on other features doesn't build it again. */
const INPUTS = [
  ...["src", "public", "scripts", "next.config.ts"].map((path) => `apps/site/${path}`),
  "apps/site/package.json",
  "packages/contracts/src/api/documentSite.ts",
  "packages/contracts/src/publicLink.ts",
  "packages/rules/src/calendar/days.ts",
  "packages/rules/src/html",
  ...["cn.ts", "styles.ts", "tokens.css"].map((file) => `packages/ui/src/${file}`),
];

/** Builds the site if it has changed, and returns its server's entry file. */
export async function builtSiteServer(): Promise<string> {
  const folder = await buildOnce("site", INPUTS, async (target) => {
    await promisify(execFile)(process.execPath, [
      join(ROOT, "apps/site/scripts/build.mjs"),
      target,
    ]);
  });
  return join(folder, "apps/site/server.js");
}

export interface SiteOptions {
  /** Without it, the site runs with the main API not configured. */
  apiUrl?: string;
  port?: number;
  settings?: Readonly<Record<string, string>>;
}

export interface Site {
  url: string;
  pid: number;
  logs(): string;
  stop(): Promise<void>;
}

export async function startSite(options: SiteOptions = {}): Promise<Site> {
  const server = await builtSiteServer();
  const port = options.port ?? (await freePort());
  const [program = "", ...args] = tiedToParent([process.execPath, server], "KILL");
  const child = spawn(program, args, {
    env: {
      PATH: process.env["PATH"],
      NODE_ENV: "production",
      HOSTNAME: "127.0.0.1",
      PORT: String(port),
      QUORVEX_API_URL: options.apiUrl,
      PUBLIC_VIEWER_SECRET: TEST_VALUES.PUBLIC_VIEWER_SECRET,
      ...options.settings,
    },
  });
  const exited = once(child, "exit");
  let printed = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream.on("data", (chunk: Buffer) => (printed += chunk.toString()));
  }

  const url = `http://127.0.0.1:${port}`;
  const isHealthy = () =>
    fetch(`${url}/api/health`).then(
      ({ ok }) => ok,
      () => false,
    );
  await untilReady({ child, printed: () => printed }, isHealthy);
  return {
    url,
    pid: child.pid ?? 0,
    logs: () => printed,
    async stop() {
      child.kill("SIGKILL");
      await exited;
    },
  };
}
