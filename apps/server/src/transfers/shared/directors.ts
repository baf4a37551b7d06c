/** The director's part in a transfer. A director is somebody with an active Owner link in the phone app. */
import { WAITING } from "@quorvex/rules/transfers/transferRules";
import type { QueryFilter } from "mongoose";
import { notifyLinks } from "../../core/notifications/notifyLinks.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { type MobileLink, MobileLinks } from "../../records/phone/mobileLinks.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { safe } from "./safe.ts";

export const OWNER_LINK = { kind: "employer", role: "owner", status: "active" } as const;

export function directorEnabled(): boolean {
  return settings().TRANSFER_DIRECTOR_APPROVAL === "on";
}

/** Throws if the links can't be read: answering false would drop the director's consent. */
export async function directorRequired(companyId: AnyId): Promise<boolean> {
  return directorEnabled() && (await MobileLinks.exists({ companyId, ...OWNER_LINK })) !== null;
}

/** The director's approval of a new request. */
export function directorApproval(required: boolean) {
  return { required, state: required ? "pending" : "not_required" } as const;
}

/** False if the link can't be read. */
export async function ownerLinkLive(accountId: AnyId, companyId: AnyId): Promise<boolean> {
  const link = await safe("ownerLink", () =>
    MobileLinks.exists({ accountId, companyId, ...OWNER_LINK }).exec(),
  );
  return link !== null;
}

export function awaitsDirector({ status, approvals: { director } }: CompanyTransfer): boolean {
  return WAITING.includes(status) && director.required && director.state === "pending";
}

/** A phone shows each `event` of a transfer once. The finished move has a notice of its own (`onCompanyTransfer`). */
async function notifyOwners(
  { _id, companyId }: CompanyTransfer,
  event: string,
  among: QueryFilter<MobileLink> = {},
): Promise<void> {
  const dedupeKey = `transfer:${_id.toHexString()}:${event}`;
  await notifyLinks(
    { ...among, companyId, ...OWNER_LINK },
    { type: "transfer_update", refKind: "transfer", refId: _id, dedupeKey },
  );
}

/** Asks the company's Owners, if the transfer waits for one of them: at the start, and again after a review. */
export async function askDirector(t: CompanyTransfer): Promise<void> {
  // The setting may have been switched off since the request.
  if (!directorEnabled() || !awaitsDirector(t)) return;
  const { resolvedAt } = t.dispute;
  await notifyOwners(t, resolvedAt ? `approval:${resolvedAt.getTime()}` : "approval");
}

/** Tells the Owners that a transfer which needed their approval has ended, but not the one who has ended it. */
export async function tellDirectorOfEnd(t: CompanyTransfer, endedBy: AnyId | null): Promise<void> {
  if (!directorEnabled() || !t.approvals.director.required) return;
  await notifyOwners(t, "ended", endedBy ? { accountId: { $ne: endedBy } } : {});
}
