/** Default settings for tests. A test passes only its overrides. */
import { loadSettings, type Settings } from "../src/platform/settings.ts";

/** Dummy secrets that only protect test data. Child processes get them as environment variables. */
export const TEST_VALUES = {
  NODE_ENV: "test",
  ROUTES_ON_DEMAND: process.env["ROUTES_ON_DEMAND"] ?? "1",
  QUORVEX_TODAY: "2026-10-26",
  PORT: "0",
  JWT_SECRET: "test-jwt-secret",
  JWT_EXPIRES_IN: "12h",
  BCRYPT_COST: "4",
  AUTH_STATE_TIMEOUT_MS: "60000",
  SECRETS_ENCRYPTION_KEY: "0123".repeat(16),
  MOBILE_HMAC_KEY: "test-hmac-key",
  PUBLIC_VIEWER_SECRET: "test-viewer-secret",
  ADMIN_INTERNAL_SECRET: "test-admin-secret",
  MOBILE_INTERNAL_SECRET: "test-mobile-secret",
  SHUTDOWN_TIMEOUT_MS: "1000",
  HTML_SANITIZE_TIMEOUT_MS: "60000",
  REALTIME_DEV_ORIGINS: "1",
};

/** For tests of what a process in production has loaded, or of the memory that it needs. */
export const ALL_ROUTES = { ROUTES_ON_DEMAND: "" };

/** Without a `REDIS_URL`, live events bypass Redis, so that a test never publishes to the developer's own Redis. */
export function testEnvironment(changes: Readonly<Record<string, string>>): Record<string, string> {
  return { ...TEST_VALUES, ...(!changes["REDIS_URL"] && { REALTIME_REDIS: "off" }), ...changes };
}

export function loadTestSettings(changes: Readonly<Record<string, string>> = {}): Settings {
  return loadSettings(testEnvironment(changes));
}
