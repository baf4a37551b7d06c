/** The comments on a task. Each is added or removed with one atomic update, so simultaneous ones all count. */
import type { tasksApi } from "@quorvex/contracts/api/tasks";
import { TASK_LIMITS } from "@quorvex/contracts/task";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { type Task, type TaskRecord, Tasks } from "../../records/office/tasks.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { authorFieldsOf, mayDelete } from "../shared/author.ts";
import { normalizeArray } from "../shared/input.ts";
import { sentRecordId } from "../shared/sentOnce.ts";
import { expand } from "../shared/subject.ts";
import { resolvePeople } from "./assignees.ts";
import { findVisibleTask, serializeTask, TASK_NOT_FOUND } from "./taskAccess.ts";
import { auditCommentAdded, auditCommentDeleted } from "./taskAudit.ts";
import { notifyMentioned, taskChanged } from "./taskNotices.ts";
import { trimmed } from "../../platform/requests/texts.ts";

const COMMENT_EMPTY = refusedInWords(400, "Yorum boş olamaz / The comment cannot be empty");
const TOO_MANY_MENTIONS = refusedInWords(
  400,
  `En fazla ${TASK_LIMITS.mentions} kişi etiketlenebilir / At most ${TASK_LIMITS.mentions} people can be mentioned`,
);
const TOO_MANY_COMMENTS = refusedInWords(
  400,
  `Bir görevde en fazla ${TASK_LIMITS.comments} yorum olabilir / A task can have at most ${TASK_LIMITS.comments} comments`,
);
const COMMENT_NOT_FOUND = refusedInWords(404, "Yorum bulunamadı / Comment not found");
const NOT_YOUR_COMMENT = refusedInWords(
  403,
  "Bu yorumu silme yetkiniz yok / You cannot delete this comment",
);

async function answerWith(record: TaskRecord | null) {
  return record ? success(serializeTask(await expand<Task>(record.toObject()))) : TASK_NOT_FOUND;
}

export const addComment = actorHandler<typeof tasksApi.addComment>(
  "taskController addComment",
  async (actor, req) => {
    const text = trimmed(req.body.text);
    if (!text) return COMMENT_EMPTY;
    const tooLong = refuseLongText(TASK_LIMITS, { comment: text });
    if (tooLong) return tooLong;
    const tagged = normalizeArray(req.body.mentions);
    if (tagged.length > TASK_LIMITS.mentions) return TOO_MANY_MENTIONS;
    const record = await findVisibleTask(actor, req.params.id);
    if (!record) return TASK_NOT_FOUND;
    const _id = sentRecordId(actor, req.body.clientId);
    if (record.comments.some((comment) => comment._id.equals(_id))) return answerWith(record);
    if (record.comments.length >= TASK_LIMITS.comments) return TOO_MANY_COMMENTS;
    const mentions = await resolvePeople(actor, tagged);
    if (mentions instanceof Refused) return mentions;
    const comment = { _id, text, ...authorFieldsOf(actor), mentions };
    const task = await Tasks.findOneAndUpdate(
      { _id: record._id, "comments._id": { $ne: _id } },
      { $push: { comments: comment } },
      { returnDocument: "after" },
    ).lean();
    // The same send can have been under way in another request.
    if (!task) return answerWith(await findVisibleTask(actor, record._id));
    taskChanged(task);
    await auditCommentAdded(req, task, comment);
    await notifyMentioned(actor, task, comment);
    return success(serializeTask(await expand(task)));
  },
  { status: 201 },
);

export const deleteComment = actorHandler<typeof tasksApi.removeComment>(
  "taskController deleteComment",
  async (actor, req) => {
    const record = await findVisibleTask(actor, req.params.id);
    if (!record) return TASK_NOT_FOUND;
    const comment = record.comments.find(({ _id }) => _id.equals(req.params.commentId));
    if (!comment) return COMMENT_NOT_FOUND;
    if (!mayDelete(actor, comment.authorId)) return NOT_YOUR_COMMENT;
    const task = await Tasks.findOneAndUpdate(
      { _id: record._id, "comments._id": comment._id },
      { $pull: { comments: { _id: comment._id } } },
      { returnDocument: "after" },
    ).lean();
    if (!task) return COMMENT_NOT_FOUND;
    taskChanged(task);
    await auditCommentDeleted(req, task, comment, trimmed(req.body.reason));
    return success(serializeTask(await expand(task)));
  },
);
