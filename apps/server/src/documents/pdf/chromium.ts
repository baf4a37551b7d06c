/** A headless Chromium that prints share. It starts on demand, also after a crash, and closes when idle. */
import { existsSync } from "node:fs";
import type { Browser, BrowserContext, Page } from "playwright-core";
import { CodedError } from "../../platform/codedError.ts";
import { logFor } from "../../platform/log.ts";
import { type Settings, settings } from "../../platform/settings.ts";
import { within } from "../../platform/timeLimit.ts";

const log = logFor("pdf");
const START_MS = 60_000;
const IDLE_MS = 60_000;
const CLOSE_PAGE_MS = 10_000;
const USUAL_PATHS = [
  "/usr/bin/chromium",
  "/usr/bin/chromium-browser",
  "/usr/bin/google-chrome",
  "/snap/bin/chromium",
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
];

export type PrinterSettings = Pick<Settings, "CHROMIUM_PATH" | "PDF_PRINT_TIMEOUT_MS">;

/** Without the driver or the browser, only printing fails. */
async function loadDeps({ CHROMIUM_PATH }: PrinterSettings) {
  try {
    const executablePath = (CHROMIUM_PATH ? [CHROMIUM_PATH] : USUAL_PATHS).find(existsSync);
    if (!executablePath) throw new Error("Chromium was not found");
    return { executablePath, driver: (await import("playwright-core")).chromium };
  } catch (cause) {
    const message =
      "PDF generation needs playwright-core and Chromium: run npm ci, and install Chromium or set CHROMIUM_PATH";
    throw Object.assign(new CodedError("PDF_DEPS_MISSING", message), { cause });
  }
}

export class SharedBrowser {
  readonly #args: string[];
  #launched: Promise<Browser> | undefined;
  #openPages = 0;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(args: readonly string[]) {
    this.#args = [...args];
  }

  /** Runs `work` on a page that shares no cookies or storage with any other, within the print time limit. */
  async withPage<T>(
    work: (page: Page) => Promise<T>,
    current: PrinterSettings = settings(),
  ): Promise<T> {
    await loadDeps(current);
    this.#openPages += 1;
    clearTimeout(this.#idleTimer);
    try {
      const browser = await this.#browser(current);
      return await this.#inNewContext(browser, work, current.PDF_PRINT_TIMEOUT_MS);
    } finally {
      this.#openPages -= 1;
      if (this.#openPages === 0) {
        this.#idleTimer = setTimeout(() => void this.close(), IDLE_MS).unref();
      }
    }
  }

  async close(): Promise<void> {
    const launched = this.#launched;
    this.#launched = undefined;
    await launched
      ?.then((browser) => browser.close())
      .catch((error: unknown) => log.error("the browser did not close:", error));
  }

  async #inNewContext<T>(
    browser: Browser,
    work: (page: Page) => Promise<T>,
    timeoutMs: number,
  ): Promise<T> {
    const context = browser.newContext({ serviceWorkers: "block", acceptDownloads: false });
    try {
      const result = context.then((opened) => opened.newPage()).then(work);
      return await within(timeoutMs, "printing", result);
    } finally {
      await this.#dispose(browser, context);
    }
  }

  /** A browser that can't close a page is stuck: the next print gets a new one. */
  async #dispose(browser: Browser, context: Promise<BrowserContext>): Promise<void> {
    const closed = context.then((opened) => opened.close());
    await within(CLOSE_PAGE_MS, "closing the page", closed).catch(() => {
      if (browser.isConnected()) void this.close();
    });
  }

  #browser(current: PrinterSettings): Promise<Browser> {
    if (this.#launched) return this.#launched;
    const launched = this.#launch(current);
    const forget = (): void => {
      if (this.#launched === launched) this.#launched = undefined;
    };
    launched.then((browser) => browser.once("disconnected", forget)).catch(forget);
    this.#launched = launched;
    return launched;
  }

  async #launch(current: PrinterSettings): Promise<Browser> {
    const { driver, executablePath } = await loadDeps(current);
    // The process handles signals itself, and lets running prints finish first.
    const signals = { handleSIGINT: false, handleSIGTERM: false, handleSIGHUP: false };
    return driver.launch({ executablePath, args: this.#args, timeout: START_MS, ...signals });
  }
}
