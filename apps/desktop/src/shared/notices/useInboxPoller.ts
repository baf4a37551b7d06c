import { useEffect, useEffectEvent } from "react";
import { useActiveUserId } from "../session/useSession.ts";
import { type InboxPollerOptions, startInboxPoller } from "./inboxPoller.ts";

/** Runs the inbox poller while somebody is signed in. It also loads the alert preferences. */
export function useInboxPoller(options: InboxPollerOptions): void {
  const userId = useActiveUserId();
  const describe = useEffectEvent(options.describe);
  const navigate = useEffectEvent(options.navigate);
  useEffect(() => {
    if (!userId) return undefined;
    return startInboxPoller(userId, {
      describe: (item) => describe(item),
      navigate: (path, state) => navigate(path, state),
    });
  }, [userId]);
}
