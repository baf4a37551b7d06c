/** Bundle sizes, the requests from the unlock to the home, and whether locking leaks memory. */
import { readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import type { WatchedPage } from "@quorvex/test-kit/browser";
import { atMost, type Report } from "@quorvex/server/bench/report";
import { type PhoneApp, startPhoneApp, stayAway, unlock } from "../test/app.ts";
import { buildPhone } from "../test/build.ts";

const megabytes = (bytes: number): string => `${(bytes / 1e6).toFixed(1)} MB`;

async function bundleSize(platform: "ios" | "android"): Promise<string> {
  const scripts = join(await buildPhone(platform, "production"), "_expo/static/js", platform);
  return megabytes(
    readdirSync(scripts).reduce((sum, file) => sum + statSync(join(scripts, file)).size, 0),
  );
}

async function heapAfterLocks(watched: WatchedPage, locks: number): Promise<number> {
  for (let lock = 0; lock < locks; lock += 1) {
    await stayAway(watched.page, 5);
    await unlock(watched);
  }
  const devTools = await watched.page.context().newCDPSession(watched.page);
  await devTools.send("HeapProfiler.collectGarbage");
  return (await devTools.send("Runtime.getHeapUsage")).usedSize;
}

async function measureLock(app: PhoneApp, report: Report): Promise<void> {
  const watched = await app.openLocked("employee");
  await watched.page.waitForURL("**/lock");
  const paths: string[] = [];
  watched.page.on(
    "request",
    (request) => request.url().includes("/v1/") && paths.push(request.url()),
  );
  await unlock(watched);
  const refreshes = paths.filter((path) => path.endsWith("/refresh")).length;
  report("requests from the unlock to the home, and refreshes", `${paths.length}, ${refreshes}`, {
    text: "one refresh",
    isMet: refreshes === 1,
  });
  const [early, late] = [await heapAfterLocks(watched, 5), await heapAfterLocks(watched, 45)];
  report(
    "memory after 5 locks, and after 50",
    `${megabytes(early)}, ${megabytes(late)}: ${(late / early).toFixed(2)} times`,
    atMost(late / early, 1.2),
  );
}

export default async function phoneCore(report: Report) {
  report(
    "minified JavaScript for iOS, and for Android",
    `${await bundleSize("ios")}, ${await bundleSize("android")}`,
  );
  const app = await startPhoneApp();
  await measureLock(app, report).finally(() => app.stop());
}
