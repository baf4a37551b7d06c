/** Collection `payrundocuments`: the summary of a pay run as it was last shared. Written by `payRuns`. */
import mongoose, { Schema, type Types } from "mongoose";
import { holdsPage } from "../holdsPage.ts";
import { recordSchema } from "../recordSchema.ts";

export interface PayRunDocument {
  _id: Types.ObjectId;
  batch: Types.ObjectId;
  company: Types.ObjectId;
  /** The company's account when it was shared. */
  agentId: Types.ObjectId;
  title: string;
  /**
   * Text rather than a `Date`, so no time zone can shift the day. It is "" when not given.
   */
  payDate: string;
  html: string;
  createdBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

const { ObjectId } = Schema.Types;

const schema = recordSchema<PayRunDocument>(
  {
    batch: { type: ObjectId, ref: "PayrollBatch", required: true },
    company: { type: ObjectId, ref: "Companies", required: true, index: true },
    agentId: { type: ObjectId, ref: "Users", required: true },
    title: { type: String, default: "" },
    payDate: { type: String, default: "" },
    html: { type: String, required: true },
    createdBy: { type: ObjectId, default: null },
  },
  { timestamps: true, collection: "payrundocuments" },
);

// One summary for each run and company. Sharing again has to replace the existing record, since a
// second insert fails.
schema.index({ batch: 1, company: 1 }, { unique: true });

// The plugin must be added before the `mongoose.model` call below: a model is compiled from its
// schema at that moment, and later plugins have no effect on it.
schema.plugin(holdsPage, { path: "html" });

export const PayRunDocuments = mongoose.model("PayRunDocument", schema);
