/**
 * Collection `holidayhistories`: weekly pay imported from a company's previous payroll software. Written by
 * `workforce/holiday`. A later file can replace a week, but never removes one.
 */
import type { HolidayHistory as HistoryFields } from "@quorvex/contracts/holiday";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface HolidayHistory extends HistoryFields {
  companyId: Types.ObjectId;
  employeeId: Types.ObjectId;
}

const { ObjectId } = Schema.Types;
const amount = { type: Number, default: 0 };

const schema = recordSchema<HolidayHistory>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true },
    employeeId: { type: ObjectId, ref: "Employee", required: true },
    weekStart: { type: String, required: true },
    hoursCenti: amount,
    payPence: amount,
    extrasPence: amount,
    excluded: { type: String, enum: ["sick", "statutory", null], default: null },
    source: { type: String, default: "import-history" },
    importedBy: ObjectId,
    fileSha256: String,
  },
  { timestamps: true, collection: "holidayhistories" },
);

schema.index({ companyId: 1, employeeId: 1, weekStart: 1 }, { unique: true });

export const HolidayHistories = mongoose.model("HolidayHistory", schema);
