import type { NewTask, PersonInput, TaskChanges, TaskQuery } from "@quorvex/contracts/api/tasks";
import type { AssignablePerson, TaskStatus, TaskView } from "@quorvex/contracts/task";
import type { PagedList } from "@quorvex/contracts/workspace";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { tasksAPI } from "../../api/services/workspace.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { dataOf, removeWith, upsert, withoutId } from "../lists.ts";

const SAVE_FAILED = "slices.tasks.saveFailed";

export const fetchTasks = readAction(
  "tasks/fetchTasks",
  "slices.tasks.listFailed",
  async (query?: TaskQuery) => {
    const { data, pagination } = await tasksAPI.list(query);
    return { items: data, pagination };
  },
);
export const fetchAssignableUsers = readAction(
  "tasks/fetchAssignableUsers",
  "slices.tasks.usersFailed",
  () => dataOf(tasksAPI.assignableUsers()),
);
export const createTask = asyncAction("tasks/createTask", SAVE_FAILED, (task: NewTask) =>
  dataOf(tasksAPI.create(task)),
);
export const updateTask = asyncAction(
  "tasks/updateTask",
  SAVE_FAILED,
  ({ id, patch }: { id: string; patch: TaskChanges }) => dataOf(tasksAPI.update(id, patch)),
);
export const changeTaskStatus = asyncAction(
  "tasks/changeTaskStatus",
  "slices.tasks.statusFailed",
  ({ id, status, cancelReason }: { id: string; status: TaskStatus; cancelReason?: string }) =>
    dataOf(tasksAPI.changeStatus(id, status, cancelReason)),
);
export const cancelTask = asyncAction(
  "tasks/cancelTask",
  "slices.tasks.statusFailed",
  ({ id, reason }: { id: string; reason?: string }) => dataOf(tasksAPI.cancel(id, reason)),
);
export const addTaskComment = asyncAction(
  "tasks/addTaskComment",
  SAVE_FAILED,
  ({ taskId, text, mentions }: { taskId: string; text: string; mentions?: PersonInput[] }) =>
    dataOf(tasksAPI.addComment(taskId, text, mentions)),
);
export const deleteTaskComment = asyncAction(
  "tasks/deleteTaskComment",
  SAVE_FAILED,
  ({ id, commentId }: { id: string; commentId: string }) =>
    dataOf(tasksAPI.deleteComment(id, commentId)),
);
export const deleteTask = asyncAction(
  "tasks/deleteTask",
  "slices.tasks.deleteFailed",
  removeWith(tasksAPI.delete),
);

const initialState = {
  items: [] as TaskView[],
  pagination: null as PagedList<TaskView>["pagination"] | null,
  assignableUsers: [] as AssignablePerson[],
  lastFetch: null as number | null,
  loading: idleFlags("list", "users", "create", "update", "status", "delete", "comment"),
  error: null as Failure | null,
};

function takeTask(state: typeof initialState, task: TaskView): void {
  upsert(state.items, task);
}

export const tasksSlice = createSlice({
  name: "tasks",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    track(fetchTasks, "list", (state, page) =>
      Object.assign(state, page, { lastFetch: Date.now() }),
    );
    track(fetchAssignableUsers, "users", {
      keepsError: true,
      done: (state, assignableUsers) => Object.assign(state, { assignableUsers }),
    });
    track(createTask, "create", takeTask);
    track(updateTask, "update", takeTask);
    track(changeTaskStatus, "status", takeTask);
    track(cancelTask, "status", takeTask);
    track(addTaskComment, "comment", takeTask);
    track(deleteTaskComment, "comment", takeTask);
    track(deleteTask, "delete", (state, id) => {
      state.items = withoutId(state.items, id);
    });
  }),
});
