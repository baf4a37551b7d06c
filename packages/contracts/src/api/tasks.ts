/** The tenant's task board. */
import type { AssignablePerson, TaskPerson, TaskStatus, TaskView } from "../task.ts";
import type { Deletion, PagedList, Priority, Subject, Template } from "../workspace.ts";
import {
  type DescriptionDigest,
  type LoadedDigest,
  type MaybeRepeated,
  route,
  type SentOnce,
  type Success,
} from "./route.ts";

/** Only `userId` counts: the server takes the type and the name from its own records. */
export type PersonInput = Pick<TaskPerson, "userId"> & Partial<TaskPerson>;

/** A field that is left out stays as it is; null clears it. */
export interface TaskChanges extends Partial<Subject> {
  template?: Template;
  title?: string;
  description?: string;
  priority?: Priority;
  assignee?: PersonInput | null;
  dueDate?: string | null;
  tags?: string[];
}

/** Without an assignee, the task is assigned to its creator. */
export interface NewTask extends TaskChanges {
  title: string;
  status?: TaskStatus;
  projectId?: string | null;
  dependencies?: string[];
}

export interface TaskQuery {
  status?: TaskStatus;
  template?: Template;
  assigneeId?: string;
  companyId?: string;
  search?: string;
  page?: number;
  /** 200 by default, at most 500. */
  limit?: number;
}

type OneTask = Success<TaskView>;

/** A task from before `TASK_LIMITS` is still saved with its longer text. */
const OLD_TEXTS = { longTexts: ["description"] };

export const tasksApi = {
  list: route("GET", "/tasks").typed<{ query: TaskQuery; response: PagedList<TaskView> }>(),
  assignable: route("GET", "/tasks/assignable-users").typed<{
    response: Success<AssignablePerson[]>;
  }>(),
  get: route("GET", "/tasks/:id").typed<{ response: OneTask }>(),
  create: route("POST", "/tasks").typed<{
    body: NewTask & SentOnce;
    response: OneTask & MaybeRepeated;
  }>(),
  /** `loadedDigest` is that of the tags as they were loaded. */
  update: route("PATCH", "/tasks/:id", OLD_TEXTS).typed<{
    body: TaskChanges & LoadedDigest & DescriptionDigest;
    response: OneTask;
  }>(),
  changeStatus: route("PATCH", "/tasks/:id/status").typed<{
    body: { status: TaskStatus; cancelReason?: string };
    response: OneTask;
  }>(),
  cancel: route("PATCH", "/tasks/:id/cancel").typed<{
    body: { reason?: string };
    response: OneTask;
  }>(),
  remove: route("DELETE", "/tasks/:id").typed<Deletion>(),
  addComment: route("POST", "/tasks/:id/comments").typed<{
    body: SentOnce & { text: string; mentions?: PersonInput[] };
    response: OneTask;
  }>(),
  removeComment: route("DELETE", "/tasks/:id/comments/:commentId").typed<{
    body: { reason?: string };
    response: OneTask;
  }>(),
};
