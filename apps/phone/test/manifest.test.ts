import { expect, test } from "vitest";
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

test("production has no web build and no plain HTTP", () => {
  const manifest = manifestFor({ EAS_BUILD_PROFILE: "production" });
  expect(manifest.platforms).not.toContain("web");
  expect(JSON.stringify(manifest)).not.toMatch(/(?:Cleartext\w+|ArbitraryLoads)":true/u);
  expect(() => manifestFor({ MOBILE_PRODUCTION_API_BASE: LAN })).toThrow("HTTPS");
});
