/** A common view of pay runs and EPSs for the submission lifecycle. */
import type { RecordId } from "@quorvex/contracts/employee";
import type { EpsExchange } from "@quorvex/contracts/eps";
import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Model, Types } from "mongoose";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { EpsSubmissions } from "../../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";

export type SubmissionType = "fps" | "eps";

export interface Submission {
  _id: Types.ObjectId;
  company: Types.ObjectId;
  submissionStatus?: SubmissionStatus;
  hmrc?: HmrcExchange & EpsExchange;
  responseXML?: string | null;
  createdBy?: RecordId;
  /** Only an EPS has one. */
  agentId?: RecordId;
}

/** Lookups always match the company as well as the id. */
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

/** Omits the stored message: over 1 MB for 1,000 employees, and unused here because it is always rebuilt. */
export const WITHOUT_MESSAGE = { fpsJSON: 0, epsJSON: 0 } as const;

export function find<R extends Submission>(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
): Promise<R | null> {
  return recordsOf(type).findOne({ _id, company }, WITHOUT_MESSAGE).lean<R>().exec();
}
