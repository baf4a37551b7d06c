/** The one place where HTML becomes a PDF. A few prints run at once; the others wait, and accounts take turns. */
import { limitFromSettings } from "../../platform/limits/accountTaskLimit.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { print, printer } from "./printer.ts";
import type { Cookies, Layout, UrlOptions } from "./printPages.ts";

interface Turn {
  /** The account owner whose turn the print takes: for a phone or a visitor, that of the company. */
  account: AnyId;
}

export interface PrintOptions extends Layout, Turn {
  /** Aborted once nobody waits for the PDF. It then isn't printed when its turn comes. */
  gone?: AbortSignal;
}

export interface UrlPrintOptions extends UrlOptions, Turn {
  /** Called when the print's turn has come, so that a short-lived cookie doesn't expire in the queue. */
  cookies?: () => Promise<Cookies>;
}

const inTurn = limitFromSettings((current) => ({
  atOnce: current.PDF_MAX_CONCURRENT,
  maxWaiting: current.PDF_MAX_QUEUE,
}));

export const closePrinter = (): Promise<void> => printer.end();

/** Prints untrusted body HTML. It is sanitised, and its page can't reach the network or the disk. */
export async function generatePdfFromHtml(
  html: string,
  { account, gone, ...options }: PrintOptions,
): Promise<Buffer> {
  if (!html) throw new Error("generatePdfFromHtml: html string required");
  const clean = await sanitizeHtml("rich", html, account);
  if (clean === null) throw new CodedError(HTML_TOO_COMPLEX.code, HTML_TOO_COMPLEX.en);
  return inTurn(account, async () => {
    gone?.throwIfAborted();
    return print({ html: clean, options });
  });
}

/** Prints a trusted page. An error page is never printed: it fails with `PDF_PAGE_FAILED`. */
export async function generatePdfFromUrl(
  url: string,
  { account, cookies, ...options }: UrlPrintOptions,
): Promise<Buffer> {
  if (!url) throw new Error("generatePdfFromUrl: url string required");
  return inTurn(account, async () => print({ url, cookies: (await cookies?.()) ?? [], options }));
}
