/** What the transfer service reads of a company, and the marker that it keeps on it. */
import type { TransferStatus } from "@quorvex/contracts/companyTransfer";
import { ceasedDayOf } from "@quorvex/rules/rti/schemeCeased";
import { isOpen, notTransferable } from "@quorvex/rules/transfers/transferRules";
import type { QueryFilter, Types } from "mongoose";
import { clock } from "../../platform/clock.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { isPaidAgainAfter } from "../../workforce/payrollHistory/paydays.ts";
import { refusal } from "./transferError.ts";

const COMPANY_FIELDS = [
  "agentId",
  "teamID",
  "companyName",
  "companyType",
  "companyNo",
  "owner",
  "registryType",
  "status",
  "disabledAt",
  "schemeCeased",
  "payeReference1",
  "payeReference2",
  "accountOfficeReference",
  "utrNumber",
  "transferState",
] as const;

export type MovingCompany = Pick<Company, (typeof COMPANY_FIELDS)[number]> & {
  _id: Types.ObjectId;
  agentId: Types.ObjectId;
};

type OfCompany = Pick<CompanyTransfer, "_id" | "companyId">;

/** The companies, without the end of a PAYE scheme that pays people again: it no longer stops a move. */
export async function readCompanies(filter: QueryFilter<Company>): Promise<MovingCompany[]> {
  const companies = await Companies.find(filter).select(COMPANY_FIELDS).lean<MovingCompany[]>();
  return Promise.all(
    companies.map(async ({ schemeCeased, ...company }) => {
      const ceasedOn = ceasedDayOf(schemeCeased);
      const runsAgain =
        ceasedOn !== null && (await isPaidAgainAfter(company._id, ceasedOn, clock.today()));
      return schemeCeased && !runsAgain ? { ...company, schemeCeased } : company;
    }),
  );
}

export async function readCompany(id: AnyId | null): Promise<MovingCompany | null> {
  return (id && (await readCompanies({ _id: id }))[0]) || null;
}

/** Empty if the company is gone. */
export async function companyNameOf(id: AnyId | null): Promise<string> {
  return (await readCompany(id))?.companyName ?? "";
}

export function assertTransferable(
  company: MovingCompany | null,
): asserts company is MovingCompany {
  const reason = notTransferable(company);
  if (reason) throw refusal.notTransferable(reason);
}

export async function belongsTo({ companyId }: OfCompany, agentId: AnyId | null): Promise<boolean> {
  return (await Companies.exists({ _id: companyId, agentId })) !== null;
}

/** A filter for the transfer's company, as long as its marker names this transfer. */
export function markedBy({ _id, companyId }: OfCompany) {
  return { _id: companyId, "transferState.id": _id };
}

export function markerOf({ _id }: Pick<OfCompany, "_id">, status: TransferStatus) {
  return isOpen(status) ? { id: _id, status } : null;
}

/** Sets the marker where it is empty or already this transfer's. False if another transfer holds it. */
export async function takeMarker(t: OfCompany, status: TransferStatus): Promise<boolean> {
  const { matchedCount } = await Companies.updateOne(
    { _id: t.companyId, $or: [{ transferState: null }, { "transferState.id": t._id }] },
    { $set: { transferState: markerOf(t, status) } },
  );
  return matchedCount > 0;
}

/**
 * Lets the marker follow a change of status; a closed status clears it. It never lifts the write lock: this
 * write may arrive after a completion has begun.
 */
export async function syncMarker(t: OfCompany & Pick<CompanyTransfer, "status">): Promise<void> {
  if (!t.companyId) return;
  const unlocked = isOpen(t.status) && { "transferState.status": { $ne: "completing" } };
  await Companies.updateOne(
    { ...markedBy(t), ...unlocked },
    { $set: { transferState: markerOf(t, t.status) } },
  );
}

export async function clearMarker(t: OfCompany): Promise<void> {
  await Companies.updateOne(markedBy(t), { $set: { transferState: null } });
}
