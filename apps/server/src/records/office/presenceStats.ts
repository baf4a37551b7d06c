/** Collection `admin_presence_stats`: who was connected, one record a five-minute slot, for the admin panel. */
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

const KEPT_SECONDS = 35 * 86_400;

export interface PresenceStat<Id = Types.ObjectId> {
  /** The start of the slot. */
  at: Date;
  agents: number;
  employers: number;
  /** Team members. */
  managers: number;
  sockets: number;
  byTenant: { tenantId: Id; owner: boolean; managers: number }[];
}

const count = { type: Number, default: 0 };

const schema = recordSchema<PresenceStat>(
  {
    at: { type: Date, required: true },
    agents: count,
    employers: count,
    managers: count,
    sockets: count,
    byTenant: {
      type: [subRecord({ tenantId: Schema.Types.ObjectId, owner: Boolean, managers: Number })],
      default: [],
    },
  },
  { collection: "admin_presence_stats", versionKey: false },
);

schema.index({ at: 1 }, { expireAfterSeconds: KEPT_SECONDS });

export const AdminPresenceStats = mongoose.model("AdminPresenceStat", schema);
