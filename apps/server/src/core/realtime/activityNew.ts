/** Tells the people concerned, live, that the audit log has a new row. */
import type { LogRecord } from "../../records/core/logs.ts";

/** True when the event was sent or will be. There is no live channel yet, so none is. */
export async function activityNew(_log: LogRecord): Promise<boolean> {
  return false;
}
