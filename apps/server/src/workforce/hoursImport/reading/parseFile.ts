/**
 * Parses hours files in child processes, two at a time, in which accounts take turns. A file that hangs or runs out of memory ends only its
 * own process.
 */
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { askChild } from "../../../platform/childProcesses/workerProcess.ts";
import { settings } from "../../../platform/settings.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { type Answer, foundIn } from "./answers.ts";
import { checkSize } from "./fileSize.ts";
import { PROCESSES } from "./limits.ts";
import type { ParsedTable, ParseQuestion } from "./parseProcess.ts";
import { readingLimits } from "./readingLimits.ts";
import type { FileToRead } from "./table.ts";

/** Each waiting file takes up to 30 MB of the disk. */
const MAX_WAITING = 20;

const slots = new AccountTaskLimit({ atOnce: PROCESSES, maxWaiting: MAX_WAITING });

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
  return slots.run(account, () => {
    gone.throwIfAborted();
    const asked = askChild<Answer<ParsedTable>>("./parseProcess", import.meta.url, question, {
      heapMb,
      timeoutMs,
    });
    return foundIn(asked, timeoutMs);
  });
}
