/** What each of the worker's schedules does. Times and locks are in `office/schedule/schedule.ts`. */
import { runJob } from "../accounts/unverifiedCleanup/unverifiedCleanup.ts";
import { removeAbandonedUploads } from "../documents/files/abandonedUploads.ts";
import { reconcileReminders } from "../office/inbox/reminders/reconcileReminders.ts";
import { runHmrcSweep } from "../office/inbox/scanner/hmrcSweep.ts";
import { rescanChangedRuns, runHourly } from "../office/inbox/scanner/scanRuns.ts";
import { deliverPending } from "../office/inbox/supportDelivery.ts";
import { sample } from "../office/live/presence/presenceSamples.ts";
import { passOnLeftWork } from "../office/tasks/leftWork.ts";
import type { ScheduledWork } from "../office/schedule/schedule.ts";
import { resolveAnswered } from "../phone/services/requests/waitingNotices.ts";
import { isSkipped } from "../platform/redis/lock.ts";
import { logFor, logged } from "../platform/log.ts";
import { sweep } from "../transfers/sweep.ts";

/**
 * Pairs each schedule's name with its work. `Required` makes the compiler refuse a schedule that
 * has none. What a function returns is its result for the scheduler, so several of them trim or
 * reshape what the called service gives.
 */
export const SCHEDULED_WORK: Required<ScheduledWork> = {
  async companies() {
    const result = await runHourly();
    // A skipped run is passed on as it is; a finished one is reduced to `ok`.
    return isSkipped(result) ? result : { ok: true };
  },
  async "hmrc-sweep"() {
    // Awaited first, so the sweep starts after the rescan, and not at all if that rejects.
    await rescanChangedRuns();
    return { resolved: await runHmrcSweep() };
  },
  async "reminders-reconcile"() {
    // First, so that the reminders of these tasks reach their new assignees.
    await passOnLeftWork().catch(logged("reminders", "left work not passed on:"));
    // Caught like the step before: neither failure should keep the reminders from being
    // reconciled.
    await resolveAnswered().catch(logged("reminders", "notices not resolved:"));
    const result = await reconcileReminders();
    const { fired, added, failed } = result;
    // A run that did nothing stays out of the log, while a single failure (0 + 0 + 1) is enough
    // for a line.
    if (fired + added + failed > 0) logFor("reminders").info(`reconcile ${JSON.stringify(result)}`);
    return result;
  },
  async "presence-sample"() {
    // Names the fields one by one, so that whatever else a sample holds stays out of the result.
    const { at, agents, employers, managers } = await sample();
    return { at, agents, employers, managers };
  },
  "support-deliver": () => deliverPending(),
  "transfers-sweep": () => sweep(),
  "unverified-cleanup": runJob,
  "uploads-cleanup": () => removeAbandonedUploads(),
};
