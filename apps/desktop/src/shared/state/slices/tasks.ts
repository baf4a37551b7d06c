/*
 * Keeps the tasks, the people they can be assigned to and a flag for each kind of request. The
 * list has two sources, a single page or a whole board put together from four columns, and either
 * one replaces `items`. Writes to a task or its comments resolve to the whole task, which is then
 * upserted, while a deletion resolves to the id to take out.
 */
import type { NewTask, TaskChanges, TaskQuery, tasksApi } from "@quorvex/contracts/api/tasks";
import type { AssignablePerson, TaskStatus, TaskView } from "@quorvex/contracts/task";
import type { PagedList } from "@quorvex/contracts/workspace";
import type { DescriptionDigest, LoadedDigest, SentOnce } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import type { InputOf } from "../../api/service.ts";
import { tasksAPI } from "../../api/services/workspace.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import { dataOf, dataOfCreate, removeWith, upsert, withoutId } from "../lists.ts";

const SAVE_FAILED = "slices.tasks.saveFailed";

export const fetchTasks = readAction(
  "tasks/fetchTasks",
  "slices.tasks.listFailed",
  async (query?: TaskQuery) => {
    // Takes the answer apart itself because `pagination` stands beside `data` and both are needed.
    const { data, pagination } = await tasksAPI.list(query);
    return { items: data, pagination };
  },
);
const PAGE_SIZE = 500;
/**
 * With pages of 500 this comes to at most 10 requests for each open column.
 */
const MAX_OPEN_TASKS = 5_000;

/**
 * Reads up to `most` tasks of one status. The first page goes alone because only its answer tells
 * how many pages there are; the others then run side by side. A failure of any page fails the
 * column, and with it the board.
 */
async function readColumn(status: TaskStatus, most: number) {
  // A small `most` is also the page size: 20 asks for one page of 20, while 5,000 asks for pages
  // of 500. A `most` above 500 that isn't a multiple of it is rounded up to whole pages.
  const limit = Math.min(most, PAGE_SIZE);
  const { data, pagination } = await tasksAPI.list({ status, limit });
  // Pages still to read. 1,200 tasks in pages of 500 make 3 pages, the cap allows 10, so 3 - 1 = 2
  // remain.
  const laterPages = Math.min(pagination.totalPages, Math.ceil(most / limit)) - 1;
  // With no pages at all the count above is -1, hence the floor. Page 1 is already here, so index
  // 0 asks for page 2. The results keep page order whichever answer comes first.
  const later = await Promise.all(
    Array.from({ length: Math.max(0, laterPages) }, (_, index) =>
      dataOf(tasksAPI.list({ status, limit, page: index + 2 })),
    ),
  );
  const tasks = [data, ...later].flat();
  // How many tasks of this status the cap left out: 5,200 in total with 5,000 read gives 200.
  return { status, tasks, unread: pagination.total - tasks.length };
}

/** Reads each status on its own, so that finished tasks can't push old open ones out of the newest page. */
export const fetchBoard = readAction(
  "tasks/fetchBoard",
  "slices.tasks.listFailed",
  (finishedLimit: number) =>
    Promise.all([
      readColumn("todo", MAX_OPEN_TASKS),
      readColumn("inProgress", MAX_OPEN_TASKS),
      readColumn("done", finishedLimit),
      readColumn("canceled", finishedLimit),
    ]),
);

export const fetchAssignableUsers = readAction(
  "tasks/fetchAssignableUsers",
  "slices.tasks.usersFailed",
  () => dataOf(tasksAPI.assignableUsers()),
);
/**
 * `clientId` goes only with the creation. The update passed as second argument sends the same
 * fields without it, under the id it is handed.
 */
export const createTask = asyncAction(
  "tasks/createTask",
  SAVE_FAILED,
  ({ clientId, ...task }: NewTask & SentOnce) =>
    dataOfCreate(tasksAPI.create({ ...task, clientId }), (id) => tasksAPI.update(id, task)),
);
export const updateTask = asyncAction(
  "tasks/updateTask",
  SAVE_FAILED,
  ({ id, patch }: { id: string; patch: TaskChanges & LoadedDigest & DescriptionDigest }) =>
    dataOf(tasksAPI.update(id, patch)),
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
  ({ taskId, ...comment }: { taskId: string } & InputOf<typeof tasksApi.addComment>) =>
    dataOf(tasksAPI.addComment(taskId, comment)),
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

/**
 * `lastFetch` is a time in milliseconds, null until a list or a board has been read.
 */
const initialState = {
  items: [] as TaskView[],
  pagination: null as PagedList<TaskView>["pagination"] | null,
  assignableUsers: [] as AssignablePerson[],
  lastFetch: null as number | null,
  loading: idleFlags("list", "users", "create", "update", "status", "delete", "comment"),
  error: null as Failure | null,
};

/**
 * Takes the server's copy as a whole. A task that isn't in the list yet is added, so a change can
 * arrive before any list was read.
 */
function takeTask(state: typeof initialState, task: TaskView): void {
  upsert(state.items, task);
}

export const tasksSlice = createSlice({
  name: "tasks",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // `page` holds `items` and `pagination`, so one assignment replaces both and they stay a pair.
    track(fetchTasks, "list", (state, page) =>
      Object.assign(state, page, { lastFetch: Date.now() }),
    );
    track(fetchBoard, "list", (state, columns) => {
      // A task that moves between two of the reads comes twice.
      const byId = new Map(columns.flatMap(({ tasks }) => tasks).map((task) => [task._id, task]));
      Object.assign(state, { items: [...byId.values()], lastFetch: Date.now() });
    });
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
    // The payload is the id of the deleted task, not a task.
    track(deleteTask, "delete", (state, id) => {
      state.items = withoutId(state.items, id);
    });
  }),
});
