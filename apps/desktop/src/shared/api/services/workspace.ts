import { eventsApi } from "@quorvex/contracts/api/events";
import { notesApi } from "@quorvex/contracts/api/notes";
import { supportApi } from "@quorvex/contracts/api/support";
import { tasksApi } from "@quorvex/contracts/api/tasks";
import type { TaskStatus } from "@quorvex/contracts/task";
import { call } from "../client.ts";
import { service, withField, withReason } from "../service.ts";

export const notesAPI = {
  ...service({
    list: notesApi.list,
    get: notesApi.get,
    create: notesApi.create,
    update: notesApi.update,
  }),
  delete: withReason(notesApi.remove),
};

export const tasksAPI = {
  ...service({
    list: tasksApi.list,
    assignableUsers: tasksApi.assignable,
    get: tasksApi.get,
    create: tasksApi.create,
    update: tasksApi.update,
    addComment: tasksApi.addComment,
    deleteComment: tasksApi.removeComment,
  }),
  changeStatus: (id: string, status: TaskStatus, cancelReason?: string) =>
    call(tasksApi.changeStatus, { params: { id }, body: { status, cancelReason } }),
  cancel: withField(tasksApi.cancel, "reason"),
  delete: withReason(tasksApi.remove),
};

export const eventsAPI = {
  ...service({
    list: eventsApi.list,
    get: eventsApi.get,
    create: eventsApi.create,
    update: eventsApi.update,
    move: eventsApi.move,
    deleteNote: eventsApi.removeNote,
  }),
  addNote: withField(eventsApi.addNote, "note"),
  delete: withReason(eventsApi.remove),
};

export const supportAPI = {
  ...service({
    list: supportApi.list,
    create: supportApi.create,
    get: supportApi.get,
    reply: supportApi.reply,
  }),
  updateStatus: withField(supportApi.changeStatus, "status"),
};
