/**
 * Collection `holidayhistories`: the weeks of pay that a company brought from the payroll software before this one.
 * Written by the holiday room's import. A week is replaced by a later file, never removed.
 */
import type { HolidayHistory as HistoryFields } from "@quorvex/contracts/holiday";
import mongoose, { Schema, type Types } from "mongoose";

export interface HolidayHistory extends HistoryFields {
  companyId: Types.ObjectId;
  employeeId: Types.ObjectId;
}

const { ObjectId } = Schema.Types;
const amount = { type: Number, default: 0 };

const schema = new Schema<HolidayHistory>(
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
