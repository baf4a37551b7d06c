/**
 * Collection `epssubmissions`: the Employer Payment Summaries. Written by `hmrc/eps`; `hmrc/rti` writes the
 * submission state.
 */
import type { EpsSubmission as EpsFields } from "@quorvex/contracts/eps";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";
import { endSendRequest, sendRequest } from "../sendRequest.ts";

export interface EpsSubmission extends EpsFields<Types.ObjectId, Date> {
  /** Derived from the status, because the partial index can't filter on several statuses. */
  isOpen: boolean;
}
export type EpsSubmissionRecord = HydratedDocument<EpsSubmission>;

type StatusSet = readonly SubmissionStatus[];

/** A company has at most one EPS in these statuses per tax year. */
export const OPEN: StatusSet = ["draft", "ready", "submitting", "pending"];
/** An EPS in these statuses may be revalidated or deleted. */
export const DISCARDABLE: StatusSet = ["draft", "ready", "rejected"];
/** Accepted by HMRC, or in flight. */
export const REPORTED: StatusSet = ["submitting", "pending", "accepted"];
const EVERY_STATUS: StatusSet = [...OPEN, "accepted", "rejected"];

const { ObjectId, Mixed } = Schema.Types;
const noText = { type: String, default: null };
const free = { type: Mixed, default: {} };

const schema = recordSchema<EpsSubmission>(
  {
    company: { type: ObjectId, ref: "Companies", required: true, index: true },
    agentId: { type: ObjectId, ref: "Users", index: true },
    createdBy: ObjectId,
    taxYearStart: { type: Number, required: true },
    taxYear: { type: String, required: true },
    taxMonth: { type: Number, required: true, min: 1, max: 12 },
    input: free,
    content: free,
    figures: free,
    resolved: free,
    warnings: { type: Mixed, default: [] },
    epsJSON: Mixed,
    epsValidation: Mixed,
    responseXML: String,
    submissionStatus: { type: String, enum: EVERY_STATUS, default: "draft", index: true },
    isOpen: { type: Boolean, select: false },
    hmrc: {
      sendRequest,
      correlationId: noText,
      pollUrl: noText,
      submittedAt: Date,
      respondedAt: Date,
      attempts: { type: Number, default: 0 },
      lastError: noText,
      detail: noText,
      hmrcErrors: Mixed,
      unsent: Boolean,
      settling: Boolean,
    },
    sentOn: String,
  },
  // `minimize: false`: the message is rebuilt from `epsJSON`, where an empty group of amounts is meaningful.
  { timestamps: true, collection: "epssubmissions", minimize: false },
);

schema.index({ company: 1, taxYearStart: 1, taxMonth: 1, createdAt: -1 });
schema.index({ "hmrc.settling": 1 }, { sparse: true });
schema.index({ "hmrc.sendRequest.at": 1 }, { sparse: true });
schema.index(
  { company: 1, taxYearStart: 1 },
  { unique: true, partialFilterExpression: { isOpen: true } },
);

schema.pre("save", function followStatus() {
  this.isOpen = OPEN.includes(this.submissionStatus);
});

schema.pre(["findOneAndUpdate", "updateOne", "updateMany"], function followStatus() {
  const status: unknown = this.get("submissionStatus");
  if (status !== undefined) this.set({ isOpen: OPEN.some((open) => open === status) });
});

schema.pre(["findOneAndUpdate", "updateOne", "updateMany"], endSendRequest);

export const EpsSubmissions = mongoose.model("EpsSubmission", schema);
