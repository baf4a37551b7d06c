/** Collection `storagestats`: running totals of stored bytes, changed only by atomic increments. */
import { FOLDER_POOLS, type StorageStatsRow } from "@quorvex/contracts/file";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export type StatsRow = StorageStatsRow<Types.ObjectId, Date>;

const { ObjectId } = Schema.Types;
const zero = { type: Number, default: 0 };
const usage = { bytes: zero, count: zero };

/**
 * `byPool` has a fixed key for each entry of `FOLDER_POOLS`, so a new pool gets its zero counters
 * from here. `byMime` is a list because a MIME type can contain dots: as a key,
 * "application/vnd.ms-excel" would be read as a nested path in an update.
 */
const schema = recordSchema<StatsRow>(
  {
    agentId: { type: ObjectId, ref: "Users", required: true, index: true },
    scope: { type: String, enum: ["agent", "manager"], required: true },
    scopeId: { type: ObjectId, required: true },
    totalBytes: zero,
    totalCount: zero,
    lastUpdatedAt: { type: Date, default: Date.now },
    byPool: Object.fromEntries(FOLDER_POOLS.map((pool) => [pool, usage])),
    byMime: [subRecord({ mime: { type: String, required: true }, ...usage })],
    totalDownloads: zero,
    downloadsLast30d: zero,
  },
  { timestamps: true, collection: "storagestats" },
);

// Keeps one row of totals for each scope. If two processes create the same row at once, one gets a
// duplicate key error, so the bytes are never split between two rows.
schema.index({ agentId: 1, scope: 1, scopeId: 1 }, { unique: true });

export const StorageStats = mongoose.model("StorageStats", schema);
