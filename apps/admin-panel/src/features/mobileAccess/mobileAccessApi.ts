import { adminMobileAccessApi as api } from "@quorvex/contracts/api/admin/mobileAccess";
import { pathOf, type QueryOf } from "@quorvex/contracts/api/route";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";
import { errorText } from "../../shared/api/failure.ts";

export type AccountAction = "signOutAll" | "suspend" | "unlock";

const byLink = (linkId: string) => ({ params: { linkId } });

export const {
  useGetPendingOwnersQuery,
  useApproveOwnerMutation,
  useRejectOwnerMutation,
  useFindAccountQuery,
  useAccountActionMutation,
} = baseApi.enhanceEndpoints({ addTagTypes: ["MobileOwner", "MobileAccount"] }).injectEndpoints({
  endpoints: (build) => ({
    getPendingOwners: build.query({
      ...endpoint(api.listPending, (query: QueryOf<typeof api.listPending>) => ({ query })),
      providesTags: ["MobileOwner"],
    }),
    approveOwner: build.mutation({
      ...endpoint(api.approve, byLink),
      invalidatesTags: ["MobileOwner"],
    }),
    rejectOwner: build.mutation({
      ...endpoint(api.reject, byLink),
      invalidatesTags: ["MobileOwner"],
    }),
    findAccount: build.query({
      ...endpoint(api.findAccount, (email: string) => ({ query: { email } })),
      providesTags: (account) => [{ type: "MobileAccount", id: account?.id }],
    }),
    accountAction: build.mutation({
      query: ({ accountId, action }: { accountId: string; action: AccountAction }) => ({
        method: api[action].method,
        url: pathOf(api[action], { accountId }),
      }),
      invalidatesTags: ["MobileAccount"],
    }),
  }),
});

/** The envelope's message, else the message of an answer that has no envelope. */
export function failureText(error: unknown): string {
  const body = (error as { data?: { message?: string } | null }).data;
  return errorText(error, body?.message || "Something went wrong");
}
