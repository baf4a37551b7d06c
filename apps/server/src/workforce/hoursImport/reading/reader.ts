/**
 * Asks child processes what the texts of hours files say, two at a time, in which accounts take turns. A text that takes minutes to read
 * ends only its own process.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import { idText } from "@quorvex/rules/rti/fieldText";
import { WorkerProcess } from "../../../platform/childProcesses/workerProcess.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { AccountTaskLimit } from "../../../platform/limits/accountTaskLimit.ts";
import { settings } from "../../../platform/settings.ts";
import { type Answer, foundIn } from "./answers.ts";
import { PROCESSES } from "./limits.ts";
import type { Questions } from "./readerProcess.ts";

/** Each waiting file has its rows on the disk. */
const MAX_WAITING = 20;

const slots = new AccountTaskLimit({ atOnce: PROCESSES, maxWaiting: MAX_WAITING });

/** Those that wait for the next file. One that nobody asks ends by itself, and starts again for the next question. */
const idle: WorkerProcess<object, Answer<object>>[] = [];

function timeoutFor(about: keyof Questions): number {
  const { TIMESHEET_PARSE_TIMEOUT_MS, TIMESHEET_MAP_TIMEOUT_MS } = settings();
  return about === "mapRows" ? TIMESHEET_MAP_TIMEOUT_MS : TIMESHEET_PARSE_TIMEOUT_MS;
}

export type AskReader = <About extends keyof Questions>(
  about: About,
  sent: Parameters<Questions[About]>[0],
) => ReturnType<Questions[About]>;

/**
 * One process answers all questions of `work`, which must not call this again: the inner call could wait for its own turn for ever. Throws a
 * `TimesheetError`, and the reason of `gone` once that is aborted.
 */
export function withReader<Result>(
  { account, gone }: { account: AnyId; gone?: AbortSignal },
  work: (ask: AskReader) => Promise<Result>,
): Promise<Result> {
  return slots.run(account, async () => {
    const reader =
      idle.pop() ??
      new WorkerProcess<object, Answer<object>>("./readerProcess", import.meta.url, {
        heapMb: settings().TIMESHEET_WORKER_HEAP_MB,
        // Questions and answers have maps, sets and dates.
        serialization: "advanced",
      });
    const ask = (about: keyof Questions, sent: object) => {
      gone?.throwIfAborted();
      const timeoutMs = timeoutFor(about);
      return foundIn(reader.ask({ about, sent }, timeoutMs), timeoutMs);
    };
    try {
      return await work(ask as AskReader);
    } finally {
      idle.push(reader);
    }
  });
}

/** What the database gives has methods, which can't be sent to a process. */
export function plain<Value>(value: Value): Value {
  return value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);
}

/** The reading process has no database, so it knows ids as texts. */
export function withTextId<One extends { _id: RecordId }>(one: One): One & { _id: string } {
  return { ...one, _id: idText(one._id) };
}
