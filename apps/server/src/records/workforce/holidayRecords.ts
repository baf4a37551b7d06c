/**
 * Collection `holidayrecords`: the holidays that payrolls paid. Written by `workforce/holiday` with each
 * payroll.
 */
import type { HolidayMethod, HolidayRecord as HolidayFields } from "@quorvex/contracts/holiday";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * Defines the stored shape of one paid holiday and the model that reads and writes it. Each record
 * ties an employee and a company to the payroll that paid it, and the two indexes serve those two
 * ways in. Amounts are in pence, and `amountPence` sits beside `calculatedPence` and `overridden`,
 * so a changed amount doesn't erase the calculated one.
 */
export interface HolidayRecord extends HolidayFields {
  _id: Types.ObjectId;
  companyId: Types.ObjectId;
  employeeId: Types.ObjectId;
  payrollId: Types.ObjectId;
}

/**
 * `satisfies` rejects a name that the contract lacks, but doesn't notice one missing here. A new
 * method must be added by hand, or validation refuses it.
 */
const METHODS = [
  "weekly52",
  "monthly52",
  "salaryContinues",
  "fixedAddOn",
  "rolledUp",
  "recordRate",
  "manual",
  "import",
] satisfies HolidayMethod[];

const { ObjectId } = Schema.Types;

const schema = recordSchema<HolidayRecord>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true },
    employeeId: { type: ObjectId, ref: "Employee", required: true },
    payrollId: { type: ObjectId, ref: "Payroll", required: true },
    day: { type: String, required: true },
    from: String,
    to: String,
    plannedTo: { type: String, default: null },
    days: Number,
    hours: Number,
    amountPence: { type: Number, default: 0 },
    calculatedPence: Number,
    salarySharePence: Number,
    overridden: { type: Boolean, default: false },
    method: { type: String, enum: METHODS },
    hourlyPence: Number,
    floor: { type: String, enum: ["nmw", "record", null], default: null },
    weeksUsed: Number,
    leaveYearStart: String,
    source: { type: String, enum: ["manual", "import"], default: "manual" },
    createdBy: ObjectId,
  },
  { timestamps: true, collection: "holidayrecords" },
);

schema.index({ companyId: 1, employeeId: 1, day: 1 });
schema.index({ payrollId: 1 });

export const HolidayRecords = mongoose.model("HolidayRecord", schema);
