/**
 * Pay runs and EPSs as one kind of record, for their exchange with HMRC, and the one way in which that exchange changes
 * them: a conditional write that finds the record as it is expected, or does nothing.
 */
import { setTimeout as delay } from "node:timers/promises";
import type { EpsExchange } from "@quorvex/contracts/eps";
import type { HmrcExchange, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Model, QueryFilter, Types, UpdateQuery } from "mongoose";
import type { AnyId } from "../../platform/recordId.ts";
import { EpsSubmissions } from "../../records/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payrollBatches.ts";
import { isStopping } from "../stopping.ts";

export type SubmissionType = "fps" | "eps";

export interface Submission {
  _id: Types.ObjectId;
  company: Types.ObjectId;
  submissionStatus?: SubmissionStatus;
  hmrc?: HmrcExchange & EpsExchange;
  responseXML?: string | null;
}

/** An id of a record counts only together with its company's. */
export interface SubmissionRef {
  _id: AnyId;
  company: AnyId;
}

const RECORDS = {
  fps: PayrollBatches as unknown as Model<Submission>,
  eps: EpsSubmissions as unknown as Model<Submission>,
} satisfies Record<SubmissionType, Model<Submission>>;

export function recordsOf<R extends Submission>(type: SubmissionType): Model<R> {
  return RECORDS[type] as unknown as Model<R>;
}

export function find<R extends Submission>(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
): Promise<R | null> {
  return recordsOf(type).findOne({ _id, company }).lean<R>().exec();
}

const RETRY_MS = 250;
/** A process that ends has no more time than this. */
const LAST_PATIENCE_MS = 15_000;

export interface Move {
  /** What the record has to be like. */
  from: QueryFilter<Submission>;
  /**
   * What only this very change makes of it. A change whose confirmation got lost is known by it when it is tried again,
   * so that what has to follow does follow.
   */
  to: QueryFilter<Submission>;
  set?: Readonly<Record<string, unknown>>;
  unset?: readonly string[];
  /** For how long it is tried while the database is away. */
  patienceMs: number;
}

/** Gives the record as it is afterwards, or null when it wasn't as expected. */
export async function move<R extends Submission>(
  type: SubmissionType,
  { _id, company }: SubmissionRef,
  { from, to, set = {}, unset = [], patienceMs }: Move,
): Promise<R | null> {
  const update: UpdateQuery<Submission> = {
    $set: set,
    $unset: Object.fromEntries(unset.map((field) => [field, 1])),
  };
  const startedAt = Date.now();
  const isWorthwhile = (): boolean =>
    Date.now() - startedAt < (isStopping() ? Math.min(patienceMs, LAST_PATIENCE_MS) : patienceMs);
  for (let expected = from; ; expected = { $or: [from, to] }) {
    try {
      // Each try needs to know how the one before it ended.
      // eslint-disable-next-line no-await-in-loop
      return await recordsOf(type)
        .findOneAndUpdate({ $and: [{ _id, company }, expected] }, update, {
          returnDocument: "after",
        })
        .lean<R>()
        .exec();
    } catch (error) {
      if (!isWorthwhile()) throw error;
      // eslint-disable-next-line no-await-in-loop
      await delay(RETRY_MS);
    }
  }
}
