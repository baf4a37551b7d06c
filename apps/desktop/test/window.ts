/** One open window of the client, with the few actions that take more than one Playwright call. */
import { openPage, type PageOptions, type WatchedPage } from "@quorvex/test-kit/browser";
import type { Session } from "@quorvex/server/test/wholeSystem/system";
import { goOnTo } from "@quorvex/test-kit/testPages";
import { settle } from "@quorvex/test-kit/tour";
import type { Browser, Locator, Page } from "playwright-core";
import type { ShellRecord } from "../src/dev/bridgeStandIn.ts";

export interface ClientWindow extends WatchedPage {
  /** Goes to a page of the client without reloading. */
  goto: (path: string) => Promise<void>;
  /** Goes to another page as a user does, and leaves nothing of the last one: no dialog, toast or size. */
  goOn: (path: string) => Promise<void>;
  /** The current path and query, such as "/modules". */
  path: () => string;
  /** Waits until nothing is loading. */
  settle: () => Promise<void>;
  /** Waits until live events reach the window. For a person who sees the team, in English. */
  connected: () => Promise<void>;
  /** These find by the exact accessible name, inside the topmost dialog if one is open. */
  button: (name: string | RegExp) => Locator;
  field: (label: string | RegExp) => Locator;
  /** Fills text, number and date inputs by label. */
  enter: (values: Record<string, string>) => Promise<void>;
  /** Picks an option of a `CustomSelect` or a `Combobox`. */
  choose: (label: string, option: string | RegExp) => Promise<void>;
  /** Waits for a toast with this text. One that has closed counts too, but each toast only once. */
  toast: (text: string | RegExp) => Promise<void>;
  /**
   * The server refuses the sign-in when `act` asks for `url`. Only there: if any request could end the session, the
   * page might go before `act` is done.
   */
  endSession: (url: string, act: () => Promise<void>) => Promise<void>;
  /** What the page has asked of the shell. */
  shell: () => Promise<ShellRecord>;
}

export interface WindowSetup extends Omit<PageOptions, "storage"> {
  origin: string;
  session: Session | null;
  storage: Record<string, string>;
}

const CONTROLS = "input, textarea, [role=combobox], [role=switch], [role=textbox]";

let windows = 0;

/** `/auth` allows 400 requests in 15 minutes from one address, so each window claims its own. */
async function claimOwnAddress(page: Page): Promise<void> {
  windows += 1;
  const forwarded = { name: "x-forwarded-for", value: `198.19.${windows >> 8}.${windows & 0xff}` };
  // Not `page.route`, which would answer every CORS preflight in the server's place.
  const devTools = await page.context().newCDPSession(page);
  devTools.on("Fetch.requestPaused", ({ requestId, request }) => {
    const headers = Object.entries(request.headers).map(([name, value]) => ({ name, value }));
    devTools
      .send("Fetch.continueRequest", { requestId, headers: [...headers, forwarded] })
      .catch(() => {}); // The window was closed meanwhile.
  });
  await devTools.send("Fetch.enable", { patterns: [{ urlPattern: "*/auth/*" }] });
}

interface ToastRecord {
  shownToasts: string[];
}

/** Runs in the page. A toast lasts three seconds, which a test on a busy machine could miss. */
function recordToasts(): void {
  const shownToasts: string[] = [];
  const seen = new WeakSet<Element>();
  Object.assign(window, { shownToasts });
  new MutationObserver(() => {
    for (const toast of document.querySelectorAll(".Toastify__toast")) {
      if (!seen.has(toast)) shownToasts.push(toast.textContent);
      seen.add(toast);
    }
  }).observe(document, { childList: true, subtree: true });
}

/** Runs in the page. */
function takeToast(wanted: string | RegExp): boolean {
  const { shownToasts } = window as unknown as ToastRecord;
  const index = shownToasts.findIndex((text) =>
    typeof wanted === "string" ? text.includes(wanted) : wanted.test(text),
  );
  return index >= 0 && shownToasts.splice(index, 1).length > 0;
}

export async function openWindow(browser: Browser, setup: WindowSetup): Promise<ClientWindow> {
  const { origin, session, storage, ...options } = setup;
  const signedIn = session && { token: session.token, user: JSON.stringify(session.user) };
  const watched = await openPage(browser, {
    ...options,
    storage: { origin, values: { ...signedIn, ...storage } },
  });
  const { page } = watched;
  await Promise.all([claimOwnAddress(page), page.addInitScript(recordToasts)]);

  const top = page.locator("body").or(page.locator("[role=dialog]:visible")).last();
  const field = (label: string | RegExp) =>
    top.getByLabel(label, { exact: true }).and(page.locator(CONTROLS));
  return {
    ...watched,
    field,
    button: (name) => top.getByRole("button", { name, exact: true }),
    path: () => new URL(page.url()).hash.slice(1),
    settle: () => settle(watched),
    connected: () =>
      page
        .getByRole("region", { name: "Who is online" })
        .getByRole("listitem")
        .filter({ hasText: /^You/u, hasNotText: "Not connected" })
        .waitFor(),
    async goto(path) {
      await page.goto(`${origin}/#${path}`);
      await settle(watched);
    },
    goOn: (path) =>
      goOnTo(watched, `${origin}/#${path}`, { viewport: setup.viewport ?? undefined }),
    async enter(values) {
      for (const [label, value] of Object.entries(values)) await field(label).fill(value);
    },
    async choose(label, option) {
      await top.getByRole("combobox", { name: label, exact: true }).click();
      const choice = page.getByRole("option", { name: option });
      const exact = page.getByRole("option", { name: option, exact: true });
      await choice.first().waitFor();
      await ((await exact.count()) > 0 ? exact : choice).first().click();
      await page.getByRole("listbox").waitFor({ state: "hidden" });
    },
    async toast(text) {
      await page.waitForFunction(takeToast, text, { polling: 50 });
    },
    async endSession(url, act) {
      await page.route(url, (route) => {
        const headers = { ...route.request().headers(), authorization: "Bearer ended" };
        return route.continue({ headers });
      });
      await act();
      await page.getByRole("heading", { name: "Sign in" }).waitFor();
      await page.unroute(url);
    },
    shell: () =>
      page.evaluate(() => (window as unknown as { shellRecord: ShellRecord }).shellRecord),
  };
}
