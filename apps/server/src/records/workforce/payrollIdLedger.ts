/**
 * Collection `payrollidledger`: every payroll ID that a company has ever used, and its holder. HMRC matches
 * employments by this ID, so it is never reused for another, unless it was only entered by mistake (`freeForMovers`).
 * Written by `workforce/employees`.
 */
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface PayrollIdRow {
  company: Types.ObjectId;
  /** The company's PAYE scheme when the row was written. Informational only. */
  payeRef: string;
  /** The ID in its latest spelling. */
  id: string;
  /** The normalised ID, equal for all its spellings. */
  key: string;
  /** The key again, except on rows of an ID that two employees shared before there was a ledger. */
  claim?: string;
  employee?: Types.ObjectId | null;
  /** "retired": the holder has another ID now, and may go back to this one. */
  state: "active" | "retired" | "conflict";
  /** Where the row comes from. Informational only. */
  source: "" | "manual" | "auto" | "import" | "backfill" | "registration" | "retire";
  retiredAt?: Date | null;
  /** Counts the claims of the row, so that one can be undone only while no later one relies on it. */
  claims: number;
  createdAt: Date;
  updatedAt: Date;
}

export type StoredPayrollIdRow = PayrollIdRow & { _id: Types.ObjectId };

const { ObjectId } = Schema.Types;

const schema = recordSchema<PayrollIdRow>(
  {
    company: { type: ObjectId, ref: "Companies", required: true },
    payeRef: { type: String, default: "" },
    id: { type: String, required: true, trim: true },
    key: { type: String, required: true },
    claim: String,
    employee: { type: ObjectId, ref: "Employee", default: null },
    state: { type: String, enum: ["active", "retired", "conflict"], default: "active" },
    source: { type: String, default: "" },
    retiredAt: { type: Date, default: null },
    claims: { type: Number, default: 0 },
  },
  { timestamps: true, collection: "payrollidledger" },
);

// Of two saves that race for one ID, this lets only one insert its row.
schema.index(
  { company: 1, claim: 1 },
  { unique: true, partialFilterExpression: { claim: { $exists: true } } },
);
schema.index({ company: 1, key: 1 });
schema.index({ employee: 1 });

export const PayrollIdLedger = mongoose.model("PayrollIdLedger", schema);
