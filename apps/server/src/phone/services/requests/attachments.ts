/*
 * Turns the attachment ids that a phone sends into the file details kept with a request, by a
 * lookup limited to the account and company of the link.
 */
import { MAX_ATTACHMENTS } from "@quorvex/contracts/serviceRequest";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { AVAILABLE, Files } from "../../../records/documents/files.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import type { StoredAttachment } from "../../../records/phone/serviceRequests.ts";

/** The files that this account uploaded for this company. Any other id is dropped without an error. */
export async function resolveAttachments(
  link: MobileLink,
  attachmentIds: unknown,
): Promise<StoredAttachment[] | undefined> {
  // Malformed ids go before the cut, so they take up none of the allowed places. Anything but an
  // array counts as no ids.
  const ids = Array.isArray(attachmentIds)
    ? attachmentIds.filter(isRecordId).slice(0, MAX_ATTACHMENTS)
    : [];
  if (ids.length === 0) return undefined;
  const files = await Files.find({
    _id: { $in: ids },
    pool: "mobile",
    ...AVAILABLE,
    ownerId: link.accountId,
    company: link.companyId,
  })
    .select("originalName size mime")
    .lean();
  // No match gives undefined, the same answer as no attachments.
  if (files.length === 0) return undefined;
  return files.map(({ _id, originalName, size, mime }) => ({
    fileId: _id,
    name: originalName,
    size,
    mime,
  }));
}
