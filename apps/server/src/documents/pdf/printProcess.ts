/** The printer's process: see `printer.ts`. */
import { constants, setPriority } from "node:os";
import { answerParent } from "../../platform/childProcesses/answerParent.ts";
import { codeOf, messageOf } from "../../platform/log.ts";
import type { PrintAnswer, PrintQuestion } from "./printer.ts";
import { printHtml, printUrl } from "./printPages.ts";

// Some pages keep every core busy for a minute. The browsers inherit this, so that the APIs go first.
setPriority(constants.priority.PRIORITY_BELOW_NORMAL);

function print({ job, current }: PrintQuestion): Promise<Buffer> {
  return "html" in job
    ? printHtml(job.html, job.options, current)
    : printUrl(job.url, job.cookies, job.options, current);
}

answerParent(async (question: PrintQuestion): Promise<PrintAnswer> => {
  try {
    return { pdf: await print(question) };
  } catch (error) {
    return { fault: { code: codeOf(error), message: messageOf(error) } };
  }
});
