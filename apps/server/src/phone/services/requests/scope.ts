/** Which requests a phone link or a desktop user may see, and which a link may act on. */
import type { PersonType } from "@quorvex/contracts/account";
import {
  EMPLOYER_GENERAL_KINDS,
  EMPLOYER_KINDS,
  type RequestKind,
} from "@quorvex/contracts/serviceRequest";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import { isStaffChange, LEAVER_REQUEST_MS } from "@quorvex/rules/phone/mobilePolicy";
import type { QueryFilter, UpdateQuery } from "mongoose";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { hasLeftLongerAgoThan } from "../leavers.ts";
import { NOT_FOUND, PERMISSION_DENIED, PhoneError } from "../phoneError.ts";
import { LEAVER_CLOSED } from "./refusals.ts";
import { resolveIfAnswered } from "./waitingNotices.ts";

export type RequestScope = QueryFilter<ServiceRequest>;

/** An employee sees what was opened through this very link; an employer, what any of the company's employers opened. */
export function scopeFor({ link }: { link: MobileLink | null | undefined }): RequestScope {
  if (!link) return { _id: { $in: [] } };
  if (link.kind === "employee") return { linkId: link._id, source: "employee" };
  const kinds = hasPermission(link, "act.staffChanges") ? EMPLOYER_KINDS : EMPLOYER_GENERAL_KINDS;
  return { companyId: link.companyId, source: "employer", kind: { $in: kinds } };
}

/** `companyIds` are the companies assigned to a team member. */
export function desktopScope({
  userType,
  userId,
  companyIds,
}: {
  userType: PersonType;
  userId: AnyId;
  companyIds: readonly AnyId[];
}): RequestScope {
  return userType === "team" ? { companyId: { $in: companyIds } } : { agentId: userId };
}

/** Seeing isn't acting: a Viewer needs a key to open, answer, withdraw or reopen a request. */
export function assertMayAct(link: MobileLink, kind: RequestKind): void {
  const key = isStaffChange(kind) ? "act.staffChanges" : "act.requests";
  if (link.kind === "employer" && !hasPermission(link, key))
    throw new PhoneError(PERMISSION_DENIED, { key });
}

export function leaverRequestClosed(link: MobileLink): Promise<boolean> {
  return hasLeftLongerAgoThan(LEAVER_REQUEST_MS, link);
}

export async function assertNotLongGone(link: MobileLink): Promise<void> {
  if (await leaverRequestClosed(link)) throw new PhoneError(LEAVER_CLOSED);
}

/** Throws 404 for a malformed id and for a request outside the scope alike. */
export async function findRequest(
  requestId: unknown,
  scope: RequestScope,
  refusal = NOT_FOUND,
): Promise<ServiceRequest> {
  const request =
    isRecordId(requestId) &&
    (await ServiceRequests.findOne({ $and: [{ _id: requestId }, scope] }).lean());
  if (!request) throw new PhoneError(refusal);
  return request;
}

/**
 * Applies the change only while the request still has the status and the agent that were read, and no entry with
 * the `newClientId`. Null otherwise.
 */
export async function changeRequest(
  { _id, status, agentId, reopenedAt }: ServiceRequest,
  change: UpdateQuery<ServiceRequest>,
  newClientId?: string,
): Promise<ServiceRequest | null> {
  const asRead = {
    _id,
    status,
    agentId,
    reopenedAt: reopenedAt ?? null,
    ...(newClientId && { "thread.clientId": { $ne: newClientId } }),
  };
  const changed = await ServiceRequests.findOneAndUpdate(asRead, change, {
    returnDocument: "after",
  }).lean();
  await resolveIfAnswered(changed);
  return changed;
}

/** Leaves `updatedAt` alone, which orders the lists. Returns the request as it is after the mark; a failure is ignored. */
export async function markRead(
  request: ServiceRequest,
  field: "clientReadAt" | "staffReadAt",
): Promise<ServiceRequest> {
  const mark = { [field]: new Date() };
  await ServiceRequests.updateOne(
    { _id: request._id },
    { $set: mark },
    { timestamps: false },
  ).catch(logged("requests", "not marked as read:"));
  return { ...request, ...mark };
}
