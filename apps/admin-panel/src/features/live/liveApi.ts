import { adminLiveApi as api } from "@quorvex/contracts/api/admin/live";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

export const { useGetLiveSummaryQuery } = baseApi.injectEndpoints({
  endpoints: (build) => ({ getLiveSummary: build.query(endpoint(api.summary)) }),
});
