/*
 * Checks the connection-string helpers directly, then runs operators' scripts by name through the
 * `scripts` fixture and compares exit codes and output. The last two tests put a fake `node` first
 * on the PATH, one that reports version 20 and refuses TypeScript files, to see how the launcher
 * copes. That fake lives in a temporary folder, which also serves as the working directory or as a
 * tiny repository.
 */
import { spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, onTestFinished } from "vitest";
import { test } from "../../test/scriptFixture.ts";
import { isLocalDatabase, maskCredentials } from "./connectionString.ts";

test.for([
  ["mongodb://localhost/db", true],
  ["mongodb://[::1]:27017,127.0.0.2:1/db", true],
  ["mongodb://user:p@ss@127.0.0.1:27017/db", true],
  ["mongodb://127.0.0.1,db.example/db", false],
  ["mongodb+srv://localhost:pw@db.example/db", false],
  ["mongodb://127.0.0.1.example/db", false],
  ["mongodb://db.example?appName=@localhost", false],
] as const)("%s is local: %s", ([uri, isLocal]) => {
  expect(isLocalDatabase(uri)).toBe(isLocal);
});

test("a password that contains an at sign is masked whole", () => {
  expect(maskCredentials("mongodb://user:p@ss@db/x")).toBe("mongodb://***:***@db/x");
});

test.for([
  ["p21-email-index", {}, 2, "Give exactly one of --dry-run / --apply."],
  ["p49-mark-existing-verified --apply --dry-run", {}, 2, "Usage: p49"],
  ["p32-encrypt-secrets", {}, 2, "Usage: p32"],
  ["p37-modules-english", { MONGODB_URI: "" }, 2, "No database URI in the environment."],
  ["p47-employee-nino-hmac --apply", { MOBILE_HMAC_KEY: "" }, 2, "MOBILE_HMAC_KEY is not set"],
  ["backfill-batch-log-company --out --apply", {}, 1, "--apply needs --out"],
  ["backfill-batch-log-company", { MONGO_URI: "mongodb://db.invalid/x" }, 1, "--allow-remote"],
] as const)(
  "%s is refused before it connects",
  async ([command, env, exitCode, text], { scripts }) => {
    // The whole result is compared, so a single line on standard output would fail the case.
    const run = await scripts.run(command, { env });
    expect(run).toEqual({ exitCode, stdout: "", stderr: expect.stringContaining(text) });
  },
);

const REPOSITORY = fileURLToPath(new URL("../../../..", import.meta.url));

/** Answers as Node.js 20 does, which an upgraded server may still have. */
const OLD_NODE = `#!/bin/sh
case "$1" in
  --version) echo v20.19.0 ;;
  -e) exec "$REAL_NODE" -e "Object.defineProperty(process, 'versions', { value: { node: '20.19.0' } });$2" ;;
  *) echo 'TypeError: Unknown file extension ".ts"' >&2; exit 1 ;;
esac
`;

/**
 * The folder comes first on the PATH, so `node` means the fake one, while the system folders still
 * supply the shell's tools. `REAL_NODE` lets the fake hand `-e` code to the Node.js that runs the
 * tests.
 */
function machineWithOldNode(): { folder: string; env: { PATH: string; REAL_NODE: string } } {
  const folder = mkdtempSync(join(tmpdir(), "old-node-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, "node"), OLD_NODE, { mode: 0o755 });
  return { folder, env: { PATH: `${folder}:/usr/bin:/bin`, REAL_NODE: process.execPath } };
}

test("scripts run where the machine's own Node.js can't run TypeScript", async ({ scripts }) => {
  const { folder, env } = machineWithOldNode();
  // `seed-admin` gets an empty URI so that it ends at its own environment check. The messages
  // expected below come from the scripts themselves, so seeing them proves that their TypeScript
  // was run and not handed to the fake `node`.
  const runs = await Promise.all(
    ["p47-mongo-mobile-user --print", "store-rti-schema", "seed-admin"].map((name) =>
      scripts.run(name, { env: { ...env, ...(name === "seed-admin" && { MONGODB_URI: "" }) } }),
    ),
  );
  expect(runs[0]).toMatchObject({ exitCode: 0, stderr: "" });
  expect(runs[1]?.stderr).toContain("usage: store-rti-schema");
  expect(runs[2]?.stderr).toContain("Missing required environment variable");

  // Called through a link from another folder, the script has to find the repository by following
  // the link, as neither the link's path nor the working directory leads there.
  const link = join(folder, "p47-mongo-mobile-user");
  symlinkSync(join(REPOSITORY, "scripts/p47-mongo-mobile-user"), link);
  expect(spawnSync(link, ["--print"], { env, cwd: folder }).status).toBe(0);
});

test("without a newer Node.js among the packages, a script says which one it needs", () => {
  const { folder, env } = machineWithOldNode();
  cpSync(join(REPOSITORY, "scripts/run"), join(folder, "scripts/run"));
  // This small repository has a TypeScript folder among its packages but no Node.js, which leaves
  // only the fake one to be found.
  mkdirSync(join(folder, "node_modules/typescript"), { recursive: true });
  const { status, stderr } = spawnSync(join(folder, "scripts/run"), ["operation"], { env });
  expect({ status, stderr: String(stderr) }).toEqual({
    status: 1,
    stderr:
      "This script needs Node.js 22.18 or newer, and this machine has v20.19.0. Install version 24.\n",
  });
});
