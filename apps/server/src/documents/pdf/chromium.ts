/** A headless Chromium that prints share. It starts on demand, also after a crash, and closes when idle. */
import { existsSync } from "node:fs";
import type { Browser, Page } from "playwright-core";
import { CodedError } from "../../platform/codedError.ts";
import { logFor, messageOf } from "../../platform/log.ts";
import { type Settings, settings } from "../../platform/settings.ts";
import { within } from "../../platform/limits/timeLimit.ts";
import { limitMemory } from "./browserMemory.ts";

const log = logFor("pdf");
const START_MS = 60_000;
const IDLE_MS = 60_000;
const LIMITS = {
  closePageMs: 10_000,
  /** For one of the browser's processes. The largest letters need half of it. */
  processMb: 1_024,
};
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

interface Running {
  browser: Promise<Browser>;
  /** How many prints use it. */
  pages: number;
  /** How many of its processes were ended because they took too much memory. */
  ended: number;
}

async function closeBrowser({ browser }: Running): Promise<void> {
  const opened = await browser.catch(() => null);
  await opened?.close().catch((error: unknown) => log.error("the browser did not close:", error));
}

export class SharedBrowser {
  readonly #args: string[];
  readonly #limits: typeof LIMITS;
  #running: Running | undefined;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(args: readonly string[], limits: Partial<typeof LIMITS> = {}) {
    this.#args = [...args];
    this.#limits = { ...LIMITS, ...limits };
  }

  /** Runs `work` on a page that shares no cookies or storage with any other, within the print time limit. */
  async withPage<T>(
    work: (page: Page) => Promise<T>,
    current: PrinterSettings = settings(),
  ): Promise<T> {
    await loadDeps(current);
    clearTimeout(this.#idleTimer);
    this.#running ??= this.#start(current);
    const running = this.#running;
    running.pages += 1;
    try {
      return await this.#inNewContext(running, work, current.PDF_PRINT_TIMEOUT_MS);
    } finally {
      running.pages -= 1;
      if (running.pages === 0) this.#leave(running);
    }
  }

  async close(): Promise<void> {
    const running = this.#running;
    this.#running = undefined;
    if (running) await closeBrowser(running);
  }

  async #inNewContext<T>(
    running: Running,
    work: (page: Page) => Promise<T>,
    timeoutMs: number,
  ): Promise<T> {
    const browser = await running.browser;
    const context = browser.newContext({ serviceWorkers: "block", acceptDownloads: false });
    const { ended } = running;
    try {
      const result = context.then((opened) => opened.newPage()).then(work);
      return await within(timeoutMs, "printing", result);
    } catch (error) {
      throw running.ended > ended ? new CodedError("PAGE_TOO_LARGE", messageOf(error)) : error;
    } finally {
      const closed = context.then((opened) => opened.close());
      // A browser that can't close a page is stuck: the next print gets a new one.
      const isSlow = () => this.#forget(running);
      await within(this.#limits.closePageMs, "closing the page", closed).catch(isSlow);
    }
  }

  #forget(running: Running): void {
    if (this.#running === running) this.#running = undefined;
  }

  /** A forgotten browser closes with its last print: the others in it may belong to other offices. */
  #leave(running: Running): void {
    if (this.#running !== running) void closeBrowser(running);
    else this.#idleTimer = setTimeout(() => void this.close(), IDLE_MS).unref();
  }

  #start(current: PrinterSettings): Running {
    const running = { browser: this.#launch(current), pages: 0, ended: 0 };
    this.#watch(running).catch(() => this.#forget(running));
    return running;
  }

  /** Fails when the browser doesn't start, and when it ends. */
  async #watch(running: Running): Promise<void> {
    const browser = await running.browser;
    browser.once("disconnected", () => this.#forget(running));
    await limitMemory(browser, this.#limits.processMb, () => (running.ended += 1));
  }

  async #launch(current: PrinterSettings): Promise<Browser> {
    const { driver, executablePath } = await loadDeps(current);
    // The process handles signals itself, and lets running prints finish first.
    const signals = { handleSIGINT: false, handleSIGTERM: false, handleSIGHUP: false };
    return driver.launch({ executablePath, args: this.#args, timeout: START_MS, ...signals });
  }
}
