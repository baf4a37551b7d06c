/**
 * Collection `timesheetmappings`: how a company's hours files are read. Written by `workforce/hoursImport`.
 */
import type { TimesheetMapping as MappingFields } from "@quorvex/contracts/hoursImport";
import { DATE_FORMATS, HOURS_FORMATS, LAYOUTS } from "@quorvex/rules/hoursImport/cells/vocabulary";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export interface TimesheetMapping extends MappingFields {
  companyId: Types.ObjectId;
}
export type TimesheetMappingRecord = HydratedDocument<TimesheetMapping>;

export const LONGEST_MAPPING_NAME = 60;

const { ObjectId, Mixed } = Schema.Types;
const text = { type: String, required: true };
const user = { type: ObjectId, ref: "Users" };

const schema = recordSchema<TimesheetMapping>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true },
    name: { ...text, maxlength: LONGEST_MAPPING_NAME },
    template: { type: String, default: null },
    headerSignature: text,
    layout: { ...text, enum: LAYOUTS },
    format: subRecord({
      dateFormat: { type: String, enum: DATE_FORMATS },
      hoursFormat: { type: String, enum: HOURS_FORMATS },
      decimal: { type: String, enum: ["dot", "comma"], default: "dot" },
      headerRow: { type: Number, default: 1 },
    }),
    // Headers are stored as values, never as field names, so any column name is safe.
    columns: [
      subRecord({
        source: String,
        target: String,
        kind: String,
        multiplier: Mixed,
        slot: String,
        flag: String,
        isIncluded: Boolean,
      }),
    ],
    payCodes: [subRecord({ source: String, kind: String, multiplier: Mixed })],
    defaultKind: { type: String, default: "normal" },
    slotRateFallback: Mixed,
    people: { type: [subRecord({ name: String, employeeId: String })], default: undefined },
    peopleAt: Date,
    arrears: { type: Number, enum: [0, 1], default: 0 },
    createdBy: user,
    updatedBy: user,
    lastUsedAt: { type: Date, default: null },
  },
  { timestamps: true, collection: "timesheetmappings", versionKey: false },
);

schema.index({ companyId: 1, name: 1 }, { unique: true });
schema.index({ companyId: 1, headerSignature: 1, lastUsedAt: -1 });

export const TimesheetMappings = mongoose.model("TimesheetMapping", schema);
