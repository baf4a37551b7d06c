/** Collection `dashboard_polls`. Written by the admin panel; a poll stays after it ends, for its results. */
import { POLL_LIMITS } from "@quorvex/contracts/api/admin/polls";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export interface DashboardPoll {
  _id: Types.ObjectId;
  question: string;
  /** A vote holds the `key`. */
  options: { key: string; label: string }[];
  active: boolean;
  multi: boolean;
  /**
   * Null means the poll has no end date. No index expires records by this field, so passing the
   * date deletes nothing.
   */
  expiresAt: Date | null;
  /** The administrator. */
  createdBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

/**
 * Trimming runs before the `required` check, so a question of three spaces becomes "" and is
 * refused.
 */
const text = (maxlength: number) => ({ type: String, required: true, trim: true, maxlength });

/**
 * Votes store option keys, not labels. A label can be reworded freely, but changing a key cuts its
 * earlier votes off from the option.
 */
const schema = recordSchema<DashboardPoll>(
  {
    question: text(POLL_LIMITS.question),
    options: {
      type: [subRecord({ key: text(POLL_LIMITS.key), label: text(POLL_LIMITS.label) })],
      default: [],
    },
    active: { type: Boolean, default: true },
    multi: { type: Boolean, default: false },
    expiresAt: { type: Date, default: null },
    createdBy: { type: Schema.Types.ObjectId, default: null },
  },
  { timestamps: true, collection: "dashboard_polls" },
);

// Finds the active polls with the newest first, without a sort in memory.
schema.index({ active: 1, createdAt: -1 });

export const DashboardPolls = mongoose.model("DashboardPoll", schema);
