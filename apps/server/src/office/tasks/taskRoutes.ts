/*
 * Binds the endpoints of the task contract to their handlers under `/tasks`, with reading and
 * editing, status moves and comments each coming from a module of their own.
 */
import { tasksApi } from "@quorvex/contracts/api/tasks";
import { featureRouter } from "../../platform/requests/routes.ts";
import { addComment, deleteComment } from "./taskComments.ts";
import {
  createTask,
  deleteTask,
  getTask,
  listAssignableUsers,
  listTasks,
  updateTask,
} from "./taskController.ts";
import { cancelTask, changeTaskStatus } from "./taskStatus.ts";

export const taskRoutes = featureRouter("/tasks");
taskRoutes.serve(tasksApi.list, listTasks);
// Before `get`, which would read the last segment as a task id.
taskRoutes.serve(tasksApi.assignable, listAssignableUsers);
taskRoutes.serve(tasksApi.get, getTask);
taskRoutes.serve(tasksApi.create, createTask);
taskRoutes.serve(tasksApi.update, updateTask);
// Moves have their own endpoints because `updateTask` doesn't set the status.
taskRoutes.serve(tasksApi.changeStatus, changeTaskStatus);
taskRoutes.serve(tasksApi.cancel, cancelTask);
taskRoutes.serve(tasksApi.remove, deleteTask);
taskRoutes.serve(tasksApi.addComment, addComment);
taskRoutes.serve(tasksApi.removeComment, deleteComment);
