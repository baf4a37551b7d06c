/** What the reading processes answer. An error loses its class on the way, so each side turns it into what the other knows. */
import { ChildFailure } from "../../../platform/childProcesses/workerProcess.ts";
import { logFor, messageOf } from "../../../platform/log.ts";
import { TimesheetError } from "../refusals.ts";

export type Answer<Found extends object> =
  | { ok: true; found: Found }
  | { ok: false; code: TimesheetError["code"]; params: TimesheetError["params"] }
  /** Nothing is wrong with the file. */
  | { ok: false; code: null; fault: string };

const log = logFor("hoursImport");

/** In the reading process. */
export async function answerOf<Found extends object>(
  read: () => Promise<Found>,
): Promise<Answer<Found>> {
  try {
    return { ok: true, found: await read() };
  } catch (error) {
    return error instanceof TimesheetError
      ? { ok: false, code: error.code, params: error.params }
      : { ok: false, code: null, fault: messageOf(error) };
  }
}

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

/** In the API. Throws a `TimesheetError` if the file can't be read. */
export async function foundIn<Found extends object>(
  asked: Promise<Answer<Found>>,
  timeoutMs: number,
): Promise<Found> {
  const answer = await asked.catch((error: unknown) => {
    throw error instanceof ChildFailure ? refusalFor(error, timeoutMs) : error;
  });
  if (answer.ok) return answer.found;
  throw answer.code === null
    ? new Error(answer.fault)
    : new TimesheetError(answer.code, answer.params);
}
