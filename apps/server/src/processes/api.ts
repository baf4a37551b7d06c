/** Entry of the main API process. */
import { closeDatabase, connectInBackground, prepareCollections } from "../platform/database.ts";
import { listen } from "../platform/httpServer.ts";
import { logFor } from "../platform/log.ts";
import { loadSettings } from "../platform/settings.ts";
import { followPublishedRates, loadTaxYearConfigFromDb } from "../taxYears/taxYearRates.ts";
import { createMainApi } from "./mainApi.ts";
import { runProcess } from "./runProcess.ts";

const log = logFor("api");

await runProcess(async () => {
  const { MONGODB_URI, PORT } = loadSettings(process.env, ["MONGODB_URI"]);
  connectInBackground(MONGODB_URI, async () => {
    await prepareCollections();
    await loadTaxYearConfigFromDb();
  });
  followPublishedRates();
  const server = await listen(createMainApi(), PORT);
  log.info(`listening on port ${server.port}`);
  return async () => {
    await server.stop();
    await closeDatabase();
  };
});
