/** The web build in Chromium, in front of the real mobile API with the demonstration data. */
import { createHash } from "node:crypto";
import { DEMO_INSTALL_ID, PHONE_LOGINS } from "@quorvex/demo";
import {
  launchBrowser,
  openPage,
  type PageOptions,
  type WatchedPage,
} from "@quorvex/test-kit/browser";
import {
  type PhoneServerOptions,
  type PhoneServers,
  startPhoneServers,
} from "@quorvex/server/test/wholeSystem/phoneServers";
import { startSystem, type System } from "@quorvex/server/test/wholeSystem/system";
import { type Look, LOOKS, settle } from "@quorvex/test-kit/tour";
import type { TestPhone } from "@quorvex/server/test/testPhone";
import type { Page } from "playwright-core";
import { buildPhone } from "./build.ts";
import { PHONE_SIZE } from "./look.ts";
import { type PhoneLine, servePhone } from "./webServer.ts";

export const PIN = "246810";

export type DemoRole = keyof typeof PHONE_LOGINS;

export interface OpenOptions extends PageOptions {
  look?: Look;
  /** What the device's stores hold at the start. */
  stored?: Record<string, string>;
}

export interface PhoneApp {
  url: string;
  /** Between the open pages and the mobile API. */
  line: PhoneLine;
  system: System;
  servers: PhoneServers;
  /** A new device on which nobody is signed in. */
  open(path: string, options?: OpenOptions): Promise<WatchedPage>;
  /** A demonstration role's client for the API. It is the role's one device, so it takes over from an open page. */
  signIn(role: DemoRole): Promise<TestPhone>;
  /** Signed in and at the lock. The page takes over the phone's session: don't refresh that phone's tokens afterwards. */
  openLocked(
    who: DemoRole | TestPhone,
    options?: OpenOptions & { path?: string },
  ): Promise<WatchedPage>;
  /** Signed in and unlocked, on `path` or the home. */
  openAs(
    who: DemoRole | TestPhone,
    options?: OpenOptions & { path?: string },
  ): Promise<WatchedPage>;
  /** Closes every open page, and mends the line; for `afterEach`. */
  closePages(): Promise<void>;
  stop(): Promise<void>;
}

export const button = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true });
/** Screens behind the shown one stay in the page, hidden. */
export const field = (page: Page, label: string) =>
  page.getByLabel(label, { exact: true }).and(page.locator("input:visible, textarea:visible"));
export const shown = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true });

export async function pressKeys(page: Page, digits: string): Promise<void> {
  for (const digit of digits) await button(page, digit).click();
}

export async function unlock(watched: WatchedPage): Promise<void> {
  await pressKeys(watched.page, PIN);
  await watched.page.waitForURL((url) => url.pathname !== "/lock");
  await settle(watched);
}

/** Sends the app to the background, or brings it back. */
export function setVisible(page: Page, isVisible: boolean): Promise<void> {
  return page.evaluate(
    (state) => {
      Object.defineProperty(document, "visibilityState", { value: state, configurable: true });
      document.dispatchEvent(new Event("visibilitychange"));
    },
    isVisible ? "visible" : "hidden",
  );
}

/** Leaves the app for some minutes, by the page's clock. */
export async function stayAway(page: Page, minutes: number): Promise<void> {
  await setVisible(page, false);
  await page.evaluate((ms) => {
    const now = Date.now;
    Date.now = () => now() + ms;
  }, minutes * 60_000);
  await setVisible(page, true);
}

let addresses = 0;

/** Each page and each sign-in claims its own address, so that they don't share a rate limit. */
function ownAddress(): Record<string, string> {
  addresses += 1;
  return { "x-forwarded-for": `198.19.${addresses >> 8}.${addresses & 0xff}` };
}

/** Pass `start: startSystemWithSite` for P45 and P60 PDFs. */
export async function startPhoneApp({
  start = startSystem,
  ...options
}: PhoneServerOptions & { start?: () => Promise<System> } = {}): Promise<PhoneApp> {
  const [folder, browser, system] = await Promise.all([
    buildPhone("web", "development"),
    launchBrowser(),
    start(),
  ]);
  const servers = await startPhoneServers(system, options);
  const web = await servePhone(folder, { mobileApiUrl: servers.url });

  const open: PhoneApp["open"] = async (path, { look = LOOKS[0], stored, ...pageOptions } = {}) => {
    const appearance = JSON.stringify({
      mode: look.theme,
      accent: look.theme === "dark" ? "teal" : "indigo",
    });
    const watched = await openPage(browser, {
      viewport: PHONE_SIZE,
      hasTouch: true,
      extraHTTPHeaders: ownAddress(),
      storage: { origin: web.url, values: { appearance, "qv.locale": look.language, ...stored } },
      ...pageOptions,
    });
    await watched.page.goto(web.url + path);
    return watched;
  };

  const signIn: PhoneApp["signIn"] = (role) => {
    const phone = servers.phone(PHONE_LOGINS[role]);
    phone.installId = DEMO_INSTALL_ID;
    phone.headers = ownAddress();
    return phone.signIn();
  };

  const openLocked: PhoneApp["openLocked"] = async (who, { path = "/", stored, ...rest } = {}) => {
    const { tokens, installId } = typeof who === "string" ? await signIn(who) : who;
    const session = {
      "qv.signedIn": "1",
      "qv.installId": installId,
      "qv.refreshToken": tokens?.refreshToken ?? "",
      "qv.pinHash": createHash("sha256").update(PIN).digest("hex"),
    };
    // What a leaver may still do depends on the day, so the page has the day of the demonstration data.
    const today = who === "leaver" ? system.today() : undefined;
    return open(path, { today, ...rest, stored: { ...session, ...stored } });
  };

  return {
    url: web.url,
    line: web.line,
    system,
    servers,
    open,
    signIn,
    openLocked,
    async openAs(who, pageOptions) {
      const watched = await openLocked(who, pageOptions);
      // The first calls after a start have no access token yet. Their 401 makes the app renew it.
      watched.allowProblem(/^401 GET /u);
      await unlock(watched);
      return watched;
    },
    async closePages() {
      web.line.mend();
      await Promise.all(browser.contexts().map((context) => context.close()));
    },
    async stop() {
      await browser.close();
      web.close();
      await servers.stop();
      await system.stop();
    },
  };
}
