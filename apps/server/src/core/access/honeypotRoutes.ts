/**
 * A honeypot for scanners: runs before every signed-in router and answers a decoy 404. No route after
 * it may contain a bait word, even inside another word ("latest" contains "test").
 */
import { Router } from "express";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { logFor } from "../../platform/log.ts";
import { redactHeaders } from "../../platform/redaction.ts";
import { answerDecoy } from "./probeDefence.ts";

const log = logFor("honeypot");

const BAIT_PATHS = [
  "/administrator",
  "/wp-admin",
  "/wp-login",
  "/admin",
  "/phpmyadmin",
  "/mysql",
  "/database",
  "/backup",
  "/.env",
  "/.git",
  "/config",
  "/node_modules",
  "/reactjs",
  "/api/v1",
  "/api/v2",
  "/swagger",
  "/docs",
  "/documentation",
  "/test",
  "/debug",
  "/admin-panel",
  "/dashboard-admin",
  "/control-panel",
];
const BAIT_WORDS =
  /\.env|config|admin|wp-|phpmyadmin|backup|\.git|node_modules|reactjs|api\/v\d|swagger|docs|test|debug/iu;

export const honeypotRoutes = Router();

honeypotRoutes.all(BAIT_PATHS, (req, res) => {
  const headers = JSON.stringify(redactHeaders(req.headers));
  log.warn(`${clientIp(req)} ${req.method} ${req.path} ${headers}`);
  answerDecoy(res);
});

honeypotRoutes.use((req, res, next) => {
  if (!BAIT_WORDS.test(req.path)) {
    next();
    return;
  }
  log.warn(`${clientIp(req)} ${req.method} ${req.path} (${req.get("user-agent") ?? "-"})`);
  answerDecoy(res);
});
