/** Collection `keptpayruns`: the entered amounts of discarded runs that are being made again. Written by `payRuns`. */
import type { KeptPayRun as KeptFields } from "@quorvex/contracts/keptPayRun";
import type { Payroll } from "@quorvex/contracts/payroll";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * The contract's `_id` and `createdAt` are left out and declared again with the types the database
 * holds.
 */
export interface KeptPayRun extends Omit<KeptFields, "_id" | "createdAt"> {
  _id: Types.ObjectId;
  company: Types.ObjectId;
  /** The payslips were held back until payday. */
  publishHold?: Payroll["publishHold"];
  createdAt: Date;
  expiresAt: Date;
}

const { ObjectId, Mixed } = Schema.Types;
const KEPT_MS = 60 * 86_400_000;

/**
 * Declaring `_id` turns off Mongoose's automatic id, so the writer must supply one, and a second
 * record with the same id is refused. `minimize: false` keeps empty objects inside the amounts.
 */
const schema = recordSchema<KeptPayRun>(
  {
    _id: { type: ObjectId, required: true },
    company: { type: ObjectId, ref: "Companies", required: true },
    payDate: { type: String, required: true },
    finalSubmissionChoice: { type: String, enum: ["none", "year", "ceased"], default: "none" },
    payments: { type: [Mixed], required: true } as never,
    imports: { type: [Mixed], required: true } as never,
    publishHold: Mixed,
    expiresAt: { type: Date, default: () => new Date(Date.now() + KEPT_MS) },
  },
  {
    timestamps: { updatedAt: false },
    collection: "keptpayruns",
    versionKey: false,
    minimize: false,
  },
);

schema.index({ company: 1, createdAt: -1 });
// Zero seconds means a record expires at its own `expiresAt`: one made on 1 March goes on 30
// April, 60 days later, at MongoDB's next cleanup pass. Changing `KEPT_MS` affects new records
// only.
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const KeptPayRuns = mongoose.model("KeptPayRun", schema);
