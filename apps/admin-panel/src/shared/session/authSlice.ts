/** The access token and its administrator. They live in memory only. */
import type { AdminView } from "@quorvex/contracts/api/admin/shared";
import { createSlice, type PayloadAction } from "@reduxjs/toolkit";

interface AuthState {
  accessToken: string | null;
  user: AdminView | null;
}

export interface WithAuth {
  auth: AuthState;
}

const SIGNED_OUT: AuthState = { accessToken: null, user: null };

export const authSlice = createSlice({
  name: "auth",
  initialState: SIGNED_OUT,
  reducers: {
    /** Without a token the current one stays. A `user` of null removes the current one. */
    setCredentials(state, { payload }: PayloadAction<Partial<AuthState>>) {
      state.accessToken = payload.accessToken ?? state.accessToken;
      if (payload.user !== undefined) state.user = payload.user;
    },
    clearCredentials: () => SIGNED_OUT,
  },
});

export const { setCredentials, clearCredentials } = authSlice.actions;

export const selectAccessToken = ({ auth }: WithAuth) => auth.accessToken;
export const selectUser = ({ auth }: WithAuth) => auth.user;
export const selectIsAuthenticated = ({ auth }: WithAuth) => Boolean(auth.accessToken);
