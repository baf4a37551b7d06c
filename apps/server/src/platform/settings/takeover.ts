/** When one process may take over work that another one left unfinished. */
import { count } from "./fields.ts";

/**
 * Defaults and minimums. With a shorter timeout a slow process could be taken for a dead one and its work
 * done twice, so only tests may go below these.
 */
export const TAKEOVER_TIMEOUTS = {
  /** The interval between reconciler runs. */
  RECONCILE_MS: 3 * 60_000,
  /** A submission claimed this long ago is no longer being sent. Half of the time is for building it. */
  SENDING_MS: 10 * 60_000,
  /** An employee lock this old was left by a process that crashed. */
  RUN_LOCK_MS: 5 * 60_000,
} as const;

export const takeoverSettings = {
  RECONCILE_MS: count(TAKEOVER_TIMEOUTS.RECONCILE_MS),
  SENDING_MS: count(TAKEOVER_TIMEOUTS.SENDING_MS),
  RUN_LOCK_MS: count(TAKEOVER_TIMEOUTS.RUN_LOCK_MS),
};
