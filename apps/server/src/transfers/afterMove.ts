/** What the agents do after a move: tick their checklists, and review the pay runs that came along. */
import type { TodoKey } from "@quorvex/contracts/companyTransfer";
import { idText } from "@quorvex/rules/rti/fieldText";
import { isRecordId } from "../platform/database/recordId.ts";
import { PayrollBatches } from "../records/payRuns/payrollBatches.ts";
import { type Actor, assertAgentSide, companyForFrom, loadFor } from "./shared/actors.ts";
import { updateWhere } from "./shared/state.ts";
import { refusal } from "./shared/transferError.ts";
import { isTodoOf } from "./views.ts";

const MAX_BATCH_ID_LENGTH = 100;

export async function setTodo(
  actor: Actor,
  id: unknown,
  { key, done }: { key?: unknown; done?: unknown },
): Promise<{ todoDone: TodoKey[] }> {
  const { t, role } = await loadFor(actor, id);
  if (t.status !== "completed") throw refusal.state();
  if (!isTodoOf(role, key)) throw refusal.input("key");
  const change = done === false ? { $pull: { todoDone: key } } : { $addToSet: { todoDone: key } };
  const next = await updateWhere(t, { status: "completed" }, change);
  if (!next) throw refusal.state();
  return { todoDone: next.todoDone.filter((ticked) => isTodoOf(role, ticked)) };
}

/** `batchId` is the run's record id or its own `batchId`. */
export async function carriedReview(actor: Actor, batchId: string): Promise<{ ok: true }> {
  assertAgentSide(actor);
  const key = batchId.slice(0, MAX_BATCH_ID_LENGTH);
  const named = isRecordId(key) ? { $or: [{ _id: key }, { batchId: key }] } : { batchId: key };
  const run = await PayrollBatches.findOne(named).select("company carriedOver").lean();
  if (!run?.carriedOver?.transferId) throw refusal.notFound();
  await companyForFrom(actor, idText(run.company));
  // A move or revert meanwhile has replaced the mark: this review must not count for the next agent.
  const { matchedCount } = await PayrollBatches.updateOne(
    { _id: run._id, "carriedOver.at": run.carriedOver.at },
    { $set: { "carriedOver.reviewedAt": new Date(), "carriedOver.reviewedBy": actor.id } },
    // A review changes no figure, so the run stays in the previous agent's archive.
    { timestamps: false },
  );
  if (matchedCount === 0) throw refusal.notFound();
  return { ok: true };
}
