/** Messages from the platform's administrators to the desktop's users. */
import { route, type Success } from "./route.ts";

/** "info" shows in the bell, "important" also as a system notification, "urgent" also as a strip. */
export const ANNOUNCEMENT_LEVELS = ["info", "important", "urgent"] as const;
export type AnnouncementLevel = (typeof ANNOUNCEMENT_LEVELS)[number];

export interface AnnouncementView {
  id: string;
  title: string;
  /** Plain text. */
  body: string;
  level: AnnouncementLevel;
  /** A desktop path or an https address. */
  link: string | null;
  createdAt: string | null;
  expiresAt: string | null;
  read: boolean;
}

export const announcementsApi = {
  list: route("GET", "/announcements").typed<{
    response: Success<{ items: AnnouncementView[] }>;
  }>(),
  read: route("POST", "/announcements/:id/read").typed<{ response: Success<{ read: true }> }>(),
};
