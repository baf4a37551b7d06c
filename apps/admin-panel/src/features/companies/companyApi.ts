/*
 * Adds the company endpoints to the shared API slice, with paths and types taken from the
 * contract. Both queries carry Company tags, so a status change refetches whichever of them is in
 * use.
 */
import {
  type AccountQuery,
  type AccountSwitch,
  adminCompaniesApi as api,
} from "@quorvex/contracts/api/admin/companies";
import type { ResponseOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

const byId = (id: string) => ({ params: { id } });

const companyApi = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getCompanies: build.query({
      query: endpoint(api.list, (query: AccountQuery) => ({ query })).query,
      // Renames data to items, so that the rows aren't confused with the query's own data field.
      transformResponse: ({ data, meta }: ResponseOf<typeof api.list>) => ({ items: data, meta }),
      providesTags: ["Company"],
    }),
    getCompany: build.query({
      ...endpoint(api.getOne, byId),
      // Tagged by id, yet still refetched after a status change, because invalidating the bare
      // "Company" type matches every id.
      providesTags: (_detail, _error, id) => [{ type: "Company", id }],
    }),
    setCompanyStatus: build.mutation({
      ...endpoint(api.setStatus, ({ id, status }: { id: string; status: AccountSwitch }) => ({
        params: { id },
        body: { status },
      })),
      invalidatesTags: ["Company"],
    }),
    resetCompanyPassword: build.mutation(endpoint(api.resetPassword, byId)),
  }),
});

export const { useGetCompaniesQuery, useGetCompanyQuery, useSetCompanyStatusMutation } = companyApi;

/** Dispatch it. It isn't tracked, so that the temporary password never enters the cache. */
export function resetCompanyPassword(id: string) {
  return companyApi.endpoints.resetCompanyPassword.initiate(id, { track: false });
}
