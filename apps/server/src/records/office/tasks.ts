/** Collection `tasks`: the task boards of all tenants. Written by `office/tasks`; the reminders read it. */
import { TASK_STATUSES, type Task as TaskFields } from "@quorvex/contracts/task";
import mongoose, { type HydratedDocument, Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import {
  author,
  noDate,
  personType,
  priority,
  requiredId,
  requiredText,
  subject,
  template,
  WORKSPACE_OPTIONS,
} from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type Task = TaskFields<Types.ObjectId, Date>;
/**
 * The loaded document with its Mongoose methods such as `save`; `Task` is the plain data.
 */
export type TaskRecord = HydratedDocument<Task>;

const { ObjectId } = Schema.Types;
/**
 * Shared by mentions and the assignee. An assignee may be null, but once set it needs both
 * `userId` and `userType`.
 */
const person = { userId: requiredId, userType: personType, userName: String };

/**
 * `editedAt` is separate from the automatic `updatedAt` and stays absent until code sets it, so it
 * can mark a real edit of the text.
 */
const CommentSchema = new Schema(
  { text: requiredText, ...author, mentions: [new Schema(person)], editedAt: Date },
  { timestamps: true },
);

/**
 * `uploadedByName` is stored next to the id, so showing it needs no lookup, but nothing in the
 * schema refreshes it when the person is renamed.
 */
const AttachmentSchema = new Schema(
  {
    name: { type: String, required: true },
    url: { type: String, required: true },
    size: Number,
    mimeType: String,
    uploadedBy: ObjectId,
    uploadedByName: String,
  },
  { timestamps: true },
);

/**
 * The schema does not tie `startedAt`, `completedAt`, `canceledAt` or `cancelReason` to `status`.
 * Code that changes the status must write or clear the matching fields itself.
 */
const schema = recordSchema<Task>(
  {
    ownerId: requiredId,
    ownerType: personType,
    ownerName: String,
    agentId: { ...requiredId, ref: "Users", index: true },
    template,
    title: requiredText,
    description: { type: String, default: "" },
    status: { type: String, enum: TASK_STATUSES, default: "todo", index: true },
    priority,
    assignee: { type: subRecord(person), default: null },
    dueDate: noDate,
    startedAt: noDate,
    completedAt: noDate,
    canceledAt: noDate,
    cancelReason: { type: String, default: null },
    ...subject,
    tags: [String],
    projectId: { type: ObjectId, default: null },
    dependencies: [{ type: ObjectId, ref: "Task" }],
    attachments: [AttachmentSchema],
    comments: [CommentSchema],
  },
  { ...WORKSPACE_OPTIONS, collection: "tasks" },
);

// Serves queries by company alone. The index on tenant and company cannot do that well, because it
// starts with `agentId`.
schema.index({ company: 1 });
schema.index({ agentId: 1, status: 1, createdAt: -1 });
schema.index({ agentId: 1, "assignee.userId": 1, status: 1 });
schema.index({ agentId: 1, company: 1, createdAt: -1 });
schema.index({ ownerId: 1, status: 1 });

export const Tasks = mongoose.model("Task", schema);
