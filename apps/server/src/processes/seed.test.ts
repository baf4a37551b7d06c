/*
 * Runs the real seed program twice against one test database. The first run meets an empty
 * database; before the second, the tax years are written and one is edited as an operator would.
 * The second run's output and the stored year must then agree on which figures were replaced and
 * which were kept.
 */
import { once } from "node:events";
import { Types } from "mongoose";
import { config as builtIn } from "@quorvex/rules/taxYear/taxYearConfig";
import { expect, test } from "vitest";
import { startTestDatabase } from "../../test/database.ts";
import { spawnServer } from "../../test/serverProcess.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { seedTaxYearConfigs } from "../admin/seed/seedTaxYears.ts";
import { TaxYearConfigs } from "../records/admin/taxYearConfigs.ts";

test("the seed says what it did, and which tax years it left as they were edited", async () => {
  loadTestSettings();
  const database = await startTestDatabase();
  async function seed(): Promise<string> {
    const { child, printed } = spawnServer("seed", { MONGODB_URI: database.uri });
    expect(await once(child, "exit")).toEqual([0, null]);
    return printed();
  }
  // The dot doesn't match a line break, so this allows exactly one line: with no tax years stored,
  // there is nothing to say about them.
  expect(await seed()).toMatch(/^\[seed\] database "quorvex-test[-\w]*" has its .*\n$/u);

  await seedTaxYearConfigs();
  const edited = {
    updatedBy: new Types.ObjectId(),
    "studentLoan.plan1": 30_000,
    // As if 2026-27 had been edited before its own rate was published.
    "statutory.weeklyStandardRate": builtIn["25-26"]?.statutory.weeklyStandardRate,
  };
  // The dotted keys change just these figures and leave the rest of the year alone.
  await TaxYearConfigs.updateOne({ taxYear: "26-27" }, edited);
  const again = await seed();
  expect(again).toContain("this release's rates: 25-26, 27-28");
  expect(again).toContain("as an operator had edited it: 26-27");
  expect(again).toContain("in place of the year before's: statutory.weeklyStandardRate\n");
  expect(again).toContain("though this release has other figures: studentLoan.plan1\n");
  // The operator's 30,000 stays, while the rate equal to the year before's gives way to the
  // built-in one.
  expect(await TaxYearConfigs.findOne({ taxYear: "26-27" }).lean()).toMatchObject({
    studentLoan: { plan1: 30_000 },
    statutory: builtIn["26-27"]?.statutory,
  });
  await database.stop();
});
