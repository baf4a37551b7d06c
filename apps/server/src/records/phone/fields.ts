/** Field definitions that several records of the phone app share. */
import { Schema } from "mongoose";

export const DAY_S = 86_400;

export const optionalId = Schema.Types.ObjectId;
export const requiredId = { type: Schema.Types.ObjectId, required: true } as const;
/** Loaded only if the query selects it: `.select("+passwordHash")`. */
export const hiddenText = { type: String, select: false } as const;

/** The wrong answers given to an invitation or to a discovered job. */
export interface Attempts {
  failCount: number;
  windowStart?: Date | null;
  lockedUntil?: Date | null;
  /** Each lock lasts twice as long as the one before. */
  lockCount: number;
}

export const attemptFields = {
  failCount: { type: Number, default: 0 },
  windowStart: { type: Date, default: null },
  lockedUntil: { type: Date, default: null },
  lockCount: { type: Number, default: 0 },
} as const;
