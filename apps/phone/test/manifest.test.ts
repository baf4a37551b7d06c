import { expect, test, vi } from "vitest";
import { manifestFor } from "../app.config.ts";

const LAN = "http://192.168.1.20:5005/v1";

test.each([
  [{ APP_ENV: "design", EAS_BUILD_PROFILE: "production" }, "design", "http://127.0.0.1:5005/v1"],
  [
    { EAS_BUILD_PROFILE: "production", MOBILE_API_BASE: LAN },
    "production",
    "https://mobile.quorvex.example/v1",
  ],
  [{ EAS_BUILD_PROFILE: "preview", MOBILE_API_BASE: LAN }, "preview", LAN],
])("%j", (variables, env, apiBase) => {
  expect(manifestFor(variables).extra).toMatchObject({ env, apiBase });
});

test("a build of the same version gets a higher number a minute later", () => {
  const numbersAt = (now: string) => {
    vi.setSystemTime(now);
    const { android, ios, version } = manifestFor({});
    return { version, android: android?.versionCode ?? 0, ios: Number(ios?.buildNumber) };
  };
  const first = numbersAt("2026-10-06T12:00:59Z");
  const second = numbersAt("2026-10-06T12:01:00Z");
  vi.useRealTimers();
  expect(second).toEqual({
    version: first.version,
    android: first.android + 1,
    ios: first.ios + 1,
  });
  // The highest number that Google Play accepts.
  expect(numbersAt("2099-12-31").android).toBeLessThan(2_100_000_000);
  vi.useRealTimers();
});

test("production has no web build and no plain HTTP", () => {
  const manifest = manifestFor({ EAS_BUILD_PROFILE: "production" });
  expect(manifest.platforms).not.toContain("web");
  expect(JSON.stringify(manifest)).not.toMatch(/(?:Cleartext\w+|ArbitraryLoads)":true/u);
  expect(() => manifestFor({ MOBILE_PRODUCTION_API_BASE: LAN })).toThrow("HTTPS");
});
