/** Collection `announcements`. Written by the admin panel; the main API only reads it. */
import type { PersonType } from "@quorvex/contracts/account";
import { ANNOUNCEMENT_LIMITS } from "@quorvex/contracts/api/admin/announcements";
import { ANNOUNCEMENT_LEVELS, type AnnouncementLevel } from "@quorvex/contracts/api/announcements";
import { MAX_LINK_LENGTH } from "@quorvex/rules/links/safeLink";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * `kind` decides which other field counts: "all" uses neither, "agent" uses `agentId` and "role"
 * uses `role`, as in `{ kind: "role", role: "employer" }`. The schema doesn't check the pair, so
 * whoever writes a target must set both.
 */
export interface AnnouncementTarget<Id = Types.ObjectId> {
  kind: "all" | "agent" | "role";
  /** With "agent": the account whose owner and team members are the audience. */
  agentId?: Id | null;
  role?: PersonType | null;
}

export interface Announcement {
  _id: Types.ObjectId;
  title: string;
  body: string;
  level: AnnouncementLevel;
  target: AnnouncementTarget;
  link: string | null;
  /**
   * Null means no end. No index deletes expired rows, so a reader has to compare this with the
   * current time.
   */
  expiresAt: Date | null;
  /** The administrator. */
  createdBy: Types.ObjectId | null;
  /**
   * Null until it is cancelled. The row stays, so readers must filter on this.
   */
  cancelledAt: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

const noId = { type: Schema.Types.ObjectId, default: null };

const schema = recordSchema<Announcement>(
  {
    title: { type: String, required: true, trim: true, maxlength: ANNOUNCEMENT_LIMITS.title },
    body: { type: String, default: "", trim: true, maxlength: ANNOUNCEMENT_LIMITS.body },
    level: { type: String, enum: ANNOUNCEMENT_LEVELS, default: "info" },
    target: {
      kind: { type: String, enum: ["all", "agent", "role"], required: true },
      agentId: noId,
      role: { type: String, enum: ["agent", "employer", "team", null], default: null },
    },
    link: { type: String, default: null, maxlength: MAX_LINK_LENGTH },
    expiresAt: { type: Date, default: null },
    createdBy: noId,
    cancelledAt: { type: Date, default: null },
  },
  { timestamps: true, collection: "announcements" },
);

// Serves the announcements that aren't cancelled, newest first: `cancelledAt: null` is an equality
// match, after which the entries are already in order of `createdAt`.
schema.index({ cancelledAt: 1, createdAt: -1 });
schema.index({ "target.agentId": 1, createdAt: -1 });

export const Announcements = mongoose.model("Announcement", schema);
