/** The request layer and cache. Each feature adds its endpoints with `baseApi.injectEndpoints`. */
import { createApi, fetchBaseQuery } from "@reduxjs/toolkit/query/react";
import {
  selectAccessToken,
  sessionEnded,
  setCredentials,
  type WithAuth,
} from "../session/authSlice.ts";
import { API_BASE } from "./address.ts";
import { refreshSession } from "./refreshSession.ts";

/** How often badges and dashboard figures are fetched again. */
export const SUMMARY_POLLING = { pollingInterval: 30_000 };

const send = fetchBaseQuery({
  baseUrl: API_BASE,
  credentials: "include",
  prepareHeaders(headers, { getState }) {
    const token = selectAccessToken(getState() as WithAuth);
    if (token) headers.set("Authorization", `Bearer ${token}`);
  },
});

/** A 401 causes one silent refresh and one more attempt. Only a failed refresh ends the sign-in. */
const sendWithRefresh: typeof send = async (request, api, options) => {
  const first = await send(request, api, options);
  if (first.meta?.response?.status !== 401) return first;
  const session = await refreshSession();
  if (!session) {
    api.dispatch(sessionEnded());
    return first;
  }
  api.dispatch(setCredentials(session));
  return send(request, api, options);
};

export const baseApi = createApi({
  reducerPath: "api",
  baseQuery: sendWithRefresh,
  tagTypes: [
    "TaxYear",
    "Me",
    "Admin",
    "Audit",
    "Company",
    "Setting",
    "FpsSchema",
    "EpsSchema",
    "Announcement",
    "News",
    "Poll",
  ],
  endpoints: () => ({}),
});
