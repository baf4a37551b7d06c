/** Writes what a fresh database needs, migrates older records, and exits. Idempotent: safe to run at any time. */
import { seedModules } from "../accounts/modules/moduleCatalogue.ts";
import { refreshSeededYears } from "../admin/seed/seedTaxYears.ts";
import { seedPayrollFields } from "../payRuns/reads/payrollFields.ts";
import { listSinglePayments } from "../workforce/pensions/singlePayments.ts";
import { closeDatabase, connectDatabase, prepareCollections } from "../platform/database.ts";
import { loadSettings } from "../platform/settings.ts";
import { loadEveryRecord } from "../records/everyRecord.ts";
import { runProcess } from "./runProcess.ts";

await runProcess(async () => {
  const { MONGODB_URI, DATABASE_TIMEOUT_MS } = loadSettings(process.env, ["MONGODB_URI"]);
  await connectDatabase(MONGODB_URI, DATABASE_TIMEOUT_MS);
  // Builds every index, also those of processes that may not, and those that a new release has added.
  const failed = await loadEveryRecord();
  if (failed.length > 0) throw new Error(`these records don't load: ${failed.join(", ")}`);
  await prepareCollections();
  await seedModules();
  await seedPayrollFields();
  await listSinglePayments();
  await refreshSeededYears();
  await closeDatabase();
  return () => Promise.resolve();
});
