/** The way from one machine to several, with the commands that docs/operations.md gives its reader. */
import { execFile } from "node:child_process";
import { appendFile, readFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { expect, onTestFinished, test } from "vitest";
import { writeDocumentedSettings } from "./documentedSettings.ts";
import { documentedCommands } from "./operationsDocument.ts";

test("only the main database and Redis move: the phones' address comes with their new user", async () => {
  const settings = await writeDocumentedSettings();
  onTestFinished(() => settings.remove());
  const file = join(settings.folder, "server.env");
  const phones = "mongodb://quorvex_mobile:x@127.0.0.1:27017/quorvex?authSource=quorvex";
  await appendFile(file, `MOBILE_MONGODB_URI=${phones}\n`);
  const lines = async () => (await readFile(file, "utf8")).trim().split("\n");
  const before = await lines();

  const commands = await documentedCommands("sed -i", "MONGODB_URI", "replicaSet");
  await promisify(execFile)("bash", ["-euc", commands.replaceAll("/etc/quorvex", settings.folder)]);
  const changed = (await lines()).filter((line) => !before.includes(line));
  expect(changed).toEqual([
    expect.stringMatching(/^MONGODB_URI=.*@db1,db2,db3\/quorvex\?replicaSet=rs0$/u),
    expect.stringMatching(/^REDIS_URL=.*@redis:6379$/u),
    expect.stringMatching(/^DATABASE_TIMEOUT_MS=/u),
  ]);
});
