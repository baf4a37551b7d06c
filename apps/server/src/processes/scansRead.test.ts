/*
 * Runs the background scans while another account's records are copied in growing numbers, and
 * expects their reading per company not to grow. The scans are called directly, not through
 * routes.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { mainTarget } from "../../test/sweep/mainTarget.ts";
import { SCANS } from "../../test/sweep/scans.ts";
import type { SweepSetup } from "../../test/sweep/sweep.ts";
import { copyRecords } from "../../test/sweep/growth.ts";
import { grownBeyond, readsAsCompaniesGrow } from "../../test/sweep/perCompany.ts";

let setup: SweepSetup;
beforeAll(async () => {
  setup = await mainTarget.start();
});
// `setup` is still undefined if the start failed, and that failure should be the one reported.
afterAll(() => setup?.stop());

test("with more companies, the scans read no more for each of them", async () => {
  // These ids tell which records to copy.
  const documentIds = setup.strangers["another account"]?.protected.documentIds ?? new Set();
  const reads = await readsAsCompaniesGrow(SCANS, (times) =>
    copyRecords(documentIds, { times, shared: [] }),
  );
  expect(grownBeyond(reads)).toEqual([]);
});
