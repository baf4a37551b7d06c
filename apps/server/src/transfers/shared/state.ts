/** Reads and guarded writes of a transfer. Every write is a compare-and-set on the status that was read. */
import type { TransferActorType, TransferStatus } from "@quorvex/contracts/companyTransfer";
import { isOpen, type TransferEvent, transition } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import type { QueryFilter, Types, UpdateQuery } from "mongoose";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { syncMarker } from "./companies.ts";
import { resolveSettled } from "./settledNotices.ts";
import { refusal } from "./transferError.ts";

export type TransferFilter = QueryFilter<CompanyTransfer>;
export type TransferFields = NonNullable<UpdateQuery<CompanyTransfer>["$set"]>;

/** Who causes a step. Without an actor it is the system. */
export interface Cause {
  actor?: { type: TransferActorType | "employer"; id: Types.ObjectId; ip?: string | null };
  /** Only a desktop user's request: it decides whose audit log may name the caller. */
  req?: Request;
}

export interface Change extends Cause {
  set?: TransferFields;
  note?: string;
  /** More conditions for the write. */
  where?: TransferFilter;
}

/** Leaves out drafts that were never sent. */
export const SENT: TransferFilter = {
  $nor: [{ flow: "from_agent", "approvals.fromAgent.state": "pending" }],
};

export async function findTransfer(id: unknown): Promise<CompanyTransfer | null> {
  return isRecordId(id) ? CompanyTransfers.findById(id).lean() : null;
}

export function reread({ _id }: Pick<CompanyTransfer, "_id">): Promise<CompanyTransfer> {
  return CompanyTransfers.findById(_id).orFail().lean();
}

/** One conditional update. Null if the transfer no longer matches `where`. */
export function updateWhere(
  { _id }: Pick<CompanyTransfer, "_id">,
  where: TransferFilter,
  update: UpdateQuery<CompanyTransfer>,
): Promise<CompanyTransfer | null> {
  return CompanyTransfers.findOneAndUpdate({ _id, ...where }, update, {
    returnDocument: "after",
  }).lean();
}

export function historyEntry(
  step: { from: TransferStatus | null; to: TransferStatus; event: string },
  { actor, req, note = "" }: Change,
): CompanyTransfer["history"][number] {
  const type = actor?.type ?? "system";
  return {
    ...step,
    at: new Date(),
    actorType: type === "employer" ? "agent" : type,
    actorId: actor?.id ?? null,
    note,
    ip: req ? clientIp(req) : (actor?.ip ?? null),
  };
}

/** Changes the status and adds the event to the history, without touching the company. */
export async function changeStatus(
  t: CompanyTransfer,
  to: TransferStatus,
  event: string,
  change: Change = {},
): Promise<CompanyTransfer> {
  const open = isOpen(to);
  const status = to === t.status ? {} : { status: to, open, ...(!open && { adminQueue: false }) };
  const next = await updateWhere(
    t,
    { status: t.status, ...change.where },
    {
      $set: { ...status, ...change.set },
      $push: { history: historyEntry({ from: t.status, to, event }, change) },
    },
  );
  if (!next) throw refusal.state();
  await resolveSettled(next);
  return next;
}

/** Records an event that leaves the status as it is. */
export function amend(
  t: CompanyTransfer,
  event: string,
  change: Change = {},
): Promise<CompanyTransfer> {
  return changeStatus(t, t.status, event, change);
}

/** Applies an event of the life cycle. The company's marker follows. */
export async function move(
  t: CompanyTransfer,
  event: TransferEvent,
  change: Change = {},
): Promise<CompanyTransfer> {
  const to = transition(t.status, event);
  if (!to) throw refusal.state();
  const next = await changeStatus(t, to, event, change);
  await syncMarker(next);
  return next;
}

/** An expired request takes no more approvals, although the sweep may not have closed it yet. */
export function assertNotExpired({ deadlines: { expiresAt } }: CompanyTransfer): void {
  if (expiresAt && expiresAt < new Date()) throw refusal.state();
}
