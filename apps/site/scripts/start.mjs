/**
 * Starts the built site with the settings of `.env` in the working directory; variables that are already set win.
 * The process manager runs this file, so that it needn't hold the secret itself.
 */
import { existsSync } from "node:fs";
import http from "node:http";
import { takeTurns } from "./takeTurns.mjs";

if (existsSync(".env")) process.loadEnvFile(".env");
// The built server creates its HTTP server itself, and has no place for a limit.
const { createServer } = http;
http.createServer = /** @type {typeof createServer} */ (
  (/** @type {http.ServerOptions} */ options, /** @type {http.RequestListener} */ answer) =>
    createServer(options, takeTurns(answer))
);
await import(new URL("../dist/apps/site/server.js", import.meta.url).href);
