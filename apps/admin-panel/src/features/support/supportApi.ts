/*
 * Defines the panel's support requests on top of the shared baseApi and exports their hooks. The
 * contract describes the routes, and endpoint turns them into definitions for the query library.
 * Tags tie them together: a mutation names what it has made stale, and queries in use that provide
 * those tags are fetched again.
 */
import { adminSupportApi as api, type TicketQuery } from "@quorvex/contracts/api/admin/support";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

/**
 * The route's body plus the ticket id. The mutations take the two apart again, so the id goes into
 * the path and not into the body.
 */
type Change<Name extends keyof typeof api> = BodyOf<(typeof api)[Name]> & { id: string };

/**
 * SUMMARY and LIST belong to no single ticket. With them, marking as seen refreshes both without
 * fetching the open ticket again.
 */
const SUMMARY = { type: "Support", id: "SUMMARY" } as const;
const LIST = { type: "Support", id: "LIST" } as const;

const byId = (id: string) => ({ params: { id } });

export const {
  useGetSupportSummaryQuery,
  useGetSupportTicketsQuery,
  useGetSupportTicketQuery,
  useGetSupportAssigneesQuery,
  useMarkSupportSeenMutation,
  useReplySupportTicketMutation,
  useSetSupportStatusMutation,
  useAssignSupportTicketMutation,
  useAddSupportNoteMutation,
} = baseApi.enhanceEndpoints({ addTagTypes: ["Support"] }).injectEndpoints({
  // The bare "Support" tag matches the summary, the list and each cached ticket. The assignees
  // carry no tag, so no mutation here refreshes them.
  endpoints: (build) => ({
    getSupportSummary: build.query({ ...endpoint(api.summary), providesTags: [SUMMARY] }),
    getSupportTickets: build.query({
      ...endpoint(api.list, (query: TicketQuery) => ({ query })),
      providesTags: [LIST],
    }),
    getSupportTicket: build.query({
      ...endpoint(api.get, byId),
      providesTags: (_detail, _error, id) => [{ type: "Support", id }],
    }),
    getSupportAssignees: build.query(endpoint(api.assignees)),
    markSupportSeen: build.mutation({
      ...endpoint(api.markSeen, byId),
      invalidatesTags: [SUMMARY, LIST],
    }),
    replySupportTicket: build.mutation({
      ...endpoint(api.reply, ({ id, ...body }: Change<"reply">) => ({ ...byId(id), body })),
      invalidatesTags: ["Support"],
    }),
    setSupportStatus: build.mutation({
      ...endpoint(api.setStatus, ({ id, ...body }: Change<"setStatus">) => ({ ...byId(id), body })),
      invalidatesTags: ["Support"],
    }),
    assignSupportTicket: build.mutation({
      ...endpoint(api.assign, ({ id, ...body }: Change<"assign">) => ({ ...byId(id), body })),
      invalidatesTags: ["Support"],
    }),
    addSupportNote: build.mutation({
      ...endpoint(api.addNote, ({ id, ...body }: Change<"addNote">) => ({ ...byId(id), body })),
      // A note makes only its own ticket stale; the list and the summary are left alone.
      invalidatesTags: (_note, _error, { id }) => [{ type: "Support", id }],
    }),
  }),
});
