/** A task on a tenant's board. */
import type { PersonType } from "./account.ts";
import type {
  Authored,
  ExpandedSubject,
  Owned,
  Priority,
  Subject,
  Template,
  Timestamps,
} from "./workspace.ts";

export const TASK_STATUSES = ["todo", "inProgress", "done", "canceled"] as const;
export type TaskStatus = (typeof TASK_STATUSES)[number];

/** The longest texts and lists that a request may bring. Older tasks can hold longer ones. */
export const TASK_LIMITS = {
  title: 500,
  description: 20_000,
  comment: 5_000,
  comments: 500,
  reason: 2_000,
  tags: 100,
  tag: 100,
  mentions: 100,
  dependencies: 100,
} as const;

/** An assignee, or a person mentioned in a comment. The name is a copy. */
export interface TaskPerson<Id = string> {
  userId: Id;
  userType: PersonType;
  userName?: string;
}

export interface AssignablePerson extends Required<TaskPerson> {
  email: string;
}

export interface TaskComment<Id = string, Instant = string>
  extends Authored<Id>, Timestamps<Instant> {
  _id: Id;
  text: string;
  mentions: (TaskPerson<Id> & { _id: Id })[];
  /** Reserved: no route sets it. */
  editedAt?: Instant | null;
}

/** Reserved: no route writes one. */
export interface TaskAttachment<Id = string, Instant = string> extends Timestamps<Instant> {
  _id: Id;
  name: string;
  url: string;
  size?: number;
  mimeType?: string;
  uploadedBy?: Id;
  uploadedByName?: string;
}

export interface Task<Id = string, Instant = string>
  extends Owned<Id>, Subject<Id>, Timestamps<Instant> {
  _id: Id;
  /** The tenant. */
  agentId: Id;
  template: Template;
  title: string;
  description: string;
  status: TaskStatus;
  priority: Priority;
  assignee: TaskPerson<Id> | null;
  dueDate: Instant | null;
  startedAt: Instant | null;
  completedAt: Instant | null;
  canceledAt: Instant | null;
  cancelReason: string | null;
  tags: string[];
  /** Reserved: stored as given at creation. */
  projectId: Id | null;
  dependencies: Id[];
  attachments: TaskAttachment<Id, Instant>[];
  /** Oldest first. */
  comments: TaskComment<Id, Instant>[];
}

export type TaskCommentView = Omit<TaskComment, "authorEmail" | "updatedAt">;

/**
 * Read a task with `tasksApi.get` before editing it: a list cuts a long description or comment, and
 * includes only the latest comments.
 */
export interface TaskView
  extends Omit<Task, "agentId" | "comments" | keyof Subject>, ExpandedSubject {
  comments: TaskCommentView[];
  /** Only in a list. */
  commentCount?: number;
}

/** The payload of the live event `task:update`. The desktop reads the task again. */
export type TaskUpdate = { id: string; deleted?: true };
