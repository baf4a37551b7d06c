import { adminTransfersApi as api } from "@quorvex/contracts/api/admin/transfers";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

export const { useGetTransferStatsQuery } = baseApi
  .enhanceEndpoints({ addTagTypes: ["Transfer"] })
  .injectEndpoints({
    endpoints: (build) => ({
      getTransferStats: build.query({ ...endpoint(api.stats), providesTags: ["Transfer"] }),
    }),
  });
