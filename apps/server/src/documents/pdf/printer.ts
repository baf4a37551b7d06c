/**
 * Prints in a child process. The browser's driver takes 80 MB and holds several copies of each page, which would bring
 * the process that answers requests to its memory limit.
 */
import { CodedError } from "../../platform/codedError.ts";
import { settings } from "../../platform/settings.ts";
import { WorkerProcess } from "../../platform/childProcesses/workerProcess.ts";
import type { PrinterSettings } from "./chromium.ts";
import type { Cookies, Layout, UrlOptions } from "./printPages.ts";

/** For as many of the largest letters as are printed at once. */
const HEAP_MB = 768;
/** For the start of the browser. After that and the print's own timeout, the child is stuck. */
const START_MS = 120_000;

export type PrintJob =
  | { html: string; options: Layout }
  | { url: string; cookies: Cookies; options: UrlOptions };

export interface PrintQuestion {
  job: PrintJob;
  current: PrinterSettings;
}

export type PrintAnswer = { pdf: Buffer } | { fault: { code: string; message: string } };

/** What a browser needs of the environment, and no secrets. */
function environment(): NodeJS.ProcessEnv {
  const { PATH, HOME, TMPDIR, TZ, LANG } = process.env;
  return { PATH, HOME, TMPDIR, TZ, LANG };
}

export const printer = new WorkerProcess<PrintQuestion, PrintAnswer>(
  "./printProcess",
  import.meta.url,
  // The serialization is for the PDF's bytes.
  { heapMb: HEAP_MB, env: environment(), serialization: "advanced" },
);

export async function print(job: PrintJob): Promise<Buffer> {
  const { CHROMIUM_PATH, PDF_PRINT_TIMEOUT_MS } = settings();
  const current = { CHROMIUM_PATH, PDF_PRINT_TIMEOUT_MS };
  const answer = await printer.ask({ job, current }, START_MS + PDF_PRINT_TIMEOUT_MS);
  if ("pdf" in answer) return answer.pdf;
  throw new CodedError(answer.fault.code, answer.fault.message);
}
