import { expect, test as base } from "vitest";
import { openEmptyDatabase } from "./database.ts";
import { openScriptDatabase, type ScriptDatabase, type ScriptRun } from "./scripts.ts";

/** Vitest's `test` with the fixture `scripts`: a new, empty database to run scripts against. */
export const test = base.extend<{ scripts: ScriptDatabase }>({
  // eslint-disable-next-line no-empty-pattern -- vitest reads the fixture's dependencies from this pattern
  async scripts({}, provide) {
    const database = await openEmptyDatabase();
    const scripts = await openScriptDatabase(database.uri);
    await provide(scripts);
    await scripts.close();
    await database.close();
  },
});

/** Runs a script as a dry run, then twice with `--apply`. Only the first `--apply` may change anything. */
export async function applyOnce(
  scripts: ScriptDatabase,
  command: string,
  env: Readonly<Record<string, string>> = {},
): Promise<ScriptRun> {
  const before = await scripts.dump();
  const dryRun = await scripts.run(`${command} --dry-run`, { env });
  expect(dryRun).toMatchObject({ exitCode: 0, stderr: "" });
  expect(await scripts.dump()).toEqual(before);

  const applied = await scripts.run(`${command} --apply`, { env });
  expect(applied).toMatchObject({ exitCode: 0, stderr: "" });
  const after = await scripts.dump();
  expect(await scripts.run(`${command} --apply`, { env })).toMatchObject({ exitCode: 0 });
  expect(await scripts.dump()).toEqual(after);
  return applied;
}
