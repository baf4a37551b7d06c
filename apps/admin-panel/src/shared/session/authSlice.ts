/** The access token and its administrator. They live in memory only. */
import type { AdminView } from "@quorvex/contracts/api/admin/shared";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";

interface AuthState {
  accessToken: string | null;
  user: AdminView | null;
  /** Whose session has ended by itself since the last sign-in. */
  endedFor: string | null;
}

export interface WithAuth {
  auth: AuthState;
}

const SIGNED_OUT: AuthState = { accessToken: null, user: null, endedFor: null };

export const authSlice = createSlice({
  name: "auth",
  initialState: SIGNED_OUT,
  reducers: {
    /** Without a token the current one stays. A `user` of null removes the current one. */
    setCredentials(state, { payload }: PayloadAction<Partial<Omit<AuthState, "endedFor">>>) {
      state.accessToken = payload.accessToken ?? state.accessToken;
      if (payload.user !== undefined) state.user = payload.user;
      state.endedFor = null;
    },
    clearCredentials: () => SIGNED_OUT,
    /** Also comes when a sign-in is refused: then nobody's session has ended. */
    sessionEnded: ({ user, endedFor }) => ({ ...SIGNED_OUT, endedFor: user?._id ?? endedFor }),
  },
});

export const { setCredentials, clearCredentials, sessionEnded } = authSlice.actions;

export const selectAccessToken = ({ auth }: WithAuth) => auth.accessToken;
export const selectUser = ({ auth }: WithAuth) => auth.user;
export const selectIsAuthenticated = ({ auth }: WithAuth) => Boolean(auth.accessToken);
