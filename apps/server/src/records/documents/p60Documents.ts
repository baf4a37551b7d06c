/** Collection `p60documents`: the figures of each P60 as last issued. */
import type { P60Figures } from "@quorvex/contracts/p60";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface P60Document {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  company: Types.ObjectId;
  /** The year in which the tax year starts. */
  taxYear: number;
  companyName: string;
  data: P60Figures;
  createdBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

/**
 * Each use spreads this into a new object, so `employee` and `company` can have their own `ref`
 * without changing the other's.
 */
const id = { type: Schema.Types.ObjectId, required: true, index: true };

const schema = recordSchema<P60Document>(
  {
    employee: { ...id, ref: "Employee" },
    company: { ...id, ref: "Companies" },
    taxYear: { type: Number, required: true },
    companyName: { type: String, default: "" },
    data: { type: Schema.Types.Mixed, required: true },
    createdBy: { type: Schema.Types.ObjectId, default: null },
  },
  { timestamps: true, collection: "p60documents", minimize: false },
);

// The year is part of the key: an employee of one company can have a row for 2024 and another for
// 2025, but a second for 2024 is refused. A search by employee, or by employee and company, can
// use this index too.
schema.index({ employee: 1, company: 1, taxYear: 1 }, { unique: true });

export const P60Documents = mongoose.model("P60Document", schema);
