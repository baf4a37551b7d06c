/** Repairs what a killed worker or an emptied Redis lost: catches up past alerts and adds missing jobs. */
import { logFor } from "../../../platform/log.ts";
import { scanReminders } from "./catchUp.ts";
import { sync } from "./planReminder.ts";
import { hasJob } from "./reminderQueue.ts";
import { KINDS, SOURCES } from "./reminderSources.ts";

const log = logFor("reminders.reconcile");
const LOGGED_FAILURES = 3;
/** After this many failures, assume that Redis is down and leave the rest to the next run. */
const MAX_FAILURES = 20;

export async function reconcileReminders({ now = Date.now() } = {}) {
  const counts = { fired: 0, added: 0, checked: 0, failed: 0 };
  try {
    counts.fired = (await scanReminders({ now })).fired;
  } catch (error) {
    log.error("catch-up", error);
  }
  // A task window that is already open was just caught up.
  const future = { after: now, futureOnly: true };
  for (const kind of KINDS) {
    for await (const record of SOURCES[kind].upcoming(now)) {
      try {
        const next = record.nextAlert(now, future);
        if (!next) continue;
        counts.checked += 1;
        if (!(await hasJob(next.job)) && (await sync(kind, record.id, future))) counts.added += 1;
      } catch (error) {
        counts.failed += 1;
        if (counts.failed <= LOGGED_FAILURES) log.error(`${kind}:${record.id}`, error);
        if (counts.failed > MAX_FAILURES) return counts;
      }
    }
  }
  return counts;
}
