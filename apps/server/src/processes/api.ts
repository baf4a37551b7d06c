/** Entry of the main API process. */
import { warnIfNoMailLeaves } from "../core/mail/transports/systemTransport.ts";
import { sweepGateFolders } from "../hmrc/govtalk/gateFolder.ts";
import { warnIfNothingReachesHmrc } from "../hmrc/govtalk/hmrcService.ts";
import { closeDatabase } from "../platform/database/connection.ts";
import { listen } from "../platform/requests/httpServer.ts";
import { logFor } from "../platform/log.ts";
import { sweepPrivateFolders } from "../platform/privateFolder.ts";
import { assertReady } from "../platform/secretBox.ts";
import { loadSettings } from "../platform/settings.ts";
import { followPublishedRates, loadTaxYearConfigFromDb } from "../core/taxYears/taxYearRates.ts";
import { closeEmitter } from "../core/realtime/toRooms.ts";
import { syncsFinished } from "../office/inbox/reminders/planReminder.ts";
import { finishWork } from "./finishWork.ts";
import { attachLiveChannel } from "./liveChannel.ts";
import { createMainApi } from "./mainApi.ts";
import { openDatabase } from "./openDatabase.ts";
import { runProcess } from "./runProcess.ts";
import { close as closePhoneEmitter } from "../core/realtime/mobileEmit.ts";

const log = logFor("api");

await runProcess(async () => {
  const needed = ["MONGODB_URI", "JWT_SECRET", "JWT_EXPIRES_IN"] as const;
  const { MONGODB_URI, PORT } = loadSettings(process.env, needed);
  assertReady();
  warnIfNoMailLeaves();
  warnIfNothingReachesHmrc();
  // First, because the database gets the indexes of the records that are loaded when it opens.
  const app = await createMainApi(() => isOpen());
  const isOpen = openDatabase(MONGODB_URI, loadTaxYearConfigFromDb);
  followPublishedRates();
  await Promise.all([sweepGateFolders(), sweepPrivateFolders()]);
  const server = await listen(app, PORT);
  const live = attachLiveChannel(server.server, app, isOpen);
  log.info(`listening on port ${server.port}`);
  return async () => {
    // Sockets first: the HTTP server can't finish closing while one is open.
    await finishWork(live.close().then(() => server.stop()));
    await Promise.all([syncsFinished(), closeEmitter()]);
    closePhoneEmitter();
    await closeDatabase();
  };
});
