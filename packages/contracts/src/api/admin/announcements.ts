/** Messages from the administrators to the desktop's users. A sent one can only be cancelled. */
import type { PersonType } from "../../account.ts";
import type { AnnouncementLevel } from "../announcements.ts";
import { route, type Success } from "../route.ts";

export const ANNOUNCEMENT_LIMITS = { title: 120, body: 2_000 } as const;

export interface TargetInput {
  kind: "all" | "agent" | "role";
  /** With "agent": the account's owner. Its team members are addressed too. */
  agentId?: string | null;
  role?: PersonType | null;
}

export interface AnnouncementInput {
  title: string;
  /** Plain text. */
  body?: string | null;
  level: AnnouncementLevel;
  target: TargetInput;
  /** A desktop path or an https address. */
  link?: string | null;
  expiresAt?: string | null;
}

export interface StoredAnnouncement {
  _id: string;
  title: string;
  body: string;
  level: AnnouncementLevel;
  target: TargetInput;
  link: string | null;
  expiresAt: string | null;
  createdBy: string | null;
  cancelledAt: string | null;
  createdAt: string;
  updatedAt: string;
}

export type AnnouncementState = "open" | "ended" | "cancelled";

export interface ListedAnnouncement extends StoredAnnouncement {
  /** The name of the account's own company; null for the other targets. */
  targetName: string | null;
  state: AnnouncementState;
  read: number;
  /** The people of the target who can sign in now. */
  audience: number;
  /** From 0 to 1. */
  readRate: number;
}

export const adminAnnouncementsApi = {
  list: route("GET", "/announcements").typed<{
    query: { limit?: number };
    response: Success<ListedAnnouncement[]>;
  }>(),
  /** `live` is false when connected desktops could not be signalled. */
  create: route("POST", "/announcements").typed<{
    body: AnnouncementInput;
    response: Success<StoredAnnouncement & { live: boolean }>;
  }>(),
  cancel: route("POST", "/announcements/:id/cancel").typed<{
    response: Success<StoredAnnouncement>;
  }>(),
};
