/**
 * Starts the built site with the settings of `.env` in the working directory; variables that are already set win.
 * The process manager runs this file, so that it needn't hold the secret itself.
 */
import { existsSync } from "node:fs";

if (existsSync(".env")) process.loadEnvFile(".env");
await import(new URL("../dist/apps/site/server.js", import.meta.url).href);
