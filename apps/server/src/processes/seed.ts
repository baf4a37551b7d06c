/** Writes what a fresh database needs, migrates older records, and exits. Idempotent: safe to run at any time. */
import mongoose from "mongoose";
import { seedModules } from "../accounts/modules/moduleCatalogue.ts";
import { refreshSeededYears } from "../admin/seed/seedTaxYears.ts";
import { alignPaymentFrequency } from "../hmrc/eps/payments/paymentFrequency.ts";
import { seedPayrollFields } from "../payRuns/reads/payrollFields.ts";
import { listSinglePayments } from "../workforce/pensions/singlePayments.ts";
import {
  closeDatabase,
  connectDatabase,
  prepareCollections,
} from "../platform/database/connection.ts";
import { logFor } from "../platform/log.ts";
import { loadSettings } from "../platform/settings.ts";
import { loadEveryRecord } from "../records/everyRecord.ts";
import { runProcess } from "./runProcess.ts";

const log = logFor("seed");

// The whole seed is the start-up step of `runProcess`, so an error in it is logged as a failed
// start and the process exits with code 1. A stop signal waits until the seed has finished.
await runProcess(async () => {
  const { MONGODB_URI, DATABASE_TIMEOUT_MS } = loadSettings(process.env, ["MONGODB_URI"]);
  await connectDatabase(MONGODB_URI, DATABASE_TIMEOUT_MS);
  // Builds every index, also those of processes that may not, and those that a new release has added.
  const failed = await loadEveryRecord();
  // Ends the seed before it writes built-in records; the message names what failed.
  if (failed.length > 0) throw new Error(`these records don't load: ${failed.join(", ")}`);
  await prepareCollections();
  await seedModules();
  await seedPayrollFields();
  await listSinglePayments();
  await alignPaymentFrequency();
  // Last of the writing steps. `refreshed` lists the years that got this release's rates; `edited`
  // holds those an operator had changed.
  const { refreshed, edited } = await refreshSeededYears();
  log.info(
    `database "${mongoose.connection.name}" has its collections, indexes and built-in records`,
  );
  if (refreshed.length > 0)
    log.info(`tax years with this release's rates: ${refreshed.join(", ")}`);
  // One year can have both lists: `taken` names figures that were replaced, `kept` those left
  // although they differ.
  for (const { taxYear, taken, kept } of edited) {
    log.warn(`tax year left as an operator had edited it: ${taxYear}`);
    if (taken.length > 0)
      log.info(
        `${taxYear}: this release's figures, in place of the year before's: ${taken.join(", ")}`,
      );
    if (kept.length > 0)
      log.warn(`${taxYear}: kept, though this release has other figures: ${kept.join(", ")}`);
  }
  // An open connection would keep the process running, as a successful start doesn't call
  // `process.exit`.
  await closeDatabase();
  // The clean-up is already done, so a late signal finds nothing to stop.
  return () => Promise.resolve();
});
