import { execFile } from "node:child_process";
import { mkdirSync } from "node:fs";
import { rename } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { buildOnce, ROOT } from "@quorvex/test-kit/buildOnce";

const APP = join(ROOT, "apps/phone");
const RTI = ["dateInput", "fieldText", "nino", "paymentState", "postcode"].map(
  (name) => `rti/${name}.ts`,
);
/** Of the shared packages only what the app imports, so that work on other features doesn't build it again. */
const INPUTS = [
  ...["src", "assets", "app.config.ts", "metro.config.cjs"].map((path) => `apps/phone/${path}`),
  ...[
    "api/mobile",
    "api/mobileApi.ts",
    "api/route.ts",
    "phoneAccess.ts",
    "requestPayloads.ts",
    "serviceRequest.ts",
  ].map((path) => `packages/contracts/src/${path}`),
  ...["calendar", "money", "phone", "reminders/londonTime.ts", ...RTI].map(
    (path) => `packages/rules/src/${path}`,
  ),
];

export type BuildProfile = "development" | "design" | "production";

/** Bundles the app for one platform, and returns the folder. */
export function buildPhone(
  platform: "web" | "ios" | "android",
  profile: BuildProfile,
): Promise<string> {
  return buildOnce(`phone-${platform}-${profile}`, INPUTS, async (folder) => {
    // Metro keeps its cache in the temporary folder. This one outlives a restart of the machine.
    const cache = join(ROOT, "node_modules/.cache", "metro");
    mkdirSync(cache, { recursive: true });
    // Expo refuses an output folder outside the app, so the result is moved afterwards.
    const output = join(APP, "out", `${platform}-${process.pid}`);
    const env = {
      ...process.env,
      NODE_ENV: "production" as const,
      CI: "1",
      EXPO_NO_TELEMETRY: "1",
      EXPO_OFFLINE: "1",
      TMPDIR: cache,
      APP_ENV: profile,
      EAS_BUILD_PROFILE: profile,
      EXPO_PUBLIC_APP_ENV: profile,
    };
    const args = ["export", "--platform", platform, "--output-dir", output, "--max-workers", "4"];
    await promisify(execFile)(join(ROOT, "node_modules/.bin/expo"), args, { cwd: APP, env });
    await rename(output, folder);
  });
}
