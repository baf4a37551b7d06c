/*
 * Registers the news endpoints on the shared `baseApi` and exports their React hooks. The query
 * provides the "News" tag and the mutations invalidate it, so a list in use is fetched again after
 * a change. Updating and archiving also run `showSaved`, which puts the saved item into the cached
 * list.
 */
import {
  adminNewsApi as api,
  type NewsInput,
  type StoredNews,
} from "@quorvex/contracts/api/admin/news";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";
import { onSaved, replacedBy } from "../../shared/api/savedRecord.ts";

type Edit = BodyOf<typeof api.update> & { id: string };

/**
 * Injected before the mutations because `showSaved` needs an api whose types already know
 * `getNews`.
 */
const listApi = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getNews: build.query({ ...endpoint(api.list), providesTags: ["News"] }),
  }),
});

/**
 * The `undefined` argument selects the cache entry, so it must equal what callers pass to
 * `useGetNewsQuery`.
 */
const showSaved = onSaved((saved: StoredNews) =>
  listApi.util.updateQueryData("getNews", undefined, replacedBy(saved)),
);

export const { useGetNewsQuery } = listApi;

export const { useCreateNewsMutation, useUpdateNewsMutation, useArchiveNewsMutation } =
  listApi.injectEndpoints({
    endpoints: (build) => ({
      createNews: build.mutation({
        ...endpoint(api.create, (body: NewsInput) => ({ body })),
        invalidatesTags: ["News"],
      }),
      updateNews: build.mutation({
        ...endpoint(api.update, ({ id, ...body }: Edit) => ({ params: { id }, body })),
        onQueryStarted: showSaved,
        invalidatesTags: ["News"],
      }),
      archiveNews: build.mutation({
        ...endpoint(api.archive, (id: string) => ({ params: { id } })),
        onQueryStarted: showSaved,
        invalidatesTags: ["News"],
      }),
    }),
  });
