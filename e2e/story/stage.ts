/** All four apps in front of one system, with a browser for each person. */
import { Secrets } from "@quorvex/server/test/secrets";
import { tabOf } from "../../apps/admin-panel/test/tab.ts";
import { serveClient } from "../../apps/desktop/test/client.ts";
import { openWindow } from "../../apps/desktop/test/window.ts";
import { buildPhone } from "../../apps/phone/test/build.ts";
import { PHONE_SIZE } from "../../apps/phone/test/look.ts";
import { nextAddress, openVisitor } from "../../apps/site/test/visitor.ts";
import { launchBrowser, openPage, type WatchedPage } from "@quorvex/test-kit/browser";
import { watchSecrets } from "./secrets.ts";
import { type Cleanups, startServers } from "./servers.ts";

export type Stage = Awaited<ReturnType<typeof startStage>>;

/** Adds to `cleanups` what must be stopped afterwards, also when the start fails halfway. */
export async function startStage(cleanups: Cleanups) {
  const [phoneBuild, client] = await Promise.all([buildPhone("web", "development"), serveClient()]);
  cleanups.push(() => client.close());
  const servers = await startServers(phoneBuild, cleanups);
  const { system, phoneOrigin, panelOrigin } = servers;
  const browser = await launchBrowser();
  cleanups.push(() => browser.close());

  const secrets = new Secrets();
  const pages = new Map<string, WatchedPage>();
  let consoles = "";

  function track<Opened extends WatchedPage>(name: string, opened: Opened): Opened {
    pages.set(name, opened);
    watchSecrets(opened.page, secrets);
    opened.page.on("console", (message) => (consoles += `${message.text()}\n`));
    return opened;
  }

  return {
    ...servers,
    secrets,
    /** Every page that was opened, by its name. */
    pages,

    async openDesktop(name: string) {
      const window = await openWindow(browser, {
        origin: client.origin,
        session: null,
        today: system.today(),
        storage: { language: "en", theme: "light", "dev.apiUrl": system.apiUrl },
      });
      await track(name, window).goto("/");
      return window;
    },

    /** A new phone, which opens a link. */
    async openPhone(name: string, link: string) {
      const appearance = JSON.stringify({ mode: "light", accent: "indigo" });
      const phone = await openPage(browser, {
        viewport: PHONE_SIZE,
        hasTouch: true,
        today: system.today(),
        extraHTTPHeaders: nextAddress(),
        storage: { origin: phoneOrigin, values: { appearance, "qv.locale": "en" } },
      });
      // The app renews a missing or expired access token when a call is refused.
      phone.allowProblem(/^401 \w+ \S+\/v1\//u);
      await track(name, phone).page.goto(link);
      return phone;
    },

    async openSite(name: string, link: string) {
      const visitor = track(name, await openVisitor(browser));
      await visitor.page.goto(link);
      return visitor;
    },

    async openPanel(name: string) {
      const tab = track(name, tabOf(await openPage(browser), panelOrigin));
      // The panel first tries to restore a session.
      tab.allowProblem(/401 POST .*\/auth\/refresh/u);
      await tab.goto("/");
      return tab;
    },

    /** The first group of `pattern` in the next mail to this address that matches. */
    async mailed(address: string, pattern: RegExp): Promise<string> {
      for (;;) {
        const match = pattern.exec((await system.mail.next(address)).text)?.[1];
        if (match) return match;
      }
    },

    browserConsoles: () => consoles,
  };
}
