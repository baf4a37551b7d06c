/** The settings that tests run with; a test passes what it wants to be different. */
import { loadSettings, type Settings } from "../src/platform/settings.ts";

/** Keys of nothing: they only ever protect made-up data. Processes that a test starts take them as environment. */
export const TEST_VALUES = {
  NODE_ENV: "test",
  QUORVEX_TODAY: "2026-10-26",
  PORT: "0",
  JWT_SECRET: "test-jwt-secret",
  JWT_EXPIRES_IN: "12h",
  BCRYPT_COST: "4",
  SECRETS_ENCRYPTION_KEY: "0123".repeat(16),
  MOBILE_HMAC_KEY: "test-hmac-key",
  PUBLIC_VIEWER_SECRET: "test-viewer-secret",
  ADMIN_INTERNAL_SECRET: "test-admin-secret",
  MOBILE_INTERNAL_SECRET: "test-mobile-secret",
  SHUTDOWN_TIMEOUT_MS: "1000",
  HTML_SANITIZE_TIMEOUT_MS: "60000",
  REALTIME_DEV_ORIGINS: "1",
};

/** A test without a Redis of its own must not publish live events to one that happens to run here. */
export function testEnvironment(changes: Readonly<Record<string, string>>): Record<string, string> {
  return { ...TEST_VALUES, ...(!changes["REDIS_URL"] && { REALTIME_REDIS: "off" }), ...changes };
}

export function loadTestSettings(changes: Readonly<Record<string, string>> = {}): Settings {
  return loadSettings(testEnvironment(changes));
}
