/*
 * Adds the sign-in calls to the shared `baseApi`, so their state lives under the store's `api`
 * reducer and is emptied with it when the signed-in administrator changes.
 */
import { adminAuthApi as api } from "@quorvex/contracts/api/admin/auth";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../api/baseApi.ts";
import { endpoint } from "../api/endpoint.ts";

export const authApi = baseApi.injectEndpoints({
  endpoints: (build) => ({
    login: build.mutation(endpoint(api.login, (body: BodyOf<typeof api.login>) => ({ body }))),
    logout: build.mutation(endpoint(api.logout)),
    me: build.query({ ...endpoint(api.me), providesTags: ["Me"] }),
    changePassword: build.mutation(
      endpoint(api.changePassword, (body: BodyOf<typeof api.changePassword>) => ({ body })),
    ),
  }),
});

/**
 * `me` is a query, reachable through `authApi.endpoints.me`.
 */
export const { useLoginMutation, useLogoutMutation, useChangePasswordMutation } = authApi;
