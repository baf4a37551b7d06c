/** Moving a task between the board's columns, and cancelling it. */
import type { tasksApi } from "@quorvex/contracts/api/tasks";
import { TASK_LIMITS, TASK_STATUSES, type TaskStatus } from "@quorvex/contracts/task";
import type { Actor } from "../../core/audit/actor.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { type Task, Tasks } from "../../records/office/tasks.ts";
import { syncSoon } from "../inbox/reminders/planReminder.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { expand } from "../shared/subject.ts";
import { findVisibleTask, serializeTask, TASK_NOT_FOUND } from "./taskAccess.ts";
import { auditCanceled, auditStatusChanged } from "./taskAudit.ts";
import { taskChanged } from "./taskNotices.ts";
import { trimmed } from "../../platform/requests/texts.ts";

/**
 * Bounds the repeated reads and writes when others keep moving the same task.
 */
const MAX_ATTEMPTS = 20;
const STATUS_INVALID = refusedInWords(400, "Geçersiz durum / Invalid status");

/** The fields to set when a task gets this status. */
function applyStatusLifecycle(task: Task, status: TaskStatus, cancelReason: string | null) {
  const now = new Date();
  const notCanceled = { canceledAt: null, cancelReason: null };
  const dates: Record<TaskStatus, Partial<Task>> = {
    todo: { ...notCanceled, startedAt: null, completedAt: null },
    inProgress: { ...notCanceled, startedAt: task.startedAt ?? now },
    done: { ...notCanceled, completedAt: now },
    canceled: { canceledAt: now, cancelReason },
  };
  return { status, ...dates[status] };
}

/**
 * Compare-and-set on the status: when somebody else moved the task meanwhile, it is read again and
 * `decide` runs again. When `decide` returns null nothing is written, and `after` is null.
 */
async function moveTask(
  actor: Actor,
  id: string,
  decide: (task: Task) => Partial<Task> | null,
): Promise<{ before: Task; after: Task | null } | Refused> {
  for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt += 1) {
    // Read again on each attempt, with the visibility check: somebody who lost sight of the task
    // meanwhile gets "not found".
    const before: Task | undefined = (await findVisibleTask(actor, id))?.toObject();
    if (!before) return TASK_NOT_FOUND;
    const changes = decide(before);
    if (!changes) return { before, after: null };
    const after = await Tasks.findOneAndUpdate(
      { _id: before._id, status: before.status },
      { $set: changes },
      { returnDocument: "after" },
    ).lean();
    if (!after) continue;
    syncSoon("task", after._id.toHexString());
    // No `before` is needed: a move changes none of the fields that decide who is told.
    taskChanged(after);
    return { before, after };
  }
  throw new Error(`the status of task ${id} keeps changing`);
}

export const changeTaskStatus = actorHandler<typeof tasksApi.changeStatus>(
  "taskController changeTaskStatus",
  async (actor, req) => {
    const status = oneOf(TASK_STATUSES, req.body.status);
    if (!status) return STATUS_INVALID;
    const { cancelReason } = req.body;
    // A reason sent as a number is accepted as its text.
    const reason = typeof cancelReason === "number" ? String(cancelReason) : trimmed(cancelReason);
    const tooLong = refuseLongText(TASK_LIMITS, { reason });
    if (tooLong) return tooLong;
    // The reason is used only when the new status is "canceled"; a blank one is stored as null.
    const move = await moveTask(actor, req.params.id, (task) =>
      task.status === status ? null : applyStatusLifecycle(task, status, reason || null),
    );
    if (move instanceof Refused) return move;
    // A move to the same column leaves no audit row, and the task is answered as it was read.
    if (move.after) await auditStatusChanged(req, move.before, move.after);
    return success(serializeTask(await expand(move.after ?? move.before)));
  },
);

export const cancelTask = actorHandler<typeof tasksApi.cancel>(
  "taskController cancelTask",
  async (actor, req) => {
    const reason = trimmed(req.body.reason) || "Cancelled";
    const tooLong = refuseLongText(TASK_LIMITS, { reason });
    if (tooLong) return tooLong;
    // Doesn't return null for a task that is already canceled, so cancelling again replaces the
    // date and the reason.
    const move = await moveTask(actor, req.params.id, (task) =>
      applyStatusLifecycle(task, "canceled", reason),
    );
    if (move instanceof Refused) return move;
    if (move.after) await auditCanceled(req, move.before, move.after);
    return success(serializeTask(await expand(move.after ?? move.before)));
  },
);
