/** Entry of the main API process. */
import { sweepGateFolders } from "../hmrc/govtalk/gateFolder.ts";
import { closeDatabase } from "../platform/database.ts";
import { listen } from "../platform/httpServer.ts";
import { logFor } from "../platform/log.ts";
import { assertReady } from "../platform/secretBox.ts";
import { loadSettings } from "../platform/settings.ts";
import { followPublishedRates, loadTaxYearConfigFromDb } from "../core/taxYears/taxYearRates.ts";
import { createMainApi } from "./mainApi.ts";
import { openDatabase } from "./openDatabase.ts";
import { runProcess } from "./runProcess.ts";

const log = logFor("api");

await runProcess(async () => {
  const needed = ["MONGODB_URI", "JWT_SECRET", "JWT_EXPIRES_IN"] as const;
  const { MONGODB_URI, PORT } = loadSettings(process.env, needed);
  assertReady();
  let isOpen = false;
  openDatabase(MONGODB_URI, async () => {
    isOpen = true;
    await loadTaxYearConfigFromDb();
  });
  followPublishedRates();
  await sweepGateFolders();
  const server = await listen(
    createMainApi(() => isOpen),
    PORT,
  );
  log.info(`listening on port ${server.port}`);
  return async () => {
    await server.stop();
    await closeDatabase();
  };
});
