/** The one place where HTML becomes a PDF. A few prints run at once; the others wait, and accounts take turns. */
import type { BrowserContext, Page } from "playwright-core";
import { AccountTaskLimit } from "../../platform/accountTaskLimit.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { codeOf, logFor, messageOf } from "../../platform/log.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { type Settings, settings } from "../../platform/settings.ts";
import { loadDeps, SharedBrowser } from "./chromium.ts";
import {
  buildPage,
  lockDownPage,
  LOCKED_ARGS,
  UNSANDBOXED_ARGS,
  withoutWebPictures,
} from "./lockedPage.ts";
import { watchNetwork } from "./networkIdle.ts";
import { isTooLong } from "./pageLength.ts";

const RENDER_TIMEOUT_MS = 30_000;
/** Runs in the page. The empty page that a print starts with has no script. */
const IS_PARSED = 'document.scripts.length > 0 && document.readyState !== "loading"';
const DEFAULT_MARGIN = { top: "96px", right: "84px", bottom: "96px", left: "84px" };
const NO_MARGIN = { top: "0", right: "0", bottom: "0", left: "0" };

export interface PrintOptions {
  /** The account owner whose turn the print takes: for a phone or a visitor, that of the company. */
  account: AnyId;
  /** "A4" by default. */
  format?: string;
  landscape?: boolean;
  /** CSS lengths. */
  margin?: typeof DEFAULT_MARGIN;
}

export interface UrlPrintOptions extends PrintOptions {
  /** On by default: the page's own `@page` size wins over `format`. */
  preferCSSPageSize?: boolean;
  /** For loading the page. */
  timeoutMs?: number;
  /** Called when the print's turn has come, so that a short-lived cookie doesn't expire in the queue. */
  cookies?: () => Promise<Parameters<BrowserContext["addCookies"]>[0]>;
  /** A CSS selector that must match, or nothing is printed. */
  requireSelector?: string;
}

const lockedBrowser = new SharedBrowser(LOCKED_ARGS);
/** Only for the document site's own print page. */
const openBrowser = new SharedBrowser(UNSANDBOXED_ARGS);
const queues = new WeakMap<Settings, AccountTaskLimit>();

export async function closePrinter(): Promise<void> {
  await Promise.all([lockedBrowser.close(), openBrowser.close()]);
}

async function inTurn(
  account: AnyId,
  browser: SharedBrowser,
  work: (page: Page) => Promise<Buffer>,
) {
  const current = settings();
  const limits = { atOnce: current.PDF_MAX_CONCURRENT, maxWaiting: current.PDF_MAX_QUEUE };
  const queue = queues.get(current) ?? new AccountTaskLimit(limits);
  queues.set(current, queue);
  try {
    return await queue.run(String(account), () => browser.withPage(work));
  } catch (error) {
    if (codeOf(error) !== "TOO_MANY_TASKS") throw error;
    // Every caller already answers this code as "busy, try again".
    throw new CodedError("HTML_SANITIZE_BUSY", "too many prints are waiting", 503);
  }
}

async function print(
  page: Page,
  tag: string,
  options: Omit<UrlPrintOptions, "account">,
): Promise<Buffer> {
  const { format = "A4", landscape, margin, preferCSSPageSize } = options;
  const layout = { format, landscape: landscape === true, margin, preferCSSPageSize };
  const pdf = await page.pdf({ ...layout, printBackground: true });
  const signature = pdf.toString("latin1", 0, 5);
  if (signature !== "%PDF-")
    logFor(tag).warn(`the result starts with ${JSON.stringify(signature)}`);
  return pdf;
}

const tooComplex = () => new CodedError(HTML_TOO_COMPLEX.code, HTML_TOO_COMPLEX.en);

/** Prints untrusted body HTML. It is sanitised, and its page can't reach the network or the disk. */
export async function generatePdfFromHtml(html: string, options: PrintOptions): Promise<Buffer> {
  const tag = "generatePdfFromHtml";
  if (!html) throw new Error(`${tag}: html string required`);
  await loadDeps();
  const clean = await sanitizeHtml("rich", html);
  if (clean === null) throw tooComplex();
  const content = buildPage(withoutWebPictures(clean));
  const { margin = DEFAULT_MARGIN, landscape } = options;
  return inTurn(options.account, lockedBrowser, async (page) => {
    await lockDownPage(page);
    const networkIdle = watchNetwork(page);
    try {
      const limit = { timeout: RENDER_TIMEOUT_MS };
      // On a busy machine the network counts as idle before the page has asked for its style script.
      await page.setContent(content, { waitUntil: "load", ...limit });
      await networkIdle(limit);
    } catch (error) {
      if (codeOf(error) !== "TimeoutError") throw error;
      // The style script blocks the parser, so a page that is still waiting for it would print blank.
      if (!(await page.evaluate(IS_PARSED))) throw error;
      logFor(tag).warn("the page did not settle in time; printing what has rendered");
    }
    if (await isTooLong(page, { margin, landscape })) throw tooComplex();
    return print(page, tag, { ...options, margin });
  });
}

/** Prints a trusted page. An error page is never printed: it fails with `PDF_PAGE_FAILED`. */
export async function generatePdfFromUrl(url: string, options: UrlPrintOptions): Promise<Buffer> {
  const tag = "generatePdfFromUrl";
  if (!url) throw new Error(`${tag}: url string required`);
  await loadDeps();
  const { cookies, requireSelector, timeoutMs = RENDER_TIMEOUT_MS } = options;
  const { margin = NO_MARGIN, preferCSSPageSize = true } = options;
  const pageFailed = (why: string) => new CodedError("PDF_PAGE_FAILED", `${tag}: ${why}`);
  return inTurn(options.account, openBrowser, async (page) => {
    if (cookies) await page.context().addCookies(await cookies());
    const networkIdle = watchNetwork(page);
    let status: number | undefined;
    page.on("response", (response) => {
      if (response.request().isNavigationRequest() && response.frame() === page.mainFrame()) {
        status = response.status();
      }
    });
    // Chromium fails the navigation itself when there is no response, or an error status without a body.
    await page.goto(url, { waitUntil: "load", timeout: timeoutMs }).catch((error: unknown) => {
      if (status === 200 || codeOf(error) === "TimeoutError") throw error;
      // The only trace of a wrong address or an untrusted certificate.
      logFor(tag).warn(messageOf(error).split("\n", 1).join());
    });
    if (status !== 200) throw pageFailed(`page status ${status ?? "none"}`);
    await networkIdle({ timeout: timeoutMs });
    if (requireSelector && (await page.locator(requireSelector).count()) === 0) {
      throw pageFailed(`${requireSelector} missing`);
    }
    return print(page, tag, { ...options, margin, preferCSSPageSize });
  });
}
