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

/** Refuses a caller who has started `limit` transfers in the last 24 hours. */
export async function assertMayStart(
  callerId: AnyId,
  limit: number,
  counted: QueryFilter<CompanyTransfer> = {},
): Promise<void> {
  const filter = { "initiatedBy.id": callerId, ...inLastDay(), ...counted };
  assertBelowDailyLimit(await CompanyTransfers.countDocuments(filter), limit);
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
