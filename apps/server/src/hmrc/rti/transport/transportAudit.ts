/** Audit log entries for the exchange with HMRC. */
import type { AuditContext } from "@quorvex/contracts/queueJobs";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import type { MessageKind } from "../../govtalk/hmrcService.ts";

/**
 * The FPS keys also type the `event` parameter of `auditExchange`, so both kinds need the same
 * four events.
 */
const EVENTS = {
  FPS: {
    submitted: ACTIONS.FPS_SUBMITTED,
    accepted: ACTIONS.FPS_ACCEPTED,
    rejected: ACTIONS.FPS_REJECTED,
    failed: ACTIONS.FPS_FAILED,
  },
  EPS: {
    submitted: ACTIONS.EPS_SUBMITTED,
    accepted: ACTIONS.EPS_ACCEPTED,
    rejected: ACTIONS.EPS_REJECTED,
    failed: ACTIONS.EPS_FAILED,
  },
} as const;

const UNNAMED: Readonly<Record<MessageKind, string>> = { FPS: "Batch", EPS: "EPS" };

/**
 * A batch name wins. Without one, id 42 gives "Batch 42" for FPS and "EPS 42" for EPS; with
 * neither, the name is just the kind.
 */
function nameOf(kind: MessageKind, { batchName, batchId }: AuditContext): string {
  return batchName || (batchId ? `${UNNAMED[kind]} ${batchId}` : kind);
}

/** Writes an entry only if the acting user or the agent is known. */
export async function auditExchange(
  kind: MessageKind,
  event: keyof (typeof EVENTS)["FPS"],
  context: AuditContext,
  meta: Readonly<Record<string, unknown>>,
): Promise<void> {
  const { actorId, agentId, companyId, batchId, taxYear, taxMonth } = context;
  // An agent alone is enough: its id then also stands in as the actor. Otherwise the function
  // returns silently, without an error for the caller.
  if (!actorId && !agentId) return;
  await auditLog({
    action: EVENTS[kind][event],
    actorIdOverride: actorId ?? agentId,
    agentId,
    companyId,
    entity: { type: kind, id: batchId, name: nameOf(kind, context) },
    meta: { ...meta, batchId, taxYear, taxMonth },
  });
}
