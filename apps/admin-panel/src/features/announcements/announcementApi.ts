/*
 * Adds listing, creating and cancelling announcements to the shared API and exports their hooks.
 * The list provides the Announcement tag and both mutations invalidate it, so a mounted list
 * refetches after a successful change without the caller asking.
 */
import {
  adminAnnouncementsApi as api,
  type AnnouncementInput,
} from "@quorvex/contracts/api/admin/announcements";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";

export const {
  useGetAnnouncementsQuery,
  useCreateAnnouncementMutation,
  useCancelAnnouncementMutation,
} = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getAnnouncements: build.query({ ...endpoint(api.list), providesTags: ["Announcement"] }),
    createAnnouncement: build.mutation({
      ...endpoint(api.create, (body: AnnouncementInput) => ({ body })),
      invalidatesTags: ["Announcement"],
    }),
    cancelAnnouncement: build.mutation({
      ...endpoint(api.cancel, (id: string) => ({ params: { id } })),
      invalidatesTags: ["Announcement"],
    }),
  }),
});
