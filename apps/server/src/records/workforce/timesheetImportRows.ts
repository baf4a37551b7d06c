/**
 * Collection `timesheetimportrows`: the raw cells and mapping results of uploaded hours files. Written in
 * bulk by `workforce/hoursImport`, bypassing this schema.
 */
import type {
  FileCell,
  ImportedRow,
  ImportMatch,
  ImportRowStatus,
} from "@quorvex/contracts/hoursImport";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { importExpiry } from "./timesheetImports.ts";
import { recordSchema } from "../recordSchema.ts";

/**
 * Describes one row of an uploaded hours file, from its raw cells to the employee it was matched
 * with, and provides the model for it. All mapped fields are optional, because a row exists before
 * it is mapped and some rows never yield an employee. `importId` and `rowNo` together identify a
 * row, and `expiresAt` decides when the database removes it.
 */
export interface TimesheetImportRow extends Partial<Omit<ImportedRow, "rowNo">> {
  importId: Types.ObjectId;
  companyId: Types.ObjectId;
  rowNo: number;
  cells: FileCell[];
  status: ImportRowStatus;
  employeeId?: Types.ObjectId | null;
  matchedBy?: ImportMatch | null;
  refusedFor?: Types.ObjectId;
  expiresAt: Date;
}

const { ObjectId, Mixed } = Schema.Types;

/**
 * Exported because the totals per employee store issues in the same shape. `params` is Mixed, so
 * Mongoose doesn't notice changes made inside it unless the path is marked as modified.
 */
export const importIssue = subRecord({
  code: String,
  level: { type: String, enum: ["error", "warning", "info"] },
  params: Mixed,
});

/**
 * Defaults and enums act only on writes that go through Mongoose. A bulk write has to supply
 * `status` and `expiresAt` itself, and a row without a date there would never expire.
 */
const schema = recordSchema<TimesheetImportRow>(
  {
    importId: { type: ObjectId, ref: "TimesheetImport", required: true },
    companyId: { type: ObjectId, ref: "Companies", required: true },
    rowNo: { type: Number, required: true },
    cells: [Mixed],
    payrollId: String,
    nino: String,
    displayName: String,
    date: String,
    start: Number,
    end: Number,
    periodStart: String,
    periodEnd: String,
    entries: {
      type: [
        subRecord({
          kind: String,
          code: String,
          centi: Number,
          minutes: Number,
          ratePence: Number,
          multiplier: Mixed,
          amountPence: Number,
          nmwExcluded: Boolean,
          isOwnRate: Boolean,
          dropped: Boolean,
        }),
      ],
      default: undefined,
    },
    issues: { type: [importIssue], default: undefined },
    gross: subRecord({ header: String, pence: Number, isOfHours: Boolean, isChosen: Boolean }),
    salary: subRecord({ header: String, pence: Number, yearPence: Number }),
    hoursBelow: Number,
    isHidden: Boolean,
    isCrossedOut: Boolean,
    isSick: Boolean,
    saysSick: importIssue,
    sickness: subRecord({ start: String, end: String }),
    words: String,
    hasOnlyNumbers: Boolean,
    asksForSalary: Boolean,
    isListedAlone: Boolean,
    place: String,
    saysTotal: Boolean,
    status: {
      type: String,
      enum: ["raw", "header", "matched", "unmatched", "error"],
      default: "raw",
    },
    employeeId: { type: ObjectId, ref: "Employee", default: null },
    matchedBy: { type: String, enum: ["payrollId", "nino", null], default: null },
    refusedFor: { type: ObjectId, ref: "Employee" },
    expiresAt: { type: Date, default: importExpiry },
  },
  { collection: "timesheetimportrows", versionKey: false },
);

// Row numbers are unique within one import, so two imports can both have a row 1. It also returns
// an import's rows in file order.
schema.index({ importId: 1, rowNo: 1 }, { unique: true });
schema.index({ importId: 1, status: 1, rowNo: 1 });
// With 0 seconds, a row is due at the very time in `expiresAt`. MongoDB deletes in the background,
// so it can remain readable a little longer.
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const TimesheetImportRows = mongoose.model("TimesheetImportRow", schema);
