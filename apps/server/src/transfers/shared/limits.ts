/** How often one caller may use the transfer service. */
import { daysAfter } from "@quorvex/rules/transfers/transferRules";
import type { QueryFilter } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { refusal } from "./transferError.ts";

export const LOOKUPS_PER_HOUR = 60;
/** High enough for a bureau that hands over a book of clients. */
export const CREATE_PER_DAY = 50;
/**
 * Low for references, which can be guessed: a claim that matches freezes the phone links of another agent's client. A
 * code was given by that agent or the director.
 */
export const CLAIMS_PER_DAY = { refs: 10, code: 50 };
export const DIRECTOR_PER_DAY = 3;
/** For each company. */
export const CODE_PER_DAY = 5;

const HOUR_MS = 3_600_000;
const MAX_REMEMBERED_CALLERS = 5_000;

export function inLastDay() {
  return { createdAt: { $gt: daysAfter(new Date(), -1) } };
}

export function assertBelowDailyLimit(count: number, limit: number): void {
  if (count >= limit) throw refusal.rate(HOUR_MS / 1_000);
}

export interface DailyLimit {
  limit: number;
  /** Which of the caller's transfers count; without it, all. */
  counted?: QueryFilter<CompanyTransfer>;
}

/**
 * Refuses a caller who has started `limit` transfers in the last 24 hours. Returns the next one's `startNo`. It is taken if
 * the caller stores another one meanwhile, and then the count is out of date.
 */
export async function assertMayStart(
  callerId: AnyId,
  { limit, counted = {} }: DailyLimit,
): Promise<number> {
  const own = { "initiatedBy.id": callerId };
  const last = await CompanyTransfers.findOne({ ...own, "initiatedBy.startNo": { $exists: true } })
    .sort({ "initiatedBy.startNo": -1 })
    .select("initiatedBy.startNo")
    .lean();
  const started = await CompanyTransfers.countDocuments({ ...own, ...inLastDay(), ...counted });
  assertBelowDailyLimit(started, limit);
  return (last?.initiatedBy.startNo ?? 0) + 1;
}

const lookupTimes = new Map<string, number[]>();

/** Counts an agent lookup against the caller's hourly limit. Each process counts for itself. */
export function countLookup(callerId: AnyId, now = Date.now()): void {
  if (lookupTimes.size > MAX_REMEMBERED_CALLERS) lookupTimes.clear();
  const recent = (lookupTimes.get(String(callerId)) ?? []).filter((at) => at > now - HOUR_MS);
  if (recent.length >= LOOKUPS_PER_HOUR) {
    throw refusal.rate(Math.ceil((Math.min(...recent) + HOUR_MS - now) / 1_000));
  }
  lookupTimes.set(String(callerId), [...recent, now]);
}
