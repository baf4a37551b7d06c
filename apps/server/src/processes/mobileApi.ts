/** Entry of the mobile API, the only server that the phone app talks to. */
import { createApp } from "../phone/api/app.ts";
import { exportQueue } from "../phone/api/export/exportQueue.ts";
import { attach } from "../phone/api/live/liveChannel.ts";
import { listen } from "../platform/requests/httpServer.ts";
import { logFor } from "../platform/log.ts";
import { finishWork } from "./finishWork.ts";
import { closeConnections, configureMobileProcess, openConnections } from "./mobileProcess.ts";
import { runProcess } from "./runProcess.ts";

const log = logFor("mobile");

await runProcess(async () => {
  const config = configureMobileProcess();
  await openConnections(config, (error) => log.error("db bağlantı hatası:", error));
  // Connects now, so that the first request doesn't wait for it.
  exportQueue();
  const app = createApp(config);
  const server = await listen(app, config.port, config.listenHost);
  const closeSockets = attach(server.server, app);
  log.info(`servis ${config.listenHost}:${server.port} dinliyor (env=${config.env})`);
  return async () => {
    closeSockets();
    await finishWork(server.stop());
    await closeConnections();
  };
});
