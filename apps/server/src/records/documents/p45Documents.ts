/** Collection `p45documents`: the figures of each leaver's P45 as last issued. */
import type { P45Data } from "@quorvex/contracts/p45";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface P45Document {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  company: Types.ObjectId;
  companyName: string;
  /**
   * Stored as Mixed, so Mongoose checks only that there is a value; the shape rests on the type.
   * After a change inside it, a loaded document needs `markModified("data")` or the change isn't
   * saved.
   */
  data: P45Data;
  createdBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

const id = { type: Schema.Types.ObjectId, required: true, index: true };

const schema = recordSchema<P45Document>(
  {
    employee: { ...id, ref: "Employee" },
    company: { ...id, ref: "Companies" },
    companyName: { type: String, default: "" },
    data: { type: Schema.Types.Mixed, required: true },
    createdBy: { type: Schema.Types.ObjectId, default: null },
  },
  { timestamps: true, collection: "p45documents", minimize: false },
);

// Allows one row for each employee and company. Issuing again must update that row, since a second
// insert fails with a duplicate key error.
schema.index({ employee: 1, company: 1 }, { unique: true });

export const P45Documents = mongoose.model("P45Document", schema);
