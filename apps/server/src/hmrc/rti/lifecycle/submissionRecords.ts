/** Pay runs and EPSs as one kind of record, as far as their exchange with HMRC goes. */
import type { EpsExchange } from "@quorvex/contracts/eps";
import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Model, Types } from "mongoose";
import type { AnyId } from "../../../platform/recordId.ts";
import { EpsSubmissions } from "../../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";

export type SubmissionType = "fps" | "eps";

export interface Submission {
  _id: Types.ObjectId;
  company: Types.ObjectId;
  submissionStatus?: SubmissionStatus;
  hmrc?: HmrcExchange & EpsExchange;
  responseXML?: string | null;
}

/** A record's id counts only together with its company's. */
export interface SubmissionRef {
  _id: AnyId;
  company: AnyId;
}

const RECORDS: Readonly<Record<SubmissionType, unknown>> = {
  fps: PayrollBatches,
  eps: EpsSubmissions,
};

export function recordsOf(type: SubmissionType): Model<Submission> {
  return RECORDS[type] as Model<Submission>;
}

/** Of a run of 1,000 people it is more than a megabyte, and nobody here reads it: each message is built afresh. */
export const WITHOUT_MESSAGE = { fpsJSON: 0, epsJSON: 0 } as const;

export function find<R extends Submission>(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
): Promise<R | null> {
  return recordsOf(type).findOne({ _id, company }, WITHOUT_MESSAGE).lean<R>().exec();
}
