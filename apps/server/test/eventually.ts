import { vi } from "vitest";

/** Retries `check` until it stops throwing. The timeout only ends a test that hangs, so it is long. */
export function eventually<T>(check: () => T | Promise<T>, intervalMs = 20): Promise<T> {
  return vi.waitFor(check, { timeout: 90_000, interval: intervalMs });
}
