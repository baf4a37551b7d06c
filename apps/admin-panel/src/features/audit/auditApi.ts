/*
 * Adds the paged audit log query to the shared API and exports its hook. Page, limit and filter
 * travel as query parameters.
 */
import { auditLogsApi, type AuditQuery } from "@quorvex/contracts/api/admin/auditLogs";
import { baseApi } from "../../shared/api/baseApi.ts";
import { pagedEndpoint } from "../../shared/api/endpoint.ts";

export const { useGetAuditLogsQuery } = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getAuditLogs: build.query({
      ...pagedEndpoint(auditLogsApi.list, (query: AuditQuery) => ({ query })),
      providesTags: ["Audit"],
    }),
  }),
});
