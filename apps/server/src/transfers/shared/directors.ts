/** Whether a company has a director who takes part in its transfer: an active Owner link in the phone app. */
import type { AnyId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { MobileLinks } from "../../records/phone/mobileLinks.ts";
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
