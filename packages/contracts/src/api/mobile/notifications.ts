/** The phone's inbox. The service stores no texts: the app builds them from `type`. */
import type { LinkKind } from "../../phoneAccess.ts";
import type { NotificationRefKind, PhoneNotificationType } from "../../phoneEvents.ts";
import { route, type Success } from "../route.ts";
import type { Done } from "./shared.ts";

export interface NotificationItem {
  id: string;
  type: PhoneNotificationType;
  role: LinkKind | null;
  linkId: string | null;
  refKind: NotificationRefKind | null;
  refId: string | null;
  params: Record<string, string | number> | null;
  important: boolean;
  readAt: string | null;
  createdAt: string;
}

export interface NotificationPage {
  /** Newest first. */
  items: NotificationItem[];
  nextCursor: string | null;
  /** In the whole inbox. */
  unread: number;
}

export const mobileNotificationsApi = {
  getNotifications: route("GET", "/v1/notifications").typed<{
    query: { cursor?: string; limit?: number };
    response: Success<NotificationPage>;
  }>(),
  /** Send either `all: true` or `ids`. */
  markRead: route("POST", "/v1/notifications/read").typed<{
    body: { all?: boolean; ids?: string[] };
    response: Done;
  }>(),
};
