/**
 * Collection `timesheetimportemployees`: an import's totals per employee. Written by `workforce/hoursImport`,
 * and by the mobile API for its own imports.
 */
import type { EmployeeTotals } from "@quorvex/contracts/hoursImport";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { importIssue } from "./timesheetImportRows.ts";
import { importExpiry } from "./timesheetImports.ts";
import { recordSchema } from "../recordSchema.ts";

export interface HoursSend {
  /** The phone's own id of the send, which makes a retry idempotent. */
  clientId: string;
  centi: number;
}

export interface TimesheetImportEmployee extends EmployeeTotals {
  importId: Types.ObjectId;
  companyId: Types.ObjectId;
  employeeId: Types.ObjectId;
  /** A hash of the employee record that the hours were validated against. Not set for phone entries. */
  recordKey?: string | null;
  /** Phone entries only. */
  enteredAt?: Date;
  /** What phones have sent for this person and period, also what a later entry has replaced. Newest last. */
  sends?: HoursSend[];
  expiresAt: Date;
}

const { ObjectId, Mixed } = Schema.Types;
const days = { type: [String], default: undefined };

const schema = recordSchema<TimesheetImportEmployee>(
  {
    importId: { type: ObjectId, ref: "TimesheetImport", required: true },
    companyId: { type: ObjectId, ref: "Companies", required: true },
    employeeId: { type: ObjectId, ref: "Employee", required: true },
    name: String,
    payrollId: String,
    matchedBy: { type: String, enum: ["payrollId", "nino"] },
    rowNos: [Number],
    entries: [
      subRecord({
        kind: String,
        code: String,
        centi: Number,
        ratePence: Number,
        multiplier: Mixed,
        amountPence: Number,
        nmwExcluded: Boolean,
        isOwnRate: Boolean,
        dropped: Boolean,
        isRounded: Boolean,
        rows: { type: [Number], default: undefined },
      }),
    ],
    sickDays: days,
    holidayDays: days,
    normalDays: { type: [subRecord({ date: String, centi: Number })], default: undefined },
    issues: [importIssue],
    applicable: { type: Boolean, default: false },
    unreadNumbers: { type: [subRecord({ header: String, number: Number })], default: undefined },
    hasOnlySalary: Boolean,
    holidayRate: subRecord({
      ratePence: Number,
      weeksUsed: Number,
      complete: Boolean,
      includeExtras: Boolean,
      basicHourlyPence: Number,
      extrasWeeklyPence: Number,
    }),
    recordKey: String,
    enteredAt: Date,
    sends: { type: [subRecord({ clientId: String, centi: Number })], default: undefined },
    expiresAt: { type: Date, default: importExpiry },
  },
  { collection: "timesheetimportemployees", versionKey: false },
);

schema.index({ importId: 1, employeeId: 1 }, { unique: true });
schema.index({ importId: 1, applicable: 1, name: 1 });
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const TimesheetImportEmployees = mongoose.model("TimesheetImportEmployee", schema);
