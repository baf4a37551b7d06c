/** Brings what somebody was typing back to its page, after a look at the guide or a session that ended by itself. */
import { useEffect, useEffectEvent, useState } from "react";
import {
  dropUnfinished,
  isGuide,
  keepForGuide,
  keepUnfinished,
  unfinishedWork,
} from "./unfinishedWork.ts";
import { useUser } from "./useSession.ts";

/** The work that was interrupted on this page. Undefined unless there is some. */
export function useUnfinishedWork(path: string): unknown {
  const userId = useUser()?._id;
  const [state] = useState(() => {
    const work = unfinishedWork(userId);
    return work?.path === path ? work.state : undefined;
  });
  useEffect(() => {
    if (state) dropUnfinished();
  }, [state]);
  return state;
}

/**
 * `stateOf` is called when the page closes. It gives null if there is nothing to keep.
 * The result is the `keep` of the page's `LeaveGuard`.
 */
export function useKeepUnfinished(
  path: string,
  stateOf: () => object | null,
): (to: string) => boolean {
  // The store forgets the user before the page closes.
  const [userId] = useState(useUser()?._id);
  const keep = useEffectEvent(() => {
    const state = stateOf();
    if (userId && state) keepUnfinished({ userId, path, state });
    // Kept for the guide, but a question held the user here, and the work has been saved since.
    else dropUnfinished();
  });
  useEffect(() => () => keep(), []);
  return (to) => {
    const state = isGuide(to) ? stateOf() : null;
    if (!userId || !state) return false;
    keepForGuide({ userId, path, state });
    return true;
  };
}
