/**
 * The desktop's notices that a request waits for an answer: they go once somebody of the office has answered, or the
 * request is closed. Works in the phone's processes, too, but for `resolveAnswered`, which reads the inbox.
 */
import { OPEN_STATUSES } from "@quorvex/contracts/serviceRequest";
import { isOpenStatus } from "@quorvex/rules/phone/mobilePolicy";
import { resolve } from "../../../core/notifications/notify.ts";
import { escapePattern } from "../../../platform/database/literalPattern.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { Notifications } from "../../../records/core/notifications.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";

const WAITING = ["request.reminder", "request.reopened"] as const;

type Settling = Pick<ServiceRequest, "_id" | "agentId" | "status" | "firstResponseAt">;

/** Called after each change of a request, and after its reminder, which an answer may have overtaken. */
export async function resolveIfAnswered(request: Settling | null): Promise<void> {
  if (!request || (isOpenStatus(request.status) && !request.firstResponseAt)) return;
  const { _id, agentId } = request;
  await Promise.all(
    WAITING.map((code) => resolve({ agentId, dedupeKey: `${code}:${String(_id)}` })),
  );
}

/** Resolves the notices that a crash, or an earlier release, has left open. */
export async function resolveAnswered(): Promise<number> {
  const open = await Notifications.find({
    // One pattern a code: with alternatives in a pattern, the database would read the whole index.
    dedupeKey: { $in: WAITING.map((code) => new RegExp(`^${escapePattern(code)}:`, "u")) },
    resolvedAt: null,
  })
    .select("agentId dedupeKey")
    .lean();
  const requestOf = ({ dedupeKey }: { dedupeKey: string }) => dedupeKey.split(":")[1] ?? "";
  const waiting = await ServiceRequests.distinct("_id", {
    _id: { $in: open.map(requestOf).filter(isRecordId) },
    status: { $in: OPEN_STATUSES },
    firstResponseAt: null,
  });
  const waitingIds = new Set(waiting.map(String));
  const answered = open.filter((notice) => !waitingIds.has(requestOf(notice)));
  for (const { agentId, dedupeKey } of answered) await resolve({ agentId, dedupeKey });
  return answered.length;
}
