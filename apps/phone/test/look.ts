/** The web build without a server behind it: enough for the theme, the components and the look pickers. */
import {
  launchBrowser,
  openPage,
  type PageOptions,
  type WatchedPage,
} from "@quorvex/test-kit/browser";
import { buildPhone, type BuildProfile } from "./build.ts";
import { servePhone } from "./webServer.ts";

export const PHONE_SIZE = { width: 390, height: 844 };

export interface OfflinePhone {
  /** `stored` is what the device's key-value store holds at the start. */
  open(
    path: string,
    options?: PageOptions & { stored?: Record<string, string> },
  ): Promise<WatchedPage>;
  stop(): Promise<void>;
}

export async function startOfflinePhone(
  profile: BuildProfile = "development",
): Promise<OfflinePhone> {
  const [server, browser] = await Promise.all([
    buildPhone("web", profile).then((folder) => servePhone(folder)),
    launchBrowser(),
  ]);
  return {
    async open(path, { stored = {}, ...options } = {}) {
      const storage = { origin: server.url, values: stored };
      const watched = await openPage(browser, {
        viewport: PHONE_SIZE,
        hasTouch: true,
        storage,
        ...options,
      });
      await watched.page.goto(server.url + path);
      return watched;
    },
    async stop() {
      await browser.close();
      server.close();
    },
  };
}
