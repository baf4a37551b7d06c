/*
 * Adds the transfer queries and mutations to the panel's shared API and exports their hooks.
 * Queries provide the "Transfer" tag and both mutations invalidate it, so any action or ban makes
 * the mounted pages load again.
 */
import {
  adminTransfersApi as api,
  type TransferAction,
} from "@quorvex/contracts/api/admin/transfers";
import { pathOf, type Success } from "@quorvex/contracts/api/route";
import type { AdminTransferQuery } from "@quorvex/contracts/api/transferCasework";
import type { AdminTransferDetail } from "@quorvex/contracts/companyTransferViews";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

/** The reason, and the action's further field under its name. */
export type ActionFields = { reason: string } & Record<string, string | number>;

export const {
  useGetTransferStatsQuery,
  useGetTransfersQuery,
  useGetTransferQuery,
  useTransferActionMutation,
  useBanAgentMutation,
} = baseApi.enhanceEndpoints({ addTagTypes: ["Transfer"] }).injectEndpoints({
  endpoints: (build) => ({
    getTransferStats: build.query({ ...endpoint(api.stats), providesTags: ["Transfer"] }),
    getTransfers: build.query({
      // The filters come from the address as texts; the main API ignores what it doesn't know.
      ...endpoint(api.list, (query: Partial<Record<keyof AdminTransferQuery, string>>) => ({
        query: query as AdminTransferQuery,
      })),
      providesTags: ["Transfer"],
    }),
    getTransfer: build.query({
      ...endpoint(api.get, (id: string) => ({ params: { id } })),
      // Tagged by id, yet still refreshed by the mutations: invalidating the bare type matches
      // every id of that type.
      providesTags: (_transfer, _error, id) => [{ type: "Transfer", id }],
    }),
    transferAction: build.mutation({
      // The route depends on the action, so the request is put together here: the action's name
      // picks both method and path from the contract. The fields go as the body unchanged, the
      // reason beside the action's own value.
      query: ({
        id,
        action,
        fields,
      }: {
        id: string;
        action: TransferAction;
        fields: ActionFields;
      }) => ({
        method: api[action].method,
        url: pathOf(api[action], { id }),
        body: fields,
      }),
      // Takes the transfer out of the answer's data, so that callers don't handle the envelope.
      transformResponse: (answer: Success<AdminTransferDetail>) => answer.data,
      invalidatesTags: ["Transfer"],
    }),
    banAgent: build.mutation({
      ...endpoint(
        api.ban,
        ({ agentId, ...body }: { agentId: string; reason: string; days: number }) => ({
          params: { agentId },
          body,
        }),
      ),
      invalidatesTags: ["Transfer"],
    }),
  }),
});
