/*
 * Runs the module scripts against a database that already holds records and compares what is
 * stored and printed afterwards. The seeds are checked for overwriting, for repeatability and for
 * carrying on after a failed record; the English texts are checked for leaving other fields and
 * modules alone.
 */
import { expect } from "vitest";
import { applyOnce, test } from "../../test/scriptFixture.ts";

test("the seeds overwrite an operator's changes, and a second run changes nothing", async ({
  scripts,
}) => {
  const modules = scripts.db.collection("modules");
  await modules.insertOne({ key: "task", adminVisible: false, name: "Görevler" });

  expect(await scripts.run("seed-modules")).toMatchObject({ exitCode: 0 });
  expect((await scripts.run("seed-files-module")).stdout).toContain("eklendi (yeni)");
  // Five is the number of modules from both seeds together, and it includes `task`, which was
  // stored as hidden.
  expect(await modules.countDocuments({ adminVisible: true })).toBe(5);

  const seeded = await scripts.dump();
  await scripts.run("seed-modules");
  expect((await scripts.run("seed-files-module")).stdout).toContain("zaten güncel");
  // Comparing whole dumps also catches a needless write that would only move a timestamp.
  expect(await scripts.dump()).toEqual(seeded);
});

test("a record that fails doesn't stop the others, but fails the run", async ({ scripts }) => {
  const modules = scripts.db.collection("modules");
  // The unique index and the foreign record on `/documents` make the seed of the `document` module
  // collide, while `calendar` can still be written.
  await modules.createIndexes([{ key: { route: 1 }, unique: true }]);
  await modules.insertOne({ key: "other", route: "/documents" });
  const run = await scripts.run("seed-modules");
  expect(run).toMatchObject({ exitCode: 1, stderr: expect.stringContaining("(document)") });
  expect(await modules.countDocuments({ key: "calendar" })).toBe(1);
});

test("the English texts replace nothing but the texts", async ({ scripts }) => {
  const modules = scripts.db.collection("modules");
  // `note` carries a `sidebarOrder` that must survive the change of name, and `crm` has no English
  // text, so it should only be listed.
  await modules.insertMany([
    { key: "note", name: "Notlar", sidebarOrder: 7 },
    { key: "crm", name: "CRM" },
  ]);
  const { stdout } = await applyOnce(scripts, "p37-modules-english");
  expect(stdout).toContain("files: no record — skipped");
  expect(stdout).toContain('Other modules (not changed): crm "CRM"');
  expect(await modules.findOne({ key: "note" })).toMatchObject({ name: "Notes", sidebarOrder: 7 });
});
