/** Collection `announcement_reads`: one row a person and announcement. The admin panel counts them. */
import type { PersonType } from "@quorvex/contracts/account";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface AnnouncementRead {
  announcementId: Types.ObjectId;
  userId: Types.ObjectId;
  role: PersonType | null;
  tenantId: Types.ObjectId | null;
  /** The first read mark. */
  readAt: Date;
}

const { ObjectId } = Schema.Types;

/**
 * `enum` lists null because `role` may be null. There are no timestamps, so `readAt` is the only
 * time a row holds.
 */
const schema = recordSchema<AnnouncementRead>(
  {
    announcementId: { type: ObjectId, required: true },
    userId: { type: ObjectId, required: true },
    role: { type: String, enum: ["agent", "employer", "team", null], default: null },
    tenantId: { type: ObjectId, default: null },
    readAt: { type: Date, default: Date.now },
  },
  { collection: "announcement_reads" },
);

// A person who marks an announcement again can't add a second row, so the number of rows for an
// announcement is the number of its readers.
schema.index({ announcementId: 1, userId: 1 }, { unique: true });
schema.index({ userId: 1, readAt: -1 });

export const AnnouncementReads = mongoose.model("AnnouncementRead", schema);
