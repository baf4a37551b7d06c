/** Two releases under the real process manager, with the commands that docs/operations.md gives its reader. */
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type ProcessManager, startProcessManager } from "@quorvex/server/test/processManager";
import { afterAll, beforeAll, expect, test } from "vitest";
import { ROOT } from "@quorvex/test-kit/buildOnce";
import { documentedCommands } from "./operationsDocument.ts";

const ECOSYSTEM = "apps/server/ecosystem.config.cjs";

/** Notes which file the process runs. */
const PROGRAM = `
  import { writeFileSync } from "node:fs";
  import { createServer } from "node:http";
  createServer().listen(0, "127.0.0.1");
  writeFileSync(process.env.NOTES + "/" + process.pid, import.meta.url);`;

/**
 * What only the installed system has: the service user, and the service, which starts the saved processes. Without
 * \`systemd\`, the service isn't set up.
 */
const STAND_INS = `
  su() { bash -euc "\${!#}"; }
  systemctl() { [ "$*" = "start pm2-quorvex" ] && pm2 resurrect; }
  pm2() { [ "$1" = startup ] || command pm2 "$@"; }
`;

let folder: string;
let manager: ProcessManager;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "quorvex-releases-"));
  await mkdir(join(folder, "notes"));
  manager = await startProcessManager();
});
afterAll(async () => {
  await manager.stop();
  await rm(folder, { recursive: true });
});

/** Two processes of each cluster are enough here. */
async function makeRelease(name: string, change: (ecosystem: string) => string): Promise<string[]> {
  const release = join(folder, "releases", name);
  const ecosystem = change(await readFile(join(ROOT, ECOSYSTEM), "utf8")).replace('"max"', "2");
  const scripts = [...ecosystem.matchAll(/ script: "(.*)"/gu)].map(([, script = ""]) =>
    join(release, script.startsWith("dist") ? "apps/server" : "apps/site", script),
  );
  for (const script of scripts) {
    await mkdir(join(script, ".."), { recursive: true });
    await writeFile(script, PROGRAM);
  }
  await writeFile(join(release, "package.json"), '{ "type": "module" }');
  await writeFile(join(release, ECOSYSTEM), ecosystem);
  return scripts.map((script) => `file://${script}`).toSorted();
}

async function run(commands: string, release = ""): Promise<string> {
  const here = commands.replaceAll("/srv/quorvex", folder);
  return manager.run(STAND_INS + here, {
    RELEASE: join(folder, "releases", release),
    NOTES: join(folder, "notes"),
  });
}

const pids = async () => (await run("pm2 pid")).trim().split("\n");

/** The files that the processes run. */
async function running(): Promise<string[]> {
  const notes = (await pids()).map((pid) => readFile(join(folder, "notes", pid), "utf8"));
  return [...new Set(await Promise.all(notes))].toSorted();
}

test("an upgrade, and the way back, run the programs of the right release", async () => {
  // A release that doesn't tell the process manager where a reloaded process starts.
  const older = await makeRelease("20270131-0900", (text) =>
    text.replace(", ...startedFrom(app)", ""),
  );
  const newer = await makeRelease("20270228-0900", (text) =>
    text.replaceAll("dist/processes/", "dist/programs/").replace("start.mjs", "serve.mjs"),
  );
  await run(await documentedCommands("pm2 startup"), "20270131-0900");
  await expect.poll(running).toEqual(older);

  await run(await documentedCommands("ln -sfn $RELEASE", "pm2 reload"), "20270228-0900");
  await expect.poll(running).toEqual(newer);
  const places = await run(await documentedCommands("readlink"));
  expect(places.match(/\/releases\/.*/gu)).toEqual([
    "/releases/20270228-0900/apps/server",
    "/releases/20270228-0900/apps/site",
  ]);

  await run(await documentedCommands("ln -sfn /srv/quorvex/releases/20270131-0900"));
  await expect.poll(running).toEqual(older);

  const killed = await pids();
  for (const pid of killed) process.kill(Number(pid), "SIGKILL");
  await expect.poll(async () => (await pids()).filter((pid) => killed.includes(pid))).toEqual([]);
  await expect.poll(running).toEqual(older);
});
