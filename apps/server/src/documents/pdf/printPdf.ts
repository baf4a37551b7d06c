/** The one place where HTML becomes a PDF. A few prints run at once; the others wait, and accounts take turns. */
import { AccountTaskLimit } from "../../platform/accountTaskLimit.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { codeOf } from "../../platform/log.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { type Settings, settings } from "../../platform/settings.ts";
import { type PrintJob, printer } from "./printer.ts";
import type { Cookies, Layout, UrlOptions } from "./printPages.ts";

interface Turn {
  /** The account owner whose turn the print takes: for a phone or a visitor, that of the company. */
  account: AnyId;
}

export type PrintOptions = Layout & Turn;

export interface UrlPrintOptions extends UrlOptions, Turn {
  /** Called when the print's turn has come, so that a short-lived cookie doesn't expire in the queue. */
  cookies?: () => Promise<Cookies>;
}

const queues = new WeakMap<Settings, AccountTaskLimit>();

export const closePrinter = (): Promise<void> => printer.close();

async function inTurn(account: AnyId, jobOf: () => Promise<PrintJob>): Promise<Buffer> {
  const current = settings();
  const limits = { atOnce: current.PDF_MAX_CONCURRENT, maxWaiting: current.PDF_MAX_QUEUE };
  const queue = queues.get(current) ?? new AccountTaskLimit(limits);
  queues.set(current, queue);
  try {
    return await queue.run(String(account), async () => printer.print(await jobOf()));
  } catch (error) {
    if (codeOf(error) !== "TOO_MANY_TASKS") throw error;
    // Every caller already answers this code as "busy, try again".
    throw new CodedError("HTML_SANITIZE_BUSY", "too many prints are waiting", 503);
  }
}

/** Prints untrusted body HTML. It is sanitised, and its page can't reach the network or the disk. */
export async function generatePdfFromHtml(
  html: string,
  { account, ...options }: PrintOptions,
): Promise<Buffer> {
  if (!html) throw new Error("generatePdfFromHtml: html string required");
  const clean = await sanitizeHtml("rich", html, account);
  if (clean === null) throw new CodedError(HTML_TOO_COMPLEX.code, HTML_TOO_COMPLEX.en);
  return inTurn(account, () => Promise.resolve({ html: clean, options }));
}

/** Prints a trusted page. An error page is never printed: it fails with `PDF_PAGE_FAILED`. */
export async function generatePdfFromUrl(
  url: string,
  { account, cookies, ...options }: UrlPrintOptions,
): Promise<Buffer> {
  if (!url) throw new Error("generatePdfFromUrl: url string required");
  return inTurn(account, async () => ({ url, cookies: (await cookies?.()) ?? [], options }));
}
