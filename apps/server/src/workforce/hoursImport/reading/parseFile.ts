/**
 * Parses hours files in child processes, two at a time, in which accounts take turns. A file that hangs or runs out of memory ends only its
 * own process.
 */
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { askChild, ChildFailure } from "../../../platform/childProcesses/workerProcess.ts";
import { logFor } from "../../../platform/log.ts";
import { settings } from "../../../platform/settings.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { TimesheetError } from "../refusals.ts";
import { checkSize } from "./fileSize.ts";
import { PROCESSES } from "./limits.ts";
import type { ParseAnswer, ParsedTable, ParseQuestion } from "./parseProcess.ts";
import { readingLimits } from "./readingLimits.ts";
import type { FileToRead } from "./table.ts";

/** Each waiting file takes up to 30 MB of the disk. */
const MAX_WAITING = 20;

const log = logFor("hoursImport");
const slots = new AccountTaskLimit({ atOnce: PROCESSES, maxWaiting: MAX_WAITING });

function refusalFor({ reason, exitCode }: ChildFailure, timeoutMs: number): TimesheetError {
  if (reason === "timeout") {
    const seconds = Math.round(timeoutMs / 1_000);
    return new TimesheetError("TIMESHEET_PARSE_TIMEOUT", { seconds });
  }
  if (reason === "memory") return new TimesheetError("TIMESHEET_LIMIT", { what: "memory" });
  // Not the file's fault: what is wrong with a file comes as an answer.
  log.error(`the process that reads files ended with exit code ${exitCode}`);
  return new TimesheetError("TIMESHEET_PARSE", { exit: exitCode });
}

/**
 * The rows are written beside the file, in the same private folder. Throws a `TimesheetError`, and the reason of
 * `gone` if that was aborted before the file's turn.
 */
export async function parseFile(
  { path, size }: { path: string; size: number },
  file: FileToRead,
  { account, gone }: { account: AnyId; gone: AbortSignal },
): Promise<ParsedTable> {
  const { TIMESHEET_PARSE_TIMEOUT_MS: timeoutMs, TIMESHEET_WORKER_HEAP_MB: heapMb } = settings();
  const limits = readingLimits();
  checkSize(size, limits);
  const question: ParseQuestion = { path, rowsPath: `${path}.rows`, limits, ...file };
  const answer = await slots.run(account, () => {
    gone.throwIfAborted();
    return askChild<ParseAnswer>("./parseProcess", import.meta.url, question, {
      heapMb,
      timeoutMs,
    }).catch((error: unknown) => {
      throw error instanceof ChildFailure ? refusalFor(error, timeoutMs) : error;
    });
  });
  if (answer.ok) return answer.table;
  throw answer.code === null
    ? new Error(answer.fault)
    : new TimesheetError(answer.code, answer.params);
}
