import { once } from "node:events";
import { Types } from "mongoose";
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
  expect(await seed()).toMatch(/^\[seed\] database "quorvex-test[-\w]*" has its .*\n$/u);

  await seedTaxYearConfigs();
  await TaxYearConfigs.updateOne({ taxYear: "26-27" }, { updatedBy: new Types.ObjectId() });
  const again = await seed();
  expect(again).toContain("this release's rates: 25-26, 27-28");
  expect(again).toContain("as an operator had edited them: 26-27");
  await database.stop();
});
