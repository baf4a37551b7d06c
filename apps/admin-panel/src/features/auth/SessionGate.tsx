/*
 * Holds its children back behind a loading text until refreshSession has answered, then shows them
 * whether or not a session came back.
 */
import { type ReactNode, useEffect, useState } from "react";
import { refreshSession } from "../../shared/api/refreshSession.ts";
import { setCredentials } from "../../shared/session/authSlice.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";

/** Restores the sign-in from the cookie before any route shows, so a reload stays on its page. */
export function SessionGate({ children }: { children: ReactNode }) {
  const dispatch = useAppDispatch();
  const [isReady, setIsReady] = useState(false);

  useEffect(() => {
    // Set to false on unmount, so an answer that arrives late neither signs anyone in nor updates
    // a component that is gone.
    let isMounted = true;
    async function restore() {
      const session = await refreshSession();
      if (!isMounted) return;
      // The credentials are stored before the gate opens. In the other order a protected route
      // could render first, find nobody signed in and redirect to the login page.
      if (session) dispatch(setCredentials(session));
      setIsReady(true);
    }
    void restore();
    return () => {
      isMounted = false;
    };
  }, [dispatch]);

  if (isReady) return children;
  return (
    <output aria-busy className="grid h-dvh place-items-center text-muted">
      Loading…
    </output>
  );
}
