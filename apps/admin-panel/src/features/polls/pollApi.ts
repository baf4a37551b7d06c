/*
 * Registers the poll endpoints on the shared `baseApi` and exports their hooks. Creating or
 * closing a poll invalidates the "Poll" tag that the list provides, so a list in use reloads with
 * the server's state.
 */
import { adminPollsApi as api, type PollInput } from "@quorvex/contracts/api/admin/polls";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

export const { useGetPollsQuery, useCreatePollMutation, useClosePollMutation } =
  baseApi.injectEndpoints({
    endpoints: (build) => ({
      getPolls: build.query({ ...endpoint(api.list), providesTags: ["Poll"] }),
      createPoll: build.mutation({
        ...endpoint(api.create, (body: PollInput) => ({ body })),
        invalidatesTags: ["Poll"],
      }),
      closePoll: build.mutation({
        ...endpoint(api.close, (id: string) => ({ params: { id } })),
        invalidatesTags: ["Poll"],
      }),
    }),
  });
