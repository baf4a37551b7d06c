/** What every process that sends mails does when it stops, before it closes its database. */
import { sendWaitingMails } from "../core/mail/mailService.ts";
import { finishBackgroundWork } from "../platform/afterAnswer.ts";
import { logFor, messageOf } from "../platform/log.ts";
import { settings } from "../platform/settings.ts";
import { within } from "../platform/limits/timeLimit.ts";

/**
 * Waits for the requests or jobs under way. Beside them, and for `limitMs` at most, finishes the work that earlier
 * ones have left in the background, and sends the mails that wait for their retry.
 */
export async function finishWork(
  underWay: Promise<unknown>,
  limitMs = settings().SHUTDOWN_TIMEOUT_MS,
): Promise<void> {
  const rest = finishBackgroundWork(underWay, sendWaitingMails);
  await within(limitMs, "background work", rest).catch((error: unknown) =>
    logFor("process").warn(`stopped before everything was done: ${messageOf(error)}`),
  );
  await underWay;
}
