/** Creates and ends the links between phone accounts and employee records or companies. */
import {
  LISTED_LINK_STATUSES,
  type LinkStatus,
  type LinkView,
} from "@quorvex/contracts/phoneAccess";
import { effectivePermissions } from "@quorvex/rules/phone/mobilePermissions";
import { toAccount } from "../../../core/realtime/mobileEmit.ts";
import { isOpenFor } from "../../../core/transferLock/openTransfer.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { ninoHmac } from "../../../platform/mobileNino.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import {
  type LinkRevokedReason,
  type MobileLink,
  MobileLinks,
} from "../../../records/phone/mobileLinks.ts";
import { endInvitesOfOwner } from "../invitations/endInvites.ts";
import { NOT_FOUND, PhoneError, type PhoneRefusal } from "../phoneError.ts";

export const LINK_TAKEN: PhoneRefusal = [
  409,
  "MOBILE_LINK_TAKEN",
  "Bu kayıt zaten bir hesaba bağlı. / This record is already linked to an account.",
];
const LINKS_FROZEN: PhoneRefusal = [
  409,
  "MOBILE_LINKS_FROZEN",
  "Devir sürerken değişiklik yapılamaz. / Changes are frozen during a transfer.",
];

/** The filter for links that haven't been revoked. */
export const LISTED = { status: { $in: LISTED_LINK_STATUSES } } as const;

/** The signed-in phone account. */
export interface AccountRef {
  _id: AnyId;
}

/** For lists and Viewer changes: a failed lookup counts as no open transfer. */
export function isFrozen(companyId: AnyId): Promise<boolean> {
  return isOpenFor(companyId).catch(logged("mobile links", "open transfer not looked up:", false));
}

/** A company's employer links can't change while it is moving to another agent. */
export async function assertNotFrozen(companyId: AnyId, frozen = isOpenFor): Promise<void> {
  if (await frozen(companyId)) throw new PhoneError(LINKS_FROZEN);
}

/** The ids, as text, of those employee records that have an active link. */
export async function linkedEmployeeIds(employeeIds: readonly AnyId[]): Promise<Set<string>> {
  const linked = await MobileLinks.distinct("employeeId", {
    employeeId: { $in: employeeIds },
    status: "active",
  });
  return new Set(linked.map(String));
}

export function linkView(link: MobileLink): LinkView {
  const { _id, kind, companyId, employeeId, role, status, linkedAt } = link;
  return {
    id: String(_id),
    kind,
    companyId: String(companyId),
    status,
    ...(kind === "employee"
      ? { employeeId: String(employeeId) }
      : { role, permissions: effectivePermissions(link) }),
    ...(linkedAt && { linkedAt: linkedAt.toISOString() }),
  };
}

type NewLink = Partial<Omit<MobileLink, "accountId">> &
  Pick<MobileLink, "kind" | "companyId" | "status"> & { accountId: AnyId };

/** The unique indexes decide a race for one employee record, or for one account's place in a company. */
export async function createLink(fields: NewLink): Promise<MobileLink> {
  try {
    const link = await MobileLinks.create({
      ...fields,
      ...(fields.status === "active" && { linkedAt: new Date() }),
    });
    return link.toObject();
  } catch (error) {
    throw isDuplicateKey(error) ? new PhoneError(LINK_TAKEN) : error;
  }
}

export async function rememberNino(accountId: AnyId, nicNumber: string | undefined): Promise<void> {
  const hash = ninoHmac(nicNumber);
  if (hash) await MobileAccounts.updateOne({ _id: accountId }, { $addToSet: { ninoHmac: hash } });
}

export async function isOwnerOf(accountId: AnyId | undefined, companyId: AnyId): Promise<boolean> {
  const owner = {
    accountId,
    companyId,
    kind: "employer",
    role: "owner",
    status: "active",
  } as const;
  return (await MobileLinks.exists(owner)) !== null;
}

/**
 * Ends access, and with an Owner's the open invitations that this Owner has sent for the company. The person's open
 * apps are told. False when the link was no longer in one of the statuses `from`.
 */
export async function revokeLink(
  linkId: AnyId,
  revokedReason: LinkRevokedReason,
  revokedBy?: AnyId,
  from: readonly LinkStatus[] = LISTED_LINK_STATUSES,
): Promise<boolean> {
  const link = await MobileLinks.findOneAndUpdate(
    { _id: linkId, status: { $in: from } },
    {
      $set: {
        status: "revoked",
        revokedAt: new Date(),
        revokedReason,
        ...(revokedBy && { revokedBy }),
      },
    },
  ).lean();
  if (link) toAccount(link.accountId, "link:update", { linkId: String(linkId), removed: true });
  if (link?.kind === "employer" && link.role === "owner") {
    const { accountId, companyId } = link;
    // Somebody can have waited for approval and have become an Owner in another way meanwhile.
    if (!(await isOwnerOf(accountId, companyId))) await endInvitesOfOwner(accountId, companyId);
  }
  return link !== null;
}

export async function leaveLink({
  account,
  linkId,
}: {
  account: AccountRef;
  linkId: unknown;
}): Promise<Record<string, never>> {
  const link =
    isRecordId(linkId) &&
    (await MobileLinks.findOne({
      _id: linkId,
      accountId: account._id,
      status: { $in: ["active", "pending_admin"] },
    }).lean());
  if (!link) throw new PhoneError(NOT_FOUND);
  if (link.kind === "employer") await assertNotFrozen(link.companyId);
  if (!(await revokeLink(link._id, "self", account._id))) throw new PhoneError(NOT_FOUND);
  return {};
}
