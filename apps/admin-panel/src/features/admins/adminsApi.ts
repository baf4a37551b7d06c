import {
  type AdminChanges,
  adminsApi as api,
  type NewAdmin,
} from "@quorvex/contracts/api/admin/admins";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

export const {
  useGetAdminsQuery,
  useCreateAdminMutation,
  useUpdateAdminMutation,
  useResetAdminPasswordMutation,
  useDeleteAdminMutation,
} = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getAdmins: build.query({ ...endpoint(api.list), providesTags: ["Admin"] }),
    createAdmin: build.mutation({
      ...endpoint(api.create, (body: NewAdmin) => ({ body })),
      invalidatesTags: ["Admin"],
    }),
    updateAdmin: build.mutation({
      ...endpoint(api.update, ({ id, ...body }: AdminChanges & { id: string }) => ({
        params: { id },
        body,
      })),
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
