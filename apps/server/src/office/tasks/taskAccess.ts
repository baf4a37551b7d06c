/** Who sees a task, and what they get to see of it. */
import type { TaskPerson } from "@quorvex/contracts/task";
import type { QueryFilter, Types } from "mongoose";
import type { Actor } from "../../core/audit/actor.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { type Task, type TaskRecord, Tasks } from "../../records/office/tasks.ts";
import { Companies } from "../../records/workforce/companies.ts";
import type { Expanded } from "../shared/subject.ts";

export type StoredPerson = TaskPerson<Types.ObjectId>;

export const TASK_NOT_FOUND = refusedInWords(404, "Görev bulunamadı / Task not found");

/**
 * An account owner sees every task of the tenant. A team member sees the tasks that it created, that
 * are assigned to it, or that are about a company assigned to it.
 */
export async function taskScope(actor: Actor): Promise<QueryFilter<Task>> {
  const { agentId, ownerId, ownerType } = actor;
  if (ownerType !== "team") return { agentId };
  const companies = await Companies.distinct("_id", { teamID: ownerId });
  return {
    agentId,
    $or: [{ ownerId }, { "assignee.userId": ownerId }, { company: { $in: companies } }],
  };
}

/** The rule of `taskScope`, for one task and one person of its tenant. */
export async function canSeeTask(task: Task, { userId, userType }: StoredPerson): Promise<boolean> {
  if (userType !== "team") return true;
  if (userId.equals(task.ownerId) || userId.equals(task.assignee?.userId)) return true;
  return Boolean(task.company && (await Companies.exists({ _id: task.company, teamID: userId })));
}

export async function findVisibleTask(actor: Actor, id: AnyId): Promise<TaskRecord | null> {
  return Tasks.findOne({ _id: id, ...(await taskScope(actor)) });
}

/** Without the tenant and the writers' e-mail addresses. */
export function serializeTask({ agentId: _agentId, comments, ...task }: Expanded<Task>) {
  return {
    ...task,
    comments: comments.map(({ authorEmail: _email, updatedAt: _updatedAt, ...comment }) => comment),
  };
}
