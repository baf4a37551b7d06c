/**
 * Collection `timesheetimports`: hours that wait for a pay run, from a file or from an employer's phone.
 * Written by `workforce/hoursImport`, and by the mobile API for its own imports.
 */
import type { TimesheetImport as ImportFields } from "@quorvex/contracts/hoursImport";
import { IMPORT_FREQS } from "@quorvex/rules/hoursImport/cells/vocabulary";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";

export interface TimesheetImport extends ImportFields {
  companyId: Types.ObjectId;
  uploadedBy: Types.ObjectId;
  mappingId?: Types.ObjectId | null;
  /** The lock held by a mapping run. */
  lockUntil?: Date | null;
  lockToken?: string | null;
  /** Identifies the mapping run that produced the totals. */
  previewId?: string | null;
  /** Phone imports: when a pay run last read the entries. */
  entriesReadAt?: Date;
  updatedAt: Date;
}
export type TimesheetImportRecord = HydratedDocument<TimesheetImport>;

const KEPT_MS = 30 * 86_400_000;

/** The TTL expiry for import data that no pay run has used. */
export function importExpiry(): Date {
  return new Date(Date.now() + KEPT_MS);
}

const { ObjectId, Mixed } = Schema.Types;
const noId = { type: ObjectId, default: null };
const noText = { type: String, default: null };
const noDate = { type: Date, default: null };
const no = { type: Boolean, default: false };

const schema = recordSchema<TimesheetImport>(
  {
    companyId: { type: ObjectId, ref: "Companies", required: true },
    agentId: { ...noId, ref: "Users" },
    uploadedBy: { type: ObjectId, required: true },
    source: {
      type: String,
      enum: ["file", "deputy", "rotacloud", "planday", "mobile"],
      default: "file",
    },
    trigger: { type: String, enum: ["upload", "manual", "auto"], default: "upload" },
    file: subRecord({
      name: { type: String, maxlength: 120 },
      sha256: String,
      bytes: Number,
      format: { type: String, enum: ["csv", "xlsx", "json"] },
      encoding: String,
      delimiter: String,
      sheet: String,
      sheets: { type: [String], default: undefined },
      otherSheets: { type: [String], default: undefined },
    }),
    headers: [String],
    headerSignature: { type: String, default: "" },
    mappingId: { ...noId, ref: "TimesheetMapping" },
    template: noText,
    mapping: { type: Mixed, default: null },
    period: subRecord({
      payDate: String,
      freq: { type: String, enum: IMPORT_FREQS },
      start: String,
      end: String,
      arrears: { type: Number, enum: [0, 1] },
      source: { type: String, enum: ["tax", "taxPrevious", "file", "user"] },
    }),
    status: {
      type: String,
      enum: [
        "parsed",
        "previewed",
        "awaiting_review",
        "applied",
        "replaced",
        "discarded",
        "failed",
      ],
      default: "parsed",
    },
    // A nested path, not a subdocument, where `errors` would clash with Mongoose's validation errors.
    summary: {
      rows: Number,
      matched: Number,
      unmatched: Number,
      errors: Number,
      warnings: Number,
      employees: Number,
      applicable: Number,
    },
    useFileRates: no,
    saveRates: no,
    appliedBatchId: noId,
    appliedAt: noDate,
    lockUntil: noDate,
    lockToken: noText,
    previewId: noText,
    entriesReadAt: Date,
    expiresAt: { type: Date, default: importExpiry },
  },
  {
    timestamps: true,
    collection: "timesheetimports",
    toJSON: {
      transform: (_record, json: Record<string, unknown>) => {
        for (const own of ["__v", "lockUntil", "lockToken", "previewId", "entriesReadAt"])
          delete json[own];
        return json;
      },
    },
  },
);

schema.index({ companyId: 1, createdAt: -1 });
schema.index({ companyId: 1, source: 1, "period.start": 1 });
// Concurrent first entries for a period from two phones must go into the same import.
schema.index(
  { companyId: 1, "period.freq": 1, "period.start": 1 },
  { unique: true, partialFilterExpression: { source: "mobile", status: "awaiting_review" } },
);
schema.index({ expiresAt: 1 }, { expireAfterSeconds: 0 });

export const TimesheetImports = mongoose.model("TimesheetImport", schema);
