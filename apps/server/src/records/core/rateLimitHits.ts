/** Collection `ratelimithits`: rate limiter counts shared by all processes. Written by `core/access`. */
import mongoose from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface RateLimitHit {
  /** The limiter's prefix and the client's key, joined by ":". */
  _id: string;
  hits: number;
  /** The end of the window, when the row expires. */
  resetAt: Date;
  /** Whose sign-ins they were, for the limits of an address. */
  accounts?: string[];
}

const schema = recordSchema<RateLimitHit>(
  {
    _id: String,
    hits: { type: Number, default: 0 },
    resetAt: { type: Date, required: true },
    accounts: { type: [String], default: undefined },
  },
  { collection: "ratelimithits", versionKey: false },
);

schema.index({ resetAt: 1 }, { expireAfterSeconds: 0 });

export const RateLimitHits = mongoose.model("RateLimitHit", schema);
