/** Reports that the process is up and whether the database is connected; nothing more. */
import { Router } from "express";
import { databaseIsReady } from "../database/connection.ts";

export const healthRoutes = Router();

healthRoutes.get("/", (_req, res) => {
  res.json({
    status: "ok",
    timestamp: new Date().toISOString(),
    database: { status: databaseIsReady() ? "connected" : "disconnected" },
  });
});
