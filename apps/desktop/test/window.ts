/** One open window of the client, with the few actions that take more than one Playwright call. */
import { openPage, type PageOptions, type WatchedPage } from "@quorvex/e2e/browser";
import type { Session } from "@quorvex/e2e/system";
import { settle } from "@quorvex/e2e/tour";
import type { Browser, Locator, Page } from "playwright-core";
import type { ShellRecord } from "../src/dev/bridgeStandIn.ts";

export interface ClientWindow extends WatchedPage {
  /** Goes to a page of the client without reloading. */
  goto: (path: string) => Promise<void>;
  /** The current path and query, such as "/modules". */
  path: () => string;
  /** Waits until nothing is loading. */
  settle: () => Promise<void>;
  /** These find by the exact accessible name, inside the topmost dialog if one is open. */
  button: (name: string | RegExp) => Locator;
  field: (label: string | RegExp) => Locator;
  /** Fills text, number and date inputs by label. */
  fill: (values: Record<string, string>) => Promise<void>;
  /** Picks an option of a `CustomSelect` or a `Combobox`. */
  choose: (label: string, option: string | RegExp) => Promise<void>;
  /** Waits for a toast with this text. */
  toast: (text: string | RegExp) => Promise<void>;
  /** What the page has asked of the shell. */
  shell: () => Promise<ShellRecord>;
}

export interface WindowSetup extends Omit<PageOptions, "storage"> {
  origin: string;
  session: Session | null;
  storage: Record<string, string>;
}

let windows = 0;

/** `/auth` allows 20 requests in 15 minutes from one address, so each window claims its own. */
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

export async function openWindow(browser: Browser, setup: WindowSetup): Promise<ClientWindow> {
  const { origin, session, storage, ...options } = setup;
  const signedIn = session && { token: session.token, user: JSON.stringify(session.user) };
  const watched = await openPage(browser, {
    ...options,
    storage: { origin, values: { ...signedIn, ...storage } },
  });
  const { page } = watched;
  await claimOwnAddress(page);

  const top = page.locator("body").or(page.locator("[role=dialog]:visible")).last();
  const field = (label: string | RegExp) => top.getByLabel(label, { exact: true });
  return {
    ...watched,
    field,
    button: (name) => top.getByRole("button", { name, exact: true }),
    path: () => new URL(page.url()).hash.slice(1),
    settle: () => settle(watched),
    async goto(path) {
      await page.goto(`${origin}/#${path}`);
      await settle(watched);
    },
    async fill(values) {
      // eslint-disable-next-line no-await-in-loop -- one field at a time, as a person types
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
    toast: (text) => page.locator(".toast-column").getByText(text).first().waitFor(),
    shell: () =>
      page.evaluate(() => (window as unknown as { shellRecord: ShellRecord }).shellRecord),
  };
}
