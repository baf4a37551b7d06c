/** Entry of the admin API, the only server that the admin panel talks to. */
import { createAdminApi } from "../admin/app.ts";
import { loadAdminSettings } from "../admin/config.ts";
import { connectDB } from "../admin/pipeline/database.ts";
import { logger } from "../admin/pipeline/logger.ts";
import * as redis from "../admin/pipeline/redis.ts";
import { listen } from "../platform/requests/httpServer.ts";
import { messageOf } from "../platform/log.ts";
import { finishWork } from "./finishWork.ts";
import { runProcess } from "./runProcess.ts";

await runProcess(async () => {
  const { PORT, NODE_ENV } = loadAdminSettings(process.env);
  await connectDB().catch((error: unknown) => {
    logger.error(`[admin-api] failed to start: ${messageOf(error)}`);
    process.exit(1);
  });
  // Connects now, so that the first request doesn't wait for it.
  redis.get();
  const server = await listen(createAdminApi(), PORT);
  logger.info(`[admin-api] listening on :${server.port} (${NODE_ENV || "development"})`);
  return async (signal) => {
    logger.info(`[admin-api] ${signal} received, shutting down`);
    await finishWork(server.stop());
  };
});
