/** The printer's process: see `printer.ts`. */
import { answerParent } from "../../platform/childTask.ts";
import { codeOf, messageOf } from "../../platform/log.ts";
import type { PrintAnswer, PrintQuestion } from "./printer.ts";
import { printHtml, printUrl } from "./printPages.ts";

// The driver then ends its browsers and removes their profiles.
process.once("disconnect", () => process.exit());

function print({ job, current }: PrintQuestion): Promise<Buffer> {
  return "html" in job
    ? printHtml(job.html, job.options, current)
    : printUrl(job.url, job.cookies, job.options, current);
}

answerParent(async (question: PrintQuestion): Promise<PrintAnswer> => {
  const { id } = question;
  try {
    return { id, pdf: await print(question) };
  } catch (error) {
    return { id, fault: { code: codeOf(error), message: messageOf(error) } };
  }
});
