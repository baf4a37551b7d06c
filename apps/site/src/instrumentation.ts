/** Runs once, when the server starts. */
import { log } from "./lib/logger.ts";

/** The site starts all the same, but every protected link fails, and so does every account page. */
export function register(): void {
  const missing = ["QUORVEX_API_URL", "PUBLIC_VIEWER_SECRET"].filter((name) => !process.env[name]);
  if (missing.length > 0) log("error", { event: "settings_missing", missing });
}
