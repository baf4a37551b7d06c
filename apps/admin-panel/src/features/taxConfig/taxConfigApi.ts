/*
 * Adds the tax year endpoints to the admin panel's shared API and exports React hooks for them.
 * Each definition spreads a route from the contracts, together with a function that splits the
 * hook's argument into `params`, `query` or `body`. Queries label their cached results with
 * `TaxYear` tags. A mutation that names the tag makes RTK Query refetch the matching results still
 * in use and drop the others.
 */
import {
  type TaxYearChanges,
  taxYearsApi as api,
  type TaxYearView,
} from "@quorvex/contracts/api/admin/taxYears";
import type { BodyOf, QueryOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

/**
 * `void` lets the list be asked for without an argument; spreading `undefined` then gives an empty
 * query.
 */
type Filter = QueryOf<typeof api.list> | void;

const byId = (id: string) => ({ params: { id } });
/** The bare tag refreshes the list, every loaded document and every preview. */
const invalidatesTags = ["TaxYear"] as const;

const taxConfigApi = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getTaxYears: build.query<TaxYearView[], Filter>({
      ...endpoint(api.list, (query: Filter) => ({ query: { ...query } })),
      providesTags: ["TaxYear"],
    }),
    getTaxYear: build.query({
      ...endpoint(api.get, byId),
      providesTags: (_result, _error, id) => [{ type: "TaxYear", id }],
    }),
    getTaxYearPreview: build.query({
      ...endpoint(api.preview, byId),
      // The prefix keeps the two results of one document apart: for the id "7" the document is
      // tagged `7` and its preview `preview-7`.
      providesTags: (_result, _error, id) => [{ type: "TaxYear", id: `preview-${id}` }],
    }),
    /** Not cached: each save asks for its own. */
    previewTaxYearChanges: build.mutation({
      ...endpoint(api.previewChanges, ({ id, ...body }: TaxYearChanges & { id: string }) => ({
        params: { id },
        body,
      })),
    }),
    createTaxYear: build.mutation({
      ...endpoint(api.create, (body: BodyOf<typeof api.create>) => ({ body })),
      invalidatesTags,
    }),
    updateTaxYear: build.mutation({
      ...endpoint(api.update, ({ id, ...body }: TaxYearChanges & { id: string }) => ({
        params: { id },
        body,
      })),
      invalidatesTags,
    }),
    publishTaxYear: build.mutation({ ...endpoint(api.publish, byId), invalidatesTags }),
    cloneTaxYear: build.mutation({
      ...endpoint(api.clone, (body: BodyOf<typeof api.clone>) => ({ body })),
      invalidatesTags,
    }),
    archiveTaxYear: build.mutation({ ...endpoint(api.archive, byId), invalidatesTags }),
  }),
});

export const {
  useGetTaxYearsQuery,
  useGetTaxYearQuery,
  useGetTaxYearPreviewQuery,
  usePreviewTaxYearChangesMutation,
  useUpdateTaxYearMutation,
  usePublishTaxYearMutation,
  useCloneTaxYearMutation,
} = taxConfigApi;
