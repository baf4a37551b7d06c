/**
 * Collection `payrollbatches`: the pay runs. Written by `payRuns`, and by `hmrc/fps` for nil runs; `hmrc/rti`
 * writes the submission state.
 */
import type { PayrollBatch, SubmissionStatus } from "@quorvex/contracts/payRun";
import mongoose, { Schema } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { recordSchema } from "../recordSchema.ts";
import { endSendRequest, sendRequest } from "../sendRequest.ts";

const { ObjectId, Mixed } = Schema.Types;
const amount = { type: Number, default: 0 };

const schema = recordSchema<PayrollBatch>(
  {
    batchId: { type: String, required: true, unique: true },
    company: { type: ObjectId, ref: "Companies", required: true },
    month: { type: Number, required: true, min: 1, max: 12 },
    year: { type: Number, required: true },
    taxYear: String,
    payDate: String,
    taxYearStart: Number,
    totalEmployees: amount,
    totalGrossAmount: amount,
    totalNetAmount: amount,
    totalEmployerNIC: amount,
    totalEmployerPension: amount,
    totalEmployerCost: amount,
    overview: Mixed,
    status: {
      type: String,
      enum: ["processing", "completed", "failed"],
      default: "processing",
    },
    submissionStatus: {
      type: String,
      enum: ["draft", "ready", "submitting", "pending", "accepted", "rejected"],
      default: "draft",
      index: true,
    },
    unfinished: subRecord({ token: String, employeeIds: [ObjectId], madeAgainFrom: String }),
    createdBy: { type: ObjectId, required: true },
    completedAt: Date,
    notes: String,
    finalSubmissionChoice: { type: String, enum: ["none", "year", "ceased"], default: "none" },
    carriedOver: subRecord({
      transferId: ObjectId,
      at: Date,
      agentId: ObjectId,
      reviewedBy: ObjectId,
      reviewedAt: Date,
      knownTo: { type: [subRecord({ agentId: ObjectId, at: Date })], default: undefined },
    }),
    closedYearCorrection: subRecord({
      sourceBatchId: String,
      sourcePayrollIds: { type: [String], default: undefined },
      taxYear: String,
    }),
    multi: { type: Boolean, default: false },
    // The request carries the gateway's password and is never stored.
    requestXML: { type: String, default: null },
    responseXML: { type: String, default: null },
    fpsJSON: { type: Mixed, default: null },
    fpsValidation: { type: Mixed, default: null },
    hmrc: {
      sendRequest,
      correlationId: { type: String, default: null },
      pollUrl: { type: String, default: null },
      submittedAt: { type: Date, default: null },
      respondedAt: { type: Date, default: null },
      attempts: amount,
      lastError: { type: String, default: null },
      lastErrorCode: String,
      detail: String,
      hmrcErrors: Mixed,
      abandonedUncertain: Boolean,
      unsent: Boolean,
      settling: Boolean,
    },
  },
  // `minimize: false`: an empty object inside the FPS is meaningful.
  { timestamps: true, collection: "payrollbatches", minimize: false },
);

schema.index({ company: 1, submissionStatus: 1, payDate: 1 });
// Avoids an in-memory sort of these large records in lists.
schema.index({ company: 1, createdAt: -1, _id: -1 });
schema.index({ company: 1, taxYearStart: 1, createdAt: -1, _id: -1 });
schema.index({ company: 1, payDate: -1, createdAt: -1 });
schema.index({ "hmrc.settling": 1 }, { sparse: true });
schema.index({ "hmrc.sendRequest.at": 1 }, { sparse: true });
// The worker looks for overdue corrections every few minutes, across all companies.
schema.index({ "closedYearCorrection.sourceBatchId": 1 }, { sparse: true });

schema.pre("save", function stampCompletion() {
  if (this.isModified("status") && this.status === "completed" && !this.completedAt) {
    this.completedAt = new Date();
  }
});

schema.pre(["findOneAndUpdate", "updateOne", "updateMany"], endSendRequest);

export const PayrollBatches = mongoose.model("PayrollBatch", schema);

type StatusSet = readonly (SubmissionStatus | null)[];

/** A run that was stored without a status counts as a draft; null in a filter finds it. */
export const EDITABLE: StatusSet = ["draft", "ready", "rejected", null];
export const CHECKABLE: StatusSet = ["draft", "ready", "rejected"];
/** Runs in these statuses occupy their pay period: no other run may pay it. */
export const OCCUPYING: StatusSet = ["draft", "ready", "submitting", "pending", "accepted", null];
/** A rejected run still matters, because it can be sent again. */
export const RESURRECTABLE: StatusSet = ["rejected"];
export const IN_FLIGHT: StatusSet = ["submitting", "pending"];
export const LOCKED: StatusSet = ["submitting", "pending", "accepted"];
