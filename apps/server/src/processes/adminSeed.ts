/** Entry of `scripts/seed-admin`: creates the first super admin and the tax-year documents, and exits. */
import { loadAdminSettings } from "../admin/config.ts";
import { connectDB } from "../admin/pipeline/database.ts";
import { logger } from "../admin/pipeline/logger.ts";
import { seedSuperAdmin } from "../admin/seed/seedSuperAdmin.ts";
import { seedTaxYearConfigs } from "../admin/seed/seedTaxYears.ts";
import { closeDatabase } from "../platform/database/connection.ts";
import { messageOf } from "../platform/log.ts";
import { runProcess } from "./runProcess.ts";

await runProcess(async () => {
  // Outside the `try`, so a settings error goes to `runProcess` and not to the log line below.
  loadAdminSettings(process.env);
  try {
    await connectDB();
    await seedSuperAdmin();
    await seedTaxYearConfigs();
    logger.info("[seed] done");
  } catch (error) {
    logger.error(`[seed] failed: ${messageOf(error)}`);
    // Sets the code without exiting, so that the database is still closed below.
    process.exitCode = 1;
  }
  await closeDatabase();
  // Nothing is left to stop by now, so the stop function does nothing.
  return () => Promise.resolve();
});
