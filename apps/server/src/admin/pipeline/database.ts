/** Opens the shared database for the admin API and its seed. */
import type { RequestHandler } from "express";
import mongoose from "mongoose";
import {
  buildIndexesInBackground,
  connectDatabase,
  databaseIsReady,
  prepareUniqueIndexes,
} from "../../platform/database/connection.ts";
import { messageOf } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { ApiError } from "./ApiError.ts";
import { logger } from "./logger.ts";

export async function connectDB(): Promise<void> {
  mongoose.connection
    .on("connected", () => logger.info("[db] MongoDB connected"))
    .on("error", (error: unknown) => logger.error(`[db] MongoDB error: ${messageOf(error)}`))
    .on("disconnected", () => logger.warn("[db] MongoDB disconnected"));
  await connectDatabase(settings().MONGODB_URI, settings().DATABASE_TIMEOUT_MS);
  await prepareUniqueIndexes();
  buildIndexesInBackground();
}

/** Refuses at once while the database is down; a query would wait for it to return. */
export function requireDatabase(): void {
  if (!databaseIsReady()) {
    throw ApiError.badRequest("Database not connected", "NO_DB");
  }
}

/** `requireDatabase` for every route of a router. */
export const databaseGuard: RequestHandler = (_req, _res, next) => {
  requireDatabase();
  next();
};
