/** One system with an empty database, all four apps in front of it, and a browser for each person. */
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { runAdminSeed, startAdminProcess } from "@quorvex/server/test/adminProcess";
import { freePort } from "@quorvex/server/test/redis";
import { TRANSFER_SETTINGS } from "@quorvex/server/test/transfers";
import { servePanel } from "../../apps/admin-panel/test/client.ts";
import { tabOf } from "../../apps/admin-panel/test/tab.ts";
import { serveClient } from "../../apps/desktop/test/client.ts";
import { openWindow } from "../../apps/desktop/test/window.ts";
import { buildPhone } from "../../apps/phone/test/build.ts";
import { PHONE_SIZE } from "../../apps/phone/test/look.ts";
import { servePhone } from "../../apps/phone/test/webServer.ts";
import { nextAddress, openVisitor } from "../../apps/site/test/visitor.ts";
import { launchBrowser, openPage, type WatchedPage } from "../kit/browser.ts";
import { startPhoneServers } from "../kit/phoneServers.ts";
import { startSystemWithSite } from "../kit/systemWithSite.ts";
import { OCTOBER } from "./cast.ts";
import { Secrets } from "./secrets.ts";

export type Cleanups = (() => unknown)[];

async function startServers(cleanups: Cleanups) {
  const [phonePort, adminPort] = await Promise.all([freePort(), freePort()]);
  const panel = await servePanel(`http://127.0.0.1:${adminPort}${ADMIN_API_PREFIX}`);
  cleanups.push(() => panel.close());
  const system = await startSystemWithSite({
    data: "empty",
    today: OCTOBER.today,
    settings: { ...TRANSFER_SETTINGS, MOBILE_LINK_BASE: `http://127.0.0.1:${phonePort}/app` },
  });
  cleanups.push(() => system.stop());

  const adminSettings = {
    ...system.settings(),
    PORT: String(adminPort),
    ADMIN_FRONTEND_ORIGIN: panel.origin,
    MAIN_API_INTERNAL_URL: system.apiUrl,
    RATE_LIMIT_MAX: "1000000",
  };
  const [adminSeed, adminApi, phoneServers] = await Promise.all([
    runAdminSeed(adminSettings),
    startAdminProcess(adminSettings),
    startPhoneServers(system, { people: "none" }),
  ]);
  cleanups.push(
    () => adminApi.stop(),
    () => phoneServers.stop(),
  );
  if (adminSeed.exitCode !== 0) throw new Error(`the admin seed failed: ${adminSeed.printed}`);
  return { system, panel, adminSeed, adminApi, phoneServers, phonePort };
}

export type Stage = Awaited<ReturnType<typeof startStage>>;

/** Adds to `cleanups` what must be stopped afterwards, also when the start fails halfway. */
export async function startStage(cleanups: Cleanups) {
  const [phoneBuild, client] = await Promise.all([buildPhone("web", "development"), serveClient()]);
  cleanups.push(() => client.close());
  const { system, panel, adminSeed, adminApi, phoneServers, phonePort } =
    await startServers(cleanups);
  const phoneWeb = await servePhone(phoneBuild, {
    port: phonePort,
    mobileApiUrl: phoneServers.url,
  });
  const browser = await launchBrowser();
  cleanups.push(phoneWeb.close, () => browser.close());

  const secrets = new Secrets();
  const pages = new Map<string, WatchedPage>();
  let consoles = "";
  let logsBeforeRestart = "";

  function track<Opened extends WatchedPage>(name: string, opened: Opened): Opened {
    pages.set(name, opened);
    secrets.watch(opened.page);
    opened.page.on("console", (message) => (consoles += `${message.text()}\n`));
    return opened;
  }

  return {
    system,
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
        storage: { origin: phoneWeb.url, values: { appearance, "qv.locale": "en" } },
      });
      await track(name, phone).page.goto(link);
      return phone;
    },

    async openSite(name: string, link: string) {
      const visitor = track(name, await openVisitor(browser));
      await visitor.page.goto(link);
      return visitor;
    },

    async openPanel(name: string) {
      const tab = track(name, tabOf(await openPage(browser), panel.origin));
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

    /** Restarts the main API and its worker on a later day. */
    async moveTo(day: string): Promise<void> {
      await system.stopProcesses();
      logsBeforeRestart += system.logs();
      await system.restart(day);
    },

    /** Everything that the servers have printed since the start. */
    serverLogs: () => ({
      "main API and worker": logsBeforeRestart + system.logs(),
      "mobile API and worker": phoneServers.logs(),
      "admin API and seed": adminSeed.printed + adminApi.printed(),
      "document site": system.site.logs(),
    }),
    browserConsoles: () => consoles,
  };
}
