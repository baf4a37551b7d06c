/** Collection `ratelimithits`: the limiters' counts that all processes share. Written by the access room. */
import mongoose, { Schema } from "mongoose";

export interface RateLimitHit {
  /** The limiter's prefix, ":" and whom it counts. */
  _id: string;
  hits: number;
  /** When the window ends, and with it the row. */
  resetAt: Date;
}

const schema = new Schema<RateLimitHit>(
  {
    _id: String,
    hits: { type: Number, default: 0 },
    resetAt: { type: Date, required: true },
  },
  { collection: "ratelimithits", versionKey: false },
);

schema.index({ resetAt: 1 }, { expireAfterSeconds: 0 });

export const RateLimitHits = mongoose.model("RateLimitHit", schema);
