import {
  type AdminChanges,
  adminsApi as api,
  type NewAdmin,
} from "@quorvex/contracts/api/admin/admins";
import type { AdminView } from "@quorvex/contracts/api/admin/shared";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";
import { onSaved, replacedBy } from "../../shared/api/savedRecord.ts";

const listApi = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getAdmins: build.query({ ...endpoint(api.list), providesTags: ["Admin"] }),
  }),
});

const showSaved = onSaved((saved: AdminView) =>
  listApi.util.updateQueryData("getAdmins", undefined, replacedBy(saved)),
);

export const { useGetAdminsQuery } = listApi;

export const {
  useCreateAdminMutation,
  useUpdateAdminMutation,
  useResetAdminPasswordMutation,
  useDeleteAdminMutation,
} = listApi.injectEndpoints({
  endpoints: (build) => ({
    createAdmin: build.mutation({
      ...endpoint(api.create, (body: NewAdmin) => ({ body })),
      invalidatesTags: ["Admin"],
    }),
    updateAdmin: build.mutation({
      ...endpoint(api.update, ({ id, ...body }: AdminChanges & { id: string }) => ({
        params: { id },
        body,
      })),
      onQueryStarted: showSaved,
      invalidatesTags: ["Admin"],
    }),
    resetAdminPassword: build.mutation({
      ...endpoint(api.resetPassword, ({ id, ...body }: { id: string; password: string }) => ({
        params: { id },
        body,
      })),
      // A reset also ends a lock, which the list shows.
      invalidatesTags: ["Admin"],
    }),
    deleteAdmin: build.mutation({
      ...endpoint(api.remove, (id: string) => ({ params: { id } })),
      invalidatesTags: ["Admin"],
    }),
  }),
});
