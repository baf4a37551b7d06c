import { adminNewsApi as api, type NewsInput } from "@quorvex/contracts/api/admin/news";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

type Edit = NewsInput & { id: string };

export const {
  useGetNewsQuery,
  useCreateNewsMutation,
  useUpdateNewsMutation,
  useArchiveNewsMutation,
} = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getNews: build.query({ ...endpoint(api.list), providesTags: ["News"] }),
    createNews: build.mutation({
      ...endpoint(api.create, (body: NewsInput) => ({ body })),
      invalidatesTags: ["News"],
    }),
    updateNews: build.mutation({
      ...endpoint(api.update, ({ id, ...body }: Edit) => ({ params: { id }, body })),
      invalidatesTags: ["News"],
    }),
    archiveNews: build.mutation({
      ...endpoint(api.archive, (id: string) => ({ params: { id } })),
      invalidatesTags: ["News"],
    }),
  }),
});
