/** Stores a new transfer, whoever starts it. */
import type { OpenWork } from "@quorvex/contracts/companyTransfer";
import { transferRef } from "@quorvex/rules/transfers/references";
import { DAYS, daysAfter, isOpen } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import type { Types } from "mongoose";
import { isOpenFor } from "../../core/transferLock/openTransfer.ts";
import { isDuplicateKey, retryDuplicate } from "../../platform/database/connection.ts";
import { Counters } from "../../records/core/counters.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { lastPeriodOf, linkCounts } from "../openWork/preflight.ts";
import { type MovingCompany, takeMarker } from "../shared/companies.ts";
import { historyEntry, type TransferFields } from "../shared/state.ts";
import { assertMayStart, type DailyLimit } from "../shared/limits.ts";
import { refusal } from "../shared/transferError.ts";

export interface NewTransfer extends Pick<
  CompanyTransfer,
  "ref" | "flow" | "status" | "toAgentId"
> {
  /**
   * Narrower than an Actor, as this is all that the record and its first history entry take from
   * the person.
   */
  actor: { type: CompanyTransfer["initiatedBy"]["type"]; id: Types.ObjectId; ip?: string | null };
  req?: Request;
  /** The first history entry's event and note. */
  event: string;
  note?: string;
  dailyLimit: DailyLimit;
  /** By their dotted paths. The rest keep the record's defaults. */
  fields: TransferFields;
}

/**
 * Counts per UTC year. The first call of a year creates that year's counter and gets 1.
 */
export async function nextRef(): Promise<string> {
  const year = new Date().getUTCFullYear();
  // Two first calls at once can both try to insert the counter, and one then fails on the
  // duplicate _id. Trying again finds the counter and increments it.
  const counter = await retryDuplicate(() =>
    Counters.findOneAndUpdate(
      { _id: `companyTransfer:${year}` },
      { $inc: { seq: 1 } },
      { upsert: true, returnDocument: "after" },
    ).lean(),
  );
  return transferRef(year, counter?.seq ?? 1);
}

export function freshLife() {
  return { "deadlines.expiresAt": daysAfter(new Date(), DAYS.life) };
}

export function openWorkFields({ blockers, warnings }: OpenWork) {
  return { openItems: { checkedAt: new Date(), blockers, warnings } };
}

/** What the two agents are shown of the company's links and of its last reported period. */
export async function companyFacts(company: MovingCompany): Promise<TransferFields> {
  const [links, lastPeriod] = await Promise.all([linkCounts(company), lastPeriodOf(company._id)]);
  return {
    "carry.linksMoving": links.moving,
    "carry.linksClosing": links.closing,
    lastPeriod: lastPeriod ?? { taxYear: null, period: null },
  };
}

/**
 * Kept out of insertTransfer, which can therefore store a record that has no company. openTransfer
 * adds these fields.
 */
export function companyFields({ _id, agentId, teamID }: MovingCompany): TransferFields {
  return { companyId: _id, fromAgentId: agentId, "before.teamID": teamID ?? null };
}

export async function assertNoneOpen({ _id }: MovingCompany): Promise<void> {
  if (await isOpenFor(_id)) throw refusal.open();
}

/**
 * A duplicate key error names the fields of the index it hit. Only a clash on the start number may
 * be tried again; other duplicates go to the caller.
 */
function isStartNoTaken(error: unknown): boolean {
  const { keyPattern = {} } = error as { keyPattern?: object };
  return isDuplicateKey(error) && Object.hasOwn(keyPattern, "initiatedBy.startNo");
}

/**
 * The start number makes the daily limit hold for simultaneous calls. If two get the same number,
 * one is saved and the other counts again, until it gets a free number or assertMayStart refuses.
 * The retry reuses the same ref.
 */
export async function insertTransfer(request: NewTransfer): Promise<CompanyTransfer> {
  // What remains in own goes into the record as it is, so a new property of NewTransfer that isn't
  // a record field must be taken out here.
  const { actor, req, event, note, dailyLimit, fields, ...own } = request;
  const startNo = await assertMayStart(actor.id, dailyLimit);
  const record = new CompanyTransfers({
    ...own,
    open: isOpen(own.status),
    initiatedBy: { type: actor.type, id: actor.id, at: new Date(), startNo },
    history: [historyEntry({ from: null, to: own.status, event }, { actor, req, note })],
  });
  try {
    // The caller's fields come last and win over the standard deadline. Setting dotted paths
    // leaves the neighbouring defaults in place.
    await record.set({ ...freshLife(), ...fields }).save();
  } catch (error) {
    // The same person has stored another one since the count. The limit ends this.
    if (isStartNoTaken(error)) return insertTransfer(request);
    throw error;
  }
  return record.toObject();
}

/** Stores an open transfer and marks its company. Null, with nothing stored, if another transfer has the company. */
export async function openTransfer(
  company: MovingCompany,
  request: NewTransfer,
): Promise<CompanyTransfer | null> {
  const fields = { ...companyFields(company), ...request.fields };
  // Clashes on the start number have been retried by now, so a duplicate that arrives here is
  // reported as null.
  const t = await insertTransfer({ ...request, fields }).catch((error: unknown) => {
    if (isDuplicateKey(error)) return null;
    throw error;
  });
  // Storing the record and marking the company are two writes. If the marker can't be taken, the
  // new record is removed again, or it would stay behind as an open transfer.
  if (!t || (await takeMarker(t, t.status))) return t;
  await CompanyTransfers.deleteOne({ _id: t._id });
  return null;
}
