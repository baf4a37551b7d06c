/** Brings what somebody was typing back to its page, after a session that ended by itself. */
import { useEffect, useEffectEvent, useState } from "react";
import { dropUnfinished, keepUnfinished, unfinishedWork } from "./unfinishedWork.ts";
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

/** `stateOf` is called when the page closes. It gives null if there is nothing to keep. */
export function useKeepUnfinished(path: string, stateOf: () => object | null): void {
  // The store forgets the user before the page closes.
  const [userId] = useState(useUser()?._id);
  const keep = useEffectEvent(() => {
    const state = stateOf();
    if (userId && state) keepUnfinished({ userId, path, state });
  });
  useEffect(() => () => keep(), []);
}
