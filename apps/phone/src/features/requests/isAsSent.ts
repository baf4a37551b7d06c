import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import { type ClientRequestDetail, REQUEST_LIMITS } from "@quorvex/contracts/serviceRequest";

/** The service trims texts, spaces out postcodes and leaves out what is empty or false. */
function plain(value: unknown): string {
  const isGiven = typeof value === "string" || typeof value === "number" || value === true;
  return isGiven ? String(value).replaceAll(/\s/gu, "").toLowerCase() : "";
}

/** True if `whole` has every value of `part`. */
function hasAll(whole: unknown, part: unknown): boolean {
  if (typeof part !== "object" || part === null) return plain(part) === plain(whole);
  const values = (whole ?? {}) as Record<string, unknown>;
  return Object.entries(part).every(([name, value]) => hasAll(values[name], value));
}

const isSame = (one: unknown, other: unknown): boolean => hasAll(one, other) && hasAll(other, one);

/** False if the stored request may be an earlier version. A Viewer's answer can lack the amounts that tell. */
export function isAsSent(
  stored: Pick<ClientRequestDetail, "payload" | "subject" | "attachments" | AboutId>,
  sent: NewRequest,
): boolean {
  const { payload, subject, publicationId, batchId, employeeId, attachmentIds = [] } = sent;
  const about = { publicationId, batchId, employeeId };
  const files = stored.attachments.map(({ fileId }) => fileId);
  return (
    isSame(stored.payload, payload) &&
    plain(stored.subject) === plain(subject?.slice(0, REQUEST_LIMITS.subject)) &&
    Object.entries(about).every(([name, id]) => !id || stored[name as AboutId] === id) &&
    files.length === attachmentIds.length &&
    files.every((id) => attachmentIds.includes(id))
  );
}

type AboutId = "publicationId" | "batchId" | "employeeId";
