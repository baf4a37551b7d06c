/** The audit records of tasks. */
import type { Request } from "express";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import type { Task } from "../../records/office/tasks.ts";
import type { Expanded } from "../shared/subject.ts";

type ExpandedTask = Expanded<Task>;
type Comment = Task["comments"][number];

const PREVIEW_LENGTH = 80;

function entryOf(req: Request, { _id, title, company }: Task | ExpandedTask) {
  return { req, entity: { type: "Task", id: _id, name: title }, companyId: company?._id };
}

function summaryOf({ title, template, status, company }: ExpandedTask) {
  return { title, template, status, companyName: company?.companyName ?? null };
}

function commentSummaryOf({ title }: Task, { _id, text }: Pick<Comment, "_id" | "text">) {
  return { title, commentId: _id, textPreview: text.slice(0, PREVIEW_LENGTH) };
}

export function auditCreated(req: Request, task: ExpandedTask) {
  return auditLog({
    ...entryOf(req, task),
    action: ACTIONS.TASK_CREATED,
    after: task,
    meta: {
      ...summaryOf(task),
      priority: task.priority,
      assigneeId: task.assignee?.userId.toHexString() ?? null,
      assigneeName: task.assignee?.userName ?? null,
      dueDate: task.dueDate,
    },
  });
}

export function auditUpdated(req: Request, before: ExpandedTask, after: ExpandedTask) {
  const action = ACTIONS.TASK_UPDATED;
  return auditLog({ ...entryOf(req, after), action, before, after, meta: summaryOf(after) });
}

export function auditStatusChanged(req: Request, before: Task, after: Task) {
  const { title, status, cancelReason, assignee } = after;
  return auditLog({
    ...entryOf(req, after),
    action: ACTIONS.TASK_STATUS_CHANGED,
    reason: cancelReason ?? undefined,
    meta: {
      title,
      previousStatus: before.status,
      newStatus: status,
      cancelReason,
      assigneeName: assignee?.userName ?? null,
    },
  });
}

export function auditCanceled(req: Request, before: Task, after: Task) {
  const { title, cancelReason } = after;
  return auditLog({
    ...entryOf(req, after),
    action: ACTIONS.TASK_CANCELED,
    reason: cancelReason ?? undefined,
    meta: { title, previousStatus: before.status, cancelReason },
  });
}

export function auditDeleted(req: Request, before: ExpandedTask, reason?: string) {
  const action = ACTIONS.TASK_DELETED;
  return auditLog({ ...entryOf(req, before), action, before, reason, meta: summaryOf(before) });
}

export function auditCommentAdded(
  req: Request,
  task: Task,
  comment: Pick<Comment, "_id" | "text"> & { mentions: readonly { userName?: string }[] },
) {
  return auditLog({
    ...entryOf(req, task),
    action: ACTIONS.TASK_COMMENT_ADDED,
    meta: {
      ...commentSummaryOf(task, comment),
      mentionCount: comment.mentions.length,
      mentionedNames: comment.mentions.map(({ userName }) => userName).filter(Boolean),
    },
  });
}

export function auditCommentDeleted(req: Request, task: Task, comment: Comment, reason?: string) {
  return auditLog({
    ...entryOf(req, task),
    action: ACTIONS.TASK_COMMENT_DELETED,
    reason,
    meta: { ...commentSummaryOf(task, comment), deletedAuthorName: comment.authorName },
  });
}
