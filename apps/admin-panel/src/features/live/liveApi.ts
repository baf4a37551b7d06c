/*
 * Adds the live endpoints to the shared `baseApi` and exports their hooks. The contract describes
 * the requests; just the arguments are mapped here, a tenant id to a route parameter and a range
 * to the query string.
 */
import { adminLiveApi as api, type HistoryRange } from "@quorvex/contracts/api/admin/live";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

/** Also reads again when a page opens, since a cached answer would show who was online earlier. */
export const POLL = { pollingInterval: 10_000, refetchOnMountOrArgChange: true };

/**
 * RTK Query derives these names from the endpoint names, so both must change together.
 */
export const {
  useGetLiveSummaryQuery,
  useGetLiveTenantsQuery,
  useGetLiveTenantQuery,
  useGetLiveHistoryQuery,
  useGetLiveSystemQuery,
} = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getLiveSummary: build.query(endpoint(api.summary)),
    getLiveTenants: build.query(endpoint(api.tenants)),
    getLiveTenant: build.query(endpoint(api.tenant, (id: string) => ({ params: { id } }))),
    getLiveHistory: build.query(
      endpoint(api.history, (range: HistoryRange) => ({ query: { range } })),
    ),
    getLiveSystem: build.query(endpoint(api.system)),
  }),
});
