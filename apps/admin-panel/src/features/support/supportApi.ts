import { adminSupportApi as api } from "@quorvex/contracts/api/admin/support";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

export const { useGetSupportSummaryQuery } = baseApi
  .enhanceEndpoints({ addTagTypes: ["Support"] })
  .injectEndpoints({
    endpoints: (build) => ({
      getSupportSummary: build.query({
        ...endpoint(api.summary),
        providesTags: [{ type: "Support", id: "SUMMARY" }],
      }),
    }),
  });
