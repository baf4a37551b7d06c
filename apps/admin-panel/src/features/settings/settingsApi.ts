/*
 * Registers the settings endpoints on the shared `baseApi`. A successful upsert invalidates the
 * "Setting" tag, so the list in use is fetched again.
 */
import { adminSettingsApi as api } from "@quorvex/contracts/api/admin/settings";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

/**
 * One flat argument for callers; the endpoint moves `key` into the path and sends the rest as the
 * body.
 */
type Upsert = BodyOf<typeof api.upsert> & { key: string };

export const { useGetSettingsQuery, useUpsertSettingMutation } = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getSettings: build.query({ ...endpoint(api.list), providesTags: ["Setting"] }),
    upsertSetting: build.mutation({
      ...endpoint(api.upsert, ({ key, ...body }: Upsert) => ({ params: { key }, body })),
      invalidatesTags: ["Setting"],
    }),
  }),
});
