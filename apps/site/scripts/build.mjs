/**
 * Builds the self-contained server into a folder (by default `dist`). Run it with
 * `node <folder>/apps/site/server.js`.
 */
import { execFileSync } from "node:child_process";
import { cpSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";

const site = fileURLToPath(new URL("..", import.meta.url));
const target = resolve(process.argv[2] ?? join(site, "dist"));
// A working folder of its own, so that two builds can run at once.
const distDir = `out/builds/${process.pid}`;
const built = join(site, distDir);
const next = createRequire(import.meta.url).resolve("next/dist/bin/next");

try {
  execFileSync(process.execPath, [next, "build"], {
    cwd: site,
    stdio: "inherit",
    env: {
      ...process.env,
      NODE_ENV: "production",
      NODE_OPTIONS: "",
      NEXT_TELEMETRY_DISABLED: "1",
      SITE_DIST_DIR: distDir,
    },
  });
  const copy = { recursive: true, verbatimSymlinks: true };
  if (!process.argv[2]) rmSync(target, { recursive: true, force: true });
  cpSync(join(built, "standalone"), target, copy);
  // The framework copies the settings, and a copy would outlive a changed secret.
  for (const file of [".env", ".env.production"])
    rmSync(join(target, "apps/site", file), { force: true });
  // The framework leaves these two out of its bundle.
  cpSync(join(built, "static"), join(target, "apps/site", distDir, "static"), copy);
  cpSync(join(site, "public"), join(target, "apps/site/public"), copy);
  // With a nested working folder the framework writes a CommonJS entry, whatever package.json says.
  writeFileSync(join(target, "apps/site/package.json"), JSON.stringify({ type: "commonjs" }));
  // The process manager writes its logs here, and may run as a user who can't create the folder.
  mkdirSync(join(site, "logs"), { recursive: true });
} finally {
  // The framework also leaves an empty `cache` folder behind.
  for (const folder of [built, join(site, "cache")])
    rmSync(folder, { recursive: true, force: true });
}
