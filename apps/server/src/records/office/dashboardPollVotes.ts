/** Collection `dashboard_poll_votes`: one row a person and poll. Only counts ever leave the API. */
import type { PersonType } from "@quorvex/contracts/account";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * A vote and its poll are tied only by `pollId` and the option keys: the schema does not look the
 * poll up, so the code that writes a vote must check the keys itself.
 */
export interface DashboardPollVote {
  pollId: Types.ObjectId;
  voterId: Types.ObjectId;
  voterType: PersonType | null;
  optionKeys: string[];
}

const id = { type: Schema.Types.ObjectId, required: true };

const schema = recordSchema<DashboardPollVote>(
  {
    pollId: id,
    voterId: id,
    voterType: { type: String, enum: ["agent", "employer", "team", null], default: null },
    optionKeys: { type: [String], default: [] },
  },
  { timestamps: true, collection: "dashboard_poll_votes" },
);

// One row for each voter and poll. A second insert for the same pair fails with a duplicate key
// error, so a changed vote has to update the existing row.
schema.index({ pollId: 1, voterId: 1 }, { unique: true });
schema.index({ pollId: 1 });

export const DashboardPollVotes = mongoose.model("DashboardPollVote", schema);
