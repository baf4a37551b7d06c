import { Spinner } from "@quorvex/ui/Spinner";
import { type ReactNode, useState } from "react";
import { Navigate, useLocation } from "react-router";
import { canAccessRoute } from "../shared/navigation/access.ts";
import { loadUserFromStorage } from "../shared/session/storedSession.ts";
import { useUser } from "../shared/session/useSession.ts";
import { WindowFrame } from "../shared/shell/WindowFrame.tsx";

export function FullScreenSpinner() {
  return (
    <WindowFrame>
      <div className="dark grid flex-1 place-items-center">
        <Spinner className="size-6" />
      </div>
    </WindowFrame>
  );
}

/** Checks the stored sign-in on every navigation. */
export function PrivateRoute({ children }: { children: ReactNode }) {
  const { pathname, search } = useLocation();
  const user = useUser();
  const [hadUser] = useState(user !== null);
  const session = loadUserFromStorage();

  if (!session) {
    // After a sign-out somebody else may sign in, and mustn't land on the last person's page.
    const signedOut = hadUser && !user;
    return <Navigate to="/login" replace state={signedOut ? null : { from: pathname + search }} />;
  }
  if (!canAccessRoute(session.user.type, pathname)) return <Navigate to="/" replace />;
  // The server refuses everything until the password is changed; the page then loads afresh.
  if (session.user.mustChangePassword) return <WindowFrame />;
  return children;
}

/** Decides once, so that the sign-in page chooses where a new sign-in goes. */
export function PublicRoute({ children }: { children: ReactNode }) {
  const [session] = useState(loadUserFromStorage);
  return session ? <Navigate to="/" replace /> : children;
}
