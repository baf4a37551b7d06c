/** Prints pages in a browser. Runs in the printer's process. */
import type { BrowserContext, Page } from "playwright-core";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { codeOf, logFor, messageOf } from "../../platform/log.ts";
import { type PrinterSettings, SharedBrowser } from "./chromium.ts";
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
/** The limits are far above what a real document needs. */
const TOO_MUCH = new Set(["TIMED_OUT", "PAGE_TOO_LARGE"]);
const DEFAULT_MARGIN = { top: "96px", right: "84px", bottom: "96px", left: "84px" };
const NO_MARGIN = { top: "0", right: "0", bottom: "0", left: "0" };

export type Cookies = Parameters<BrowserContext["addCookies"]>[0];

export interface Layout {
  /** "A4" by default. */
  format?: string | undefined;
  landscape?: boolean | undefined;
  /** CSS lengths. */
  margin?: typeof DEFAULT_MARGIN | undefined;
}

export interface UrlOptions extends Layout {
  /** On by default: the page's own `@page` size wins over `format`. */
  preferCSSPageSize?: boolean | undefined;
  /** For loading the page. */
  timeoutMs?: number | undefined;
  /** A CSS selector that must match, or nothing is printed. */
  requireSelector?: string | undefined;
}

const lockedBrowser = new SharedBrowser(LOCKED_ARGS);
/** Only for the document site's own print page. */
const openBrowser = new SharedBrowser(UNSANDBOXED_ARGS);

async function print(page: Page, tag: string, options: UrlOptions): Promise<Buffer> {
  const { format = "A4", landscape, margin, preferCSSPageSize } = options;
  const layout = { format, landscape: landscape === true, margin, preferCSSPageSize };
  const pdf = await page.pdf({ ...layout, printBackground: true });
  const signature = pdf.toString("latin1", 0, 5);
  if (signature !== "%PDF-")
    logFor(tag).warn(`the result starts with ${JSON.stringify(signature)}`);
  return pdf;
}

const tooComplex = () => new CodedError(HTML_TOO_COMPLEX.code, HTML_TOO_COMPLEX.en);

/** `html` must be sanitised. */
export function printHtml(
  html: string,
  options: Layout = {},
  current?: PrinterSettings,
): Promise<Buffer> {
  const tag = "generatePdfFromHtml";
  const content = buildPage(withoutWebPictures(html));
  const { margin = DEFAULT_MARGIN, landscape } = options;
  const pdf = lockedBrowser.withPage(async (page) => {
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
  }, current);
  return pdf.catch((error: unknown) => {
    throw TOO_MUCH.has(codeOf(error)) ? tooComplex() : error;
  });
}

/** An error page is never printed: it fails with `PDF_PAGE_FAILED`. */
export function printUrl(
  url: string,
  cookies: Cookies,
  options: UrlOptions = {},
  current?: PrinterSettings,
): Promise<Buffer> {
  const tag = "generatePdfFromUrl";
  const { requireSelector, timeoutMs = RENDER_TIMEOUT_MS } = options;
  const { margin = NO_MARGIN, preferCSSPageSize = true } = options;
  const pageFailed = (why: string) => new CodedError("PDF_PAGE_FAILED", `${tag}: ${why}`);
  return openBrowser.withPage(async (page) => {
    await page.context().addCookies(cookies);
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
  }, current);
}

export async function closeBrowsers(): Promise<void> {
  await Promise.all([lockedBrowser.close(), openBrowser.close()]);
}
