/** Resolves a director from the phone app. The Owner link is checked here again for every operation. */
import { DAYS, daysAfter } from "@quorvex/rules/transfers/transferRules";
import type { Types } from "mongoose";
import { isRecordId } from "../../platform/database/recordId.ts";
import { MobileLinks } from "../../records/phone/mobileLinks.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { directorEnabled, OWNER_LINK } from "../shared/directors.ts";
import { SENT } from "../shared/state.ts";
import { refusal } from "../shared/transferError.ts";

export interface DirectorIdentity {
  accountId: unknown;
  linkId: unknown;
}

export interface WriteOptions {
  /** The mobile API has confirmed the person's identity again for this action. */
  stepUp: boolean;
  ip: string | null;
  device: string | null;
}

export interface Director {
  linkId: Types.ObjectId;
  accountId: Types.ObjectId;
  companyId: Types.ObjectId;
  young: boolean;
}

/**
 * Both ids arrive as `unknown`, so they must pass `isRecordId` before they reach a query. The link
 * is searched by its own id, the account and the `OWNER_LINK` conditions together, so a link of
 * another account is refused just like a missing one.
 */
export async function directorOf({ accountId, linkId }: DirectorIdentity): Promise<Director> {
  if (!directorEnabled()) throw refusal.directorOff();
  if (!isRecordId(accountId) || !isRecordId(linkId)) throw refusal.forbidden();
  const link = await MobileLinks.findOne({ _id: linkId, accountId, ...OWNER_LINK }).lean();
  if (!link) throw refusal.forbidden();
  // A link without `linkedAt` counts as young, so a missing date gives fewer rights and not more.
  const young = !link.linkedAt || daysAfter(link.linkedAt, DAYS.youngOwner) > new Date();
  return { linkId: link._id, accountId: link.accountId, companyId: link.companyId, young };
}

/** The director, for an operation that changes something. */
export async function steppedUp(dir: DirectorIdentity, { stepUp, ip, device }: WriteOptions) {
  if (!stepUp) throw refusal.stepUpNeeded();
  const director = await directorOf(dir);
  const { linkId, accountId } = director;
  const approval: CompanyTransfer["approvals"]["director"] = {
    required: true,
    state: "approved",
    linkId,
    accountId,
    at: new Date(),
    note: "",
    stepUp: "password+totp",
    ip,
    device,
  };
  return { ...director, approval, actor: { type: "director", id: accountId, ip } as const };
}

/**
 * The company comes from the Owner link and is part of the query, so an id of another company's
 * transfer gives the same not-found answer as an unknown or malformed id.
 */
export async function directorLoad({ companyId }: Director, id: unknown): Promise<CompanyTransfer> {
  const t =
    isRecordId(id) && (await CompanyTransfers.findOne({ _id: id, companyId, ...SENT }).lean());
  if (!t) throw refusal.notFound();
  return t;
}
