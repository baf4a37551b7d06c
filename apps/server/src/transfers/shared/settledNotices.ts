/** A notice that asks an agent for something leaves the inbox once that is settled. */
import type { TransferRole } from "@quorvex/contracts/companyTransfer";
import { blockersOf } from "@quorvex/rules/transfers/openItems";
import { hasToAnswer, isOpen } from "@quorvex/rules/transfers/transferRules";
import { resolve } from "../../core/notifications/notify.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import { type Notification, Notifications } from "../../records/core/notifications.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { revertObstacle } from "../completion/revertRules.ts";
import { safe } from "./safe.ts";

type Item = Pick<Notification, "agentId" | "code" | "dedupeKey">;

type Asks = (t: CompanyTransfer, role: TransferRole) => boolean | Promise<boolean>;

/** Whether the notice still asks this side for something. A code that isn't here only reports what has happened. */
const STILL_ASKS = new Map<string, Asks>([
  ["transferDraft", hasToAnswer],
  ["transferIncoming", hasToAnswer],
  ["transferNeedsApproval", hasToAnswer],
  ["transferDirectorStarted", hasToAnswer],
  ["transferReminder", hasToAnswer],
  [
    "transferBlocked",
    ({ status, openItems }, role) =>
      isOpen(status) && blockersOf(role, openItems.blockers).length > 0,
  ],
  ["transferAdminReview", ({ adminQueue }) => adminQueue],
  [
    "transferRevertRequested",
    async (t) => t.status === "completed" && ["OPEN", null].includes(await revertObstacle(t)),
  ],
]);

function keyPrefixOf({ _id }: CompanyTransfer): string {
  return `transfer:${_id.toHexString()}:`;
}

function openItemsUnder(keyPrefix: string): Promise<Item[]> {
  return Notifications.find({
    dedupeKey: { $regex: `^${keyPrefix}` },
    code: { $in: [...STILL_ASKS.keys()] },
    resolvedAt: null,
  })
    .select("agentId code dedupeKey")
    .lean();
}

async function resolveAmong(items: readonly Item[], t: CompanyTransfer): Promise<void> {
  for (const { agentId, code, dedupeKey } of items) {
    const role = isSameId(agentId, t.fromAgentId) ? "from" : "to";
    if (!(await STILL_ASKS.get(code)?.(t, role))) await resolve({ agentId, dedupeKey });
  }
}

/** Call it after each change of a transfer. */
export async function resolveSettled(t: CompanyTransfer): Promise<void> {
  await safe("settledNotices", async () => resolveAmong(await openItemsUnder(keyPrefixOf(t)), t));
}

/** Call it after HMRC has accepted a submission of the company, which rules out a reversal. */
export async function resolveRuledOutReversals(companyId: AnyId): Promise<void> {
  const asked = { companyId, status: "completed", "revertRequest.byType": { $ne: null } } as const;
  for (const t of await CompanyTransfers.find(asked).lean()) await resolveSettled(t);
}

/** For notices that were raised after the change which settled them, and for those that only time settles. */
export async function resolveForgotten(): Promise<void> {
  await safe("settledNotices", async () => {
    const items = await openItemsUnder("transfer:");
    const ids = new Set(items.flatMap(({ dedupeKey }) => dedupeKey.split(":").slice(1, 2)));
    for (const t of await CompanyTransfers.find({ _id: { $in: [...ids] } }).lean()) {
      const key = keyPrefixOf(t);
      await resolveAmong(
        items.filter(({ dedupeKey }) => dedupeKey.startsWith(key)),
        t,
      );
    }
  });
}
