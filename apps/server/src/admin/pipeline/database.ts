/** Opens the shared database for the admin API and its seed. */
import mongoose from "mongoose";
import { connectDatabase, prepareCollections } from "../../platform/database.ts";
import { messageOf } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { logger } from "./logger.ts";

export async function connectDB(): Promise<void> {
  mongoose.connection
    .on("connected", () => logger.info("[db] MongoDB connected"))
    .on("error", (error: unknown) => logger.error(`[db] MongoDB error: ${messageOf(error)}`))
    .on("disconnected", () => logger.warn("[db] MongoDB disconnected"));
  await connectDatabase(settings().MONGODB_URI);
  await prepareCollections();
}
