/** Who is signed in. The actions keep local storage in step; the reducers only change the store. */
import type { authApi, ProfileInput } from "@quorvex/contracts/api/auth";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { createAction, createSlice, type Dispatch, isAnyOf } from "@reduxjs/toolkit";
import { ApiError, type Failure, toFailure } from "../api/failure.ts";
import { authAPI } from "../api/services/account.ts";
import { asyncAction, clearAuthState } from "../state/asyncAction.ts";
import { setItem } from "../storage.ts";
import {
  forgetSession,
  isClockAhead,
  isUnexpired,
  type Session,
  type SignedInUser,
  storedSession,
  storedToken,
  storeSession,
} from "./storedSession.ts";
import { noteSignIn, noteSignOut } from "./unfinishedWork.ts";

export interface AuthState {
  user: SignedInUser | null;
  token: string | null;
  isAuthenticated: boolean;
  isLoading: boolean;
  error: Failure | null;
  /** The registration signed the new account in at once. */
  registrationSuccess: boolean;
  /** The address that a new account must confirm. "" also means that one is waiting. */
  pendingVerification: string | null;
}

/** Lets the store clear before the sign-in page mounts. */
const SIGN_IN_PAGE_DELAY_MS = 100;
const SIGNED_OUT = { user: null, token: null, isAuthenticated: false };

const signedInByRegistration = createAction("auth/signedInByRegistration");
const sessionChanged = createAction<Session>("auth/sessionChanged");

export function hydrateInitialAuthState() {
  const session = storedSession();
  return session ? { ...session, isAuthenticated: true } : SIGNED_OUT;
}

/**
 * Signs out on this device: clears storage and every slice, then opens the sign-in page. That page explains
 * `code`, the server's reason, if there is one.
 */
export function endSession(dispatch: Dispatch, code?: string): void {
  forgetSession(code);
  dispatch(clearAuthState());
  setTimeout(() => {
    if (!storedToken()) window.location.hash = "#/login";
  }, SIGN_IN_PAGE_DELAY_MS);
}

/** Called before a session begins: beginning one clears the store, and the unfinished work with it. */
function refuseWrongClock(newToken: string): void {
  if (isClockAhead(newToken))
    throw new ApiError({ statusCode: 200, code: "CLOCK_WRONG", message: "" });
}

/** The reset also drops the running action's own "fulfilled", like every answer asked for before it. */
function beginSession(session: Session, dispatch: Dispatch): void {
  // A guard that finds an expired token only clears storage, so the slices may still hold data.
  dispatch(clearAuthState());
  noteSignIn(session.user._id);
  storeSession(session);
  dispatch(sessionChanged(session));
}

function signInFailure(error: unknown): Failure {
  const { statusCode, code } = toFailure(error);
  if (statusCode === 429) {
    return {
      statusCode,
      code: "RATE_LIMITED",
      message: "429 Too Many Requests - Rate limit exceeded",
    };
  }
  const isExplained = statusCode === 0 || statusCode === 426;
  return { statusCode, code: isExplained ? code : "UNKNOWN_ERROR", message: "" };
}

export const login = asyncAction(
  "auth/login",
  "slices.auth.loginFailed",
  async (credentials: BodyOf<typeof authApi.login>, { dispatch }) => {
    const answer = await authAPI.login(credentials).catch((error: unknown) => {
      throw new ApiError(signInFailure(error));
    });
    if (answer.status === "error") throw new ApiError({ ...answer, statusCode: 200 });
    refuseWrongClock(answer.token);
    beginSession({ user: answer.user, token: answer.token }, dispatch);
    return answer;
  },
);

export const register = asyncAction(
  "auth/register",
  "slices.auth.registerFailed",
  async (form: BodyOf<typeof authApi.register>, { dispatch }) => {
    const answer: { status?: string; email?: string } & Partial<Session> =
      await authAPI.register(form);
    const { status, user, token } = answer;
    if (status !== "verify_email" && user && token) {
      refuseWrongClock(token);
      beginSession({ user, token }, dispatch);
      dispatch(signedInByRegistration());
    }
    return answer;
  },
);

/** Asks whether the token still works. If it doesn't, the HTTP client ends the session. */
export const authControl = asyncAction("auth/authControl", "slices.auth.tokenCheckFailed", () =>
  authAPI.authControl().catch((error: unknown) => {
    throw new ApiError({ code: "AUTH_CONTROL_FAILED", ...toFailure(error) });
  }),
);

/** Never rejects. The request only tells the audit log, which takes the person from the token. */
export const logout = asyncAction("auth/logout", "common.failed", async (_: void, { dispatch }) => {
  const token = storedToken();
  const request = token && isUnexpired(token) ? authAPI.logout().catch(() => null) : null;
  noteSignOut();
  // The request has read the token by now, and a slow server mustn't keep the screen signed in.
  endSession(dispatch);
  const answer = await request;
  return answer?.status === "success" ? { success: true } : { success: true, localLogout: true };
});

export const updateProfile = asyncAction(
  "auth/updateProfile",
  "slices.auth.profileFailed",
  async (profile: ProfileInput, { dispatch }) => {
    const answer = await authAPI.updateProfile(profile);
    const session = storedSession();
    if (session?.user._id === answer.data._id) {
      const { firstName, lastName, title, gender } = answer.data;
      const user = { ...session.user, firstName, lastName, title, gender } as SignedInUser;
      setItem("user", user);
      dispatch(sessionChanged({ ...session, user }));
    }
    return answer;
  },
);

/** After the person's own password change, which revokes every older token. */
export function passwordChangeDone({ token }: { token?: string }) {
  return (dispatch: Dispatch): void => {
    const session = storedSession();
    if (!session) return;
    const changed = {
      user: { ...session.user, mustChangePassword: false },
      token: token ?? session.token,
    };
    storeSession(changed);
    dispatch(sessionChanged(changed));
  };
}

export const authSlice = createSlice({
  name: "auth",
  initialState: (): AuthState => ({
    ...hydrateInitialAuthState(),
    isLoading: false,
    error: null,
    registrationSuccess: false,
    pendingVerification: null,
  }),
  reducers: {
    clearError(state) {
      state.error = null;
    },
    clearRegistrationSuccess(state) {
      state.registrationSuccess = false;
      state.pendingVerification = null;
    },
  },
  extraReducers(builder) {
    const tracked = [login, register, authControl, updateProfile];
    builder
      .addCase(clearAuthState, (state) => ({
        ...state,
        ...SIGNED_OUT,
        isLoading: false,
        error: null,
      }))
      .addCase(sessionChanged, (state, { payload }) => ({
        ...state,
        ...payload,
        isAuthenticated: true,
      }))
      .addCase(register.pending, (state) => {
        state.registrationSuccess = false;
      })
      .addCase(register.fulfilled, (state, { payload }) => {
        if (payload.status === "verify_email") state.pendingVerification = payload.email ?? "";
      })
      .addCase(signedInByRegistration, (state) => {
        state.registrationSuccess = true;
      })
      .addMatcher(isAnyOf(...tracked.map((action) => action.pending)), (state) => {
        state.isLoading = true;
        state.error = null;
      })
      .addMatcher(isAnyOf(...tracked.map((action) => action.fulfilled)), (state) => {
        state.isLoading = false;
      })
      .addMatcher(isAnyOf(...tracked.map((action) => action.rejected)), (state, { payload }) => {
        state.isLoading = false;
        state.error = payload ?? null;
      });
  },
});

export const { clearError, clearRegistrationSuccess } = authSlice.actions;
