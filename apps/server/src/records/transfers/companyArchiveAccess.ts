/** Collection `companyarchiveaccess`: a previous agent's read-only access to its own period of a company. */
import type { CompanySnapshot } from "@quorvex/contracts/api/companyArchive";
import type { Day } from "@quorvex/contracts/payPeriod";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface ArchiveAccess {
  _id: Types.ObjectId;
  companyId: Types.ObjectId;
  /** The previous agent. */
  agentId: Types.ObjectId;
  transferId: Types.ObjectId;
  /** The agent's period, both ends included. `from` is null if the agent had the company from its start. */
  from: Date | null;
  upTo: Date;
  /** The last London day of access. */
  until: Day;
  /** Set while the company is back with this agent. */
  pausedAt: Date | null;
  snapshot?: CompanySnapshot;
  /** Final, unlike a pause. */
  revokedAt: Date | null;
  revokedBy: Types.ObjectId | null;
  revokedByType: "director" | "admin" | "system" | null;
}

const { ObjectId, Mixed } = Schema.Types;
const noDate = { type: Date, default: null };

const schema = recordSchema<ArchiveAccess>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true, index: true },
    agentId: { type: ObjectId, ref: "Users", required: true },
    transferId: { type: ObjectId, ref: "CompanyTransfer", required: true, unique: true },
    from: noDate,
    upTo: { type: Date, required: true },
    until: { type: String, required: true },
    pausedAt: noDate,
    snapshot: Mixed,
    revokedAt: noDate,
    revokedBy: { type: ObjectId, default: null },
    revokedByType: { type: String, enum: ["director", "admin", "system", null], default: null },
  },
  { timestamps: true, collection: "companyarchiveaccess" },
);

schema.index({ agentId: 1, companyId: 1 });

export const CompanyArchiveAccess = mongoose.model("CompanyArchiveAccess", schema);
