/** Chromium for tests, and pages that record what goes wrong in them. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import {
  type Browser,
  type BrowserContextOptions,
  chromium,
  type Page,
  type Request,
} from "playwright-core";
import { findBrowser, findWholeBrowser } from "./findBrowser.ts";

/** Generous, because test machines are busy. A passing test never waits this long. */
const ACTION_TIMEOUT_MS = 45_000;
export const WINDOW_SIZE = { width: 1360, height: 860 };
const DISABLED_FEATURES = [
  // Chromium otherwise starts a renderer for each window's address bar, which costs more than most tests.
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
  "WebUIOmniboxFullPopup",
  // Our flag replaces Playwright's own, so these repeat what Playwright switches off.
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "DestroyProfileOnBrowserClose",
  "HttpsUpgrades",
  "HttpsFirstBalancedModeAutoEnable",
  "LensOverlay",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PaintHolding",
  "PreconnectToSearch",
  "ThirdPartyStoragePartitioning",
];

const launchOptions = (executablePath: string) => ({
  executablePath,
  args: [
    "--disable-gpu",
    "--disable-quic",
    // The headless shell otherwise narrows the spaces between words, and lines break in other places than for users.
    "--font-render-hinting=none",
    `--disable-features=${DISABLED_FEATURES.join(",")}`,
  ],
});

export function launchBrowser(): Promise<Browser> {
  return chromium.launch(launchOptions(findBrowser()));
}

/** A browser whose user has blocked all cookies in its settings. That also closes local storage to pages. */
export async function launchBrowserWithoutCookies(): Promise<Browser> {
  const profile = mkdtempSync(join(tmpdir(), "quorvex-browser-"));
  const BLOCK = 2;
  const preferences = { profile: { default_content_setting_values: { cookies: BLOCK } } };
  mkdirSync(join(profile, "Default"));
  writeFileSync(join(profile, "Default/Preferences"), JSON.stringify(preferences));
  const options = launchOptions(findWholeBrowser());
  const browser = (await chromium.launchPersistentContext(profile, options)).browser();
  if (!browser) throw new Error("Chromium started without a browser to open pages in");
  // Chromium may still be writing its last files.
  const removal = { recursive: true, force: true, maxRetries: 10 };
  browser.on("disconnected", () => rmSync(profile, removal));
  return browser;
}

export interface PageOptions extends BrowserContextOptions {
  /** Moves the page's clock to 12:00 UTC on this day (YYYY-MM-DD), so that no test runs past midnight. It keeps running. */
  today?: string;
  /** Local storage on the first load. A reload keeps whatever the page has stored since. */
  storage?: { origin: string; values: Record<string, string> };
}

export interface WatchedPage {
  page: Page;
  /** Console errors, missing translations, uncaught exceptions and failed requests since the last call. */
  takeProblems(): string[];
  /** Declares that problems which match are part of the test, e.g. `/409 POST .*multi/`. */
  allowProblem(pattern: RegExp): void;
  /** True while a request of the page has no response yet. */
  isLoading(): boolean;
  close(): Promise<void>;
}

/** Runs in the page. Timers are left alone, so the page behaves as it does in production. */
function shiftClock(offsetMs: number): void {
  const realNow = Date.now;
  Date.now = () => realNow() + offsetMs;
  globalThis.Date = new Proxy(Date, {
    construct: (target, args, newTarget) =>
      Reflect.construct(target, args.length > 0 ? args : [target.now()], newTarget) as Date,
  });
}

/**
 * Runs in the page. A toast stays open while the pointer is over it, and a test's pointer rests where it
 * last clicked. A toast that appeared there would cover the controls behind it until the test timed out.
 */
function ignorePointerOverToasts(): void {
  for (const type of ["mouseover", "mouseout"] as const) {
    window.addEventListener(
      type,
      (event) => {
        const touchesToast = [event.target, event.relatedTarget].some(
          (target) => target instanceof Element && target.closest(".Toastify__toast"),
        );
        if (touchesToast) event.stopPropagation();
      },
      { capture: true },
    );
  }
}

/**
 * Runs in the page. Without a graphics card, a processor draws each step of a fade. A toast keeps its time: it closes
 * when the animation of its bar ends.
 */
function leaveOutFades(): void {
  const withoutFades = new CSSStyleSheet();
  withoutFades.replaceSync(`:not(.Toastify__progress-bar), ::before, ::after {
    animation-duration: 1ms !important;
    animation-iteration-count: 1 !important;
  }`);
  document.adoptedStyleSheets.push(withoutFades);
}

interface BlurSwitch {
  withoutBlur?: CSSStyleSheet;
}

/**
 * Runs in the page. Without a graphics card, the blur behind an open dialog takes some 100 ms of a processor
 * each time that anything on the page changes.
 */
function leaveOutBlur(): void {
  const withoutBlur = new CSSStyleSheet();
  withoutBlur.replaceSync("* { backdrop-filter: none !important }");
  document.adoptedStyleSheets.push(withoutBlur);
  Object.assign(window, { withoutBlur });
}

/** For pictures: runs `work` while the page is drawn with the blur that `openPage` leaves out. */
export async function withBlur<Result>(page: Page, work: () => Promise<Result>): Promise<Result> {
  const switchBlur = (isOn: boolean): Promise<void> =>
    page.evaluate((on) => {
      const { withoutBlur } = window as BlurSwitch;
      if (withoutBlur) withoutBlur.disabled = on;
    }, isOn);
  await switchBlur(true);
  try {
    return await work();
  } finally {
    await switchBlur(false);
  }
}

/** What a page reports while it can't reach its server. The code depends on the moment at which a connection broke. */
export const UNREACHABLE = /net::ERR_|WebSocket/u;

function watch(page: Page): Omit<WatchedPage, "close"> {
  const problems: string[] = [];
  const allowed: RegExp[] = [];
  const pending = new Set<Request>();

  page.on("pageerror", (error) => problems.push(`exception: ${error.stack ?? error.message}`));
  page.on("console", (message) => {
    const text = message.text();
    // Chromium logs failed requests too; the listeners below report them with their address.
    const isError = message.type() === "error" && !text.startsWith("Failed to load resource");
    if (isError || text.startsWith("Translation key not found")) problems.push(`console: ${text}`);
  });
  page.on("request", (request) => pending.add(request));
  page.on("response", (response) => {
    const request = response.request();
    // A body that the page never reads doesn't fire "requestfinished".
    pending.delete(request);
    if (response.status() < 400) return;
    problems.push(`${response.status()} ${request.method()} ${request.url()}`);
  });
  page.on("requestfailed", (request) => {
    pending.delete(request);
    const reason = request.failure()?.errorText;
    // The page itself cancels the requests that it no longer needs.
    if (reason === "net::ERR_ABORTED") return;
    problems.push(`${reason} ${request.method()} ${request.url()}`);
  });
  page.on("domcontentloaded", () => pending.clear());

  return {
    page,
    takeProblems: () =>
      problems.splice(0).filter((problem) => !allowed.some((pattern) => pattern.test(problem))),
    allowProblem: (pattern) => void allowed.push(pattern),
    isLoading: () => pending.size > 0,
  };
}

/** A blank page in a new browser context, which shares no storage or cookies with other pages. */
export async function openPage(browser: Browser, options: PageOptions = {}): Promise<WatchedPage> {
  const { today, storage, ...contextOptions } = options;
  const origins = storage && [
    {
      origin: storage.origin,
      localStorage: Object.entries(storage.values).map(([name, value]) => ({ name, value })),
    },
  ];
  const context = await browser.newContext({
    viewport: WINDOW_SIZE,
    locale: "en-GB",
    timezoneId: "Europe/London",
    reducedMotion: "reduce",
    // The API refuses user agents that look automated, and the default one says "HeadlessChrome".
    userAgent: `Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/${browser.version()} Safari/537.36`,
    ...(origins && { storageState: { cookies: [], origins } }),
    ...contextOptions,
  });
  context.setDefaultTimeout(ACTION_TIMEOUT_MS);
  await context.addInitScript(ignorePointerOverToasts);
  await context.addInitScript(leaveOutFades);
  await context.addInitScript(leaveOutBlur);
  if (today) await context.addInitScript(shiftClock, Date.parse(`${today}T12:00Z`) - Date.now());
  return { ...watch(await context.newPage()), close: () => context.close() };
}
