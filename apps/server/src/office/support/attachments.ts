import { MAX_ATTACHMENTS } from "@quorvex/contracts/supportTicket";
import type { Actor } from "../../core/audit/actor.ts";
import type { Refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { AVAILABLE, Files } from "../../records/documents/files.ts";
import type { SupportTicket } from "../../records/office/supportTickets.ts";
import { fieldsOf } from "../shared/input.ts";
import { scopeOf } from "../shared/ownScope.ts";
import { REFUSALS } from "./supportRefusals.ts";

const MAX_NAME_LENGTH = 250;

/** The distinct file ids in the order sent; null when the value is malformed. */
function fileIdsOf(value: unknown): string[] | null {
  if (!Array.isArray(value) || value.length > MAX_ATTACHMENTS) return null;
  const ids = value.map((entry: unknown) => fieldsOf(entry)["fileId"] ?? entry);
  return ids.every(isRecordId) ? [...new Set(ids.map((id) => id.toLowerCase()))] : null;
}

/**
 * An account owner may attach any support file of the tenant, a team member only its own uploads.
 * Name, size and type come from the file's record, never from the request.
 */
export async function resolveAttachments(
  actor: Actor,
  value: unknown,
): Promise<SupportTicket["attachments"] | Refused> {
  const ids = fileIdsOf(value ?? []);
  if (!ids) return REFUSALS.attachmentInvalid;
  if (ids.length === 0) return [];
  const files = await Files.find(
    { _id: { $in: ids }, ...scopeOf(actor), pool: "support", ...AVAILABLE },
    "originalName size mime",
  ).lean();
  if (files.length < ids.length) return REFUSALS.attachmentInvalid;
  return ids
    .flatMap((id) => files.filter(({ _id }) => _id.equals(id)))
    .map(({ _id, originalName, size, mime }) => ({
      fileId: _id,
      name: (originalName || "file").slice(0, MAX_NAME_LENGTH),
      size,
      mime,
    }));
}
