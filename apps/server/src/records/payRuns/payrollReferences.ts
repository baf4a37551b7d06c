/** Collection `hmrc`: which fields a row of the pay-run wizard has. Written once, by the seed of a fresh database. */
import type { PayrollReference } from "@quorvex/contracts/payrollReference";
import mongoose, { Schema } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

const free = { type: Schema.Types.Mixed, required: true };
const now = { type: Date, default: Date.now };

const schema = recordSchema<PayrollReference>(
  { payrollFields: free, fps: free, createdAt: now, updatedAt: now },
  // `minimize: false` keeps empty objects.
  { collection: "hmrc", minimize: false, versionKey: false },
);

export const PayrollReferences = mongoose.model("HMRC", schema);
