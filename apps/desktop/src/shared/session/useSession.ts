import { useEffect } from "react";
import { useAppDispatch, useAppSelector } from "../state/hooks.ts";
import { authControl } from "./authSlice.ts";
import { type SignedInUser, storedToken } from "./storedSession.ts";

let tokenWasChecked = false;

/** The sign-in state. The first caller that sees a token has the server check it, once a page load. */
export function useEffectiveAuth() {
  const dispatch = useAppDispatch();
  const authState = useAppSelector((state) => state.auth);
  const token = authState.token ?? storedToken();
  useEffect(() => {
    if (!token || tokenWasChecked) return;
    tokenWasChecked = true;
    void dispatch(authControl());
  }, [token, dispatch]);
  return { authState, token, isAuthenticated: token !== null, isLoading: false };
}

/** Null when nobody is signed in, which a page also sees for a moment during sign-out. */
export function useUser(): SignedInUser | null {
  return useAppSelector((state) => state.auth.user);
}

/** The signed-in person's id, once the server lets them work: null while a password change is due. */
export function useActiveUserId(): string | null {
  return useAppSelector(({ auth: { user } }) =>
    user && !user.mustChangePassword ? user._id : null,
  );
}
