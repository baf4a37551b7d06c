/** Builds the panel once, and serves a copy that calls a given admin API. */
import { execFile } from "node:child_process";
import { cp, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { buildOnce, ROOT } from "@quorvex/test-kit/buildOnce";
import { serveBuild } from "@quorvex/test-kit/serveBuild";

const PANEL = join(ROOT, "apps/admin-panel");
const SOURCES = [
  "apps/admin-panel/index.html",
  "apps/admin-panel/vite.config.ts",
  "apps/admin-panel/src",
  "packages/contracts/src",
  "packages/rules/src",
  "packages/ui/src",
];
/** The API's address is part of the build, but each test file has its own port. */
const PLACEHOLDER = "http://admin-api.invalid";

/** In a child process, because under the test runner NODE_ENV would choose React's slow build. */
async function build(folder: string): Promise<void> {
  const vite = join(ROOT, "node_modules/vite/bin/vite.js");
  const flags = ["--outDir", folder, "--logLevel", "error", "--minify", "false"];
  await promisify(execFile)(process.execPath, [vite, "build", ...flags], {
    cwd: PANEL,
    env: { ...process.env, NODE_ENV: "production", QUORVEX_ADMIN_API_URL: PLACEHOLDER },
  });
}

async function pointAt(assets: string, apiUrl: string): Promise<void> {
  const scripts = (await readdir(assets)).filter((name) => name.endsWith(".js"));
  await Promise.all(
    scripts.map(async (name) => {
      const script = await readFile(join(assets, name), "utf8");
      await writeFile(join(assets, name), script.replaceAll(PLACEHOLDER, apiUrl));
    }),
  );
}

export async function servePanel(apiUrl: string) {
  const built = await buildOnce("admin-panel", SOURCES, build);
  const folder = await mkdtemp(join(tmpdir(), "quorvex-panel-"));
  await cp(built, folder, { recursive: true });
  await pointAt(join(folder, "assets"), apiUrl);
  const server = await serveBuild(PANEL, folder);
  return {
    origin: server.origin,
    async close(): Promise<void> {
      await server.close();
      await rm(folder, { recursive: true, force: true });
    },
  };
}
