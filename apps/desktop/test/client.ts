/** Builds the client for a browser and serves it on a free port. */
import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";
import { buildOnce, ROOT } from "@quorvex/test-kit/buildOnce";
import { serveBuild } from "@quorvex/test-kit/serveBuild";

const DESKTOP = join(ROOT, "apps/desktop");
const SOURCES = [
  "apps/desktop/index.html",
  "apps/desktop/vite.config.ts",
  "apps/desktop/src",
  "apps/desktop/shell",
  "packages/contracts/src",
  "packages/rules/src",
  "packages/ui/src",
];

/** In a child process, because under the test runner NODE_ENV would choose React's slow build. */
export async function buildClient(folder: string, flags: string[]): Promise<void> {
  const vite = join(ROOT, "node_modules/vite/bin/vite.js");
  // Vite's lock allows one build a project at a time. These write to folders of their own.
  const options = ["--outDir", folder, "--logLevel", "error", "--bypass-lock"];
  await promisify(execFile)(process.execPath, [vite, "build", ...options, ...flags], {
    cwd: DESKTOP,
    env: { ...process.env, NODE_ENV: "production" },
  });
}

export const serveFolder = (folder: string) => serveBuild(DESKTOP, folder);

/** Each state of the sources has its own build, so editing never disturbs a running test. */
export async function serveClient() {
  // Not minified, so that an exception names its function.
  const build = (folder: string) => buildClient(folder, ["--mode", "browser", "--minify", "false"]);
  return serveFolder(await buildOnce("desktop", SOURCES, build));
}
