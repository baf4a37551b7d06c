/** Reading, creating, editing and deleting tasks. */
import type { NewTask, TaskChanges, TaskQuery, tasksApi } from "@quorvex/contracts/api/tasks";
import { TASK_LIMITS, TASK_STATUSES } from "@quorvex/contracts/task";
import { PRIORITIES, TEMPLATES } from "@quorvex/contracts/workspace";
import { type Actor, ownerFieldsOf } from "../../core/audit/actor.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { type Task, Tasks } from "../../records/office/tasks.ts";
import { syncSoon } from "../inbox/reminders/planReminder.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { mayDelete } from "../shared/author.ts";
import { oneOf } from "../../platform/oneOf.ts";
import {
  definedFields,
  idFilter,
  normalizeArray,
  optionalDate,
  searchFilter,
} from "../shared/input.ts";
import { pagedList } from "../shared/pagedList.ts";
import { TITLE_EMPTY, TITLE_REQUIRED } from "../shared/refusals.ts";
import { sentRecordId } from "../shared/sentOnce.ts";
import { saveOverSeen } from "../shared/saveChanges.ts";
import { expand, expandChange, nextSubject } from "../shared/subject.ts";
import { assignableUsers, resolveAssignee } from "./assignees.ts";
import { findVisibleTask, serializeTask, TASK_NOT_FOUND, taskScope } from "./taskAccess.ts";
import { auditCreated, auditDeleted, auditUpdated } from "./taskAudit.ts";
import { readTasks, wholeDescription } from "./taskList.ts";
import { notifyAssigned, taskChanged } from "./taskNotices.ts";
import { trimmed } from "../../platform/requests/texts.ts";

/**
 * The test with `limit=1000` gets `limit: 500` back: a larger request is cut to the maximum, not
 * refused.
 */
const PAGE_SIZE = { default: 200, max: 500 };
const TASK_DELETE_FORBIDDEN = refused(403, {
  code: "TASK_DELETE_FORBIDDEN",
  tr: "Yalnız kendi oluşturduğunuz görevi silebilirsiniz",
  en: "You can delete only the tasks you created",
});

const TOO_MANY_TAGS = refusedInWords(
  400,
  `En fazla ${TASK_LIMITS.tags} etiket olabilir / There can be at most ${TASK_LIMITS.tags} tags`,
);

/** Blank tags are dropped; the others are stored as sent. The stored tags of an old task pass any limit. */
function readTags(value: unknown, stored: readonly string[] = []): unknown[] | Refused {
  // `trimmed` only decides which tags stay. The tag itself keeps its spaces, so " a " is stored as
  // " a " while " " is dropped.
  const tags = normalizeArray(value).filter((tag) => trimmed(tag));
  const added = tags.filter((tag) => !stored.includes(tag as string));
  // The count matters only when the request adds a tag that isn't stored yet. A task that already
  // has too many can be saved with its own tags or with fewer, but swapping one for a new one is
  // refused while the list is still over the limit.
  if (added.length > 0 && tags.length > TASK_LIMITS.tags) return TOO_MANY_TAGS;
  // Only added tags are measured, and the first refusal is the answer. A stored tag of 101
  // characters that comes back unchanged isn't in `added`, so it passes.
  return added.map((tag) => refuseLongText(TASK_LIMITS, { tag })).find(Boolean) ?? tags;
}

/**
 * A value outside the known ones filters nothing: `oneOf` yields undefined for `template=odd`, and
 * `definedFields` leaves the key out. The visibility stays in `$and`, so a filter can narrow what
 * the actor sees but can't widen it.
 */
async function boardFilter(actor: Actor, query: Untrusted<TaskQuery>) {
  return {
    ...definedFields({
      status: oneOf(TASK_STATUSES, query.status),
      template: oneOf(TEMPLATES, query.template),
      "assignee.userId": idFilter(query.assigneeId, "assigneeId"),
      company: idFilter(query.companyId, "companyId"),
    }),
    // Both can be an `$or`: spread into one object, the search would replace the visibility.
    $and: [await taskScope(actor), searchFilter(query.search)],
  };
}

export const listTasks = actorHandler<typeof tasksApi.list>(
  "taskController listTasks",
  async (actor, req) => {
    const { query } = req;
    const filter = await boardFilter(actor, query);
    const paging = readPaging(query, PAGE_SIZE.default, PAGE_SIZE.max);
    // `_id` breaks ties between equal creation times; without it a task could appear on two pages
    // or on none. The query isn't awaited here, because `readTasks` still chooses its fields.
    const found = Tasks.find(filter)
      .sort({ createdAt: -1, _id: -1 })
      .allowDiskUse(true)
      .skip(paging.skip)
      .limit(paging.limit);
    // The count uses the same filter without the paging, so `total` covers the matches of the
    // whole board and not just this page.
    const [tasks, total] = await Promise.all([readTasks(req, found), Tasks.countDocuments(filter)]);
    return pagedList(tasks, paging, total);
  },
);

export const listAssignableUsers = actorHandler<typeof tasksApi.assignable>(
  "taskController listAssignableUsers",
  async (actor) => success(await assignableUsers(actor)),
);

export const getTask = actorHandler<typeof tasksApi.get>(
  "taskController getTask",
  async (actor, { params }) => {
    const record = await findVisibleTask(actor, params.id);
    // A task that the actor may not see gets the same answer as one that doesn't exist.
    return record ? success(serializeTask(await expand<Task>(record.toObject()))) : TASK_NOT_FOUND;
  },
);

export const createTask = actorHandler<typeof tasksApi.create>(
  "taskController createTask",
  async (actor, req) => {
    const { body } = req;
    const _id = sentRecordId(actor, body.clientId);
    // A request sent twice finds the task of the first sending under the same id. It is answered
    // with that task before the rest of the body is read, so there is no second record, notice or
    // audit row.
    const sent = await findVisibleTask(actor, _id);
    if (sent) {
      const task = await expand<Task>(sent.toObject());
      return { ...success(serializeTask(task)), isRepeat: true } as const;
    }
    const title = trimmed(body.title);
    if (!title) return TITLE_REQUIRED;
    const description = trimmed(body.description);
    const tooLong = refuseLongText(TASK_LIMITS, { title, description });
    if (tooLong) return tooLong;
    const tags = readTags(body.tags);
    if (tags instanceof Refused) return tags;
    const template = oneOf(TEMPLATES, body.template) ?? "default";
    // The subject depends on the template: with "default", a company that was sent is stored as
    // null.
    const subject = await nextSubject(actor, template, body);
    if (subject instanceof Refused) return subject;
    const assignee = await resolveAssignee(actor, body.assignee);
    if (assignee instanceof Refused) return assignee;
    // Takes the task when the request names no assignee.
    const creator = { userId: actor.ownerId, userType: actor.ownerType, userName: actor.ownerName };
    // `satisfies` makes a new field of `NewTask` a compile error until it is handled here. An
    // unknown status or priority stays undefined, which leaves it to the defaults of the record.
    // Surplus dependencies are cut off, not refused.
    const fields = {
      template,
      title,
      description,
      status: oneOf(TASK_STATUSES, body.status),
      priority: oneOf(PRIORITIES, body.priority),
      assignee: assignee ?? creator,
      dueDate: optionalDate(body.dueDate),
      ...subject,
      tags,
      projectId: body.projectId || null,
      dependencies: Array.isArray(body.dependencies)
        ? body.dependencies.slice(0, TASK_LIMITS.dependencies)
        : [],
    } satisfies Record<keyof NewTask, unknown>;
    // Saving also validates, for example `projectId`. The notices and the audit row come
    // afterwards, so a refused record leaves none behind.
    const record = await new Tasks({ _id, ...ownerFieldsOf(actor), ...fields }).save();
    const stored: Task = record.toObject();
    syncSoon("task", record.id);
    taskChanged(stored);
    notifyAssigned(actor, stored);
    const task = await expand(stored);
    await auditCreated(req, task);
    return success(serializeTask(task));
  },
  { status: 201 },
);

export const updateTask = actorHandler<typeof tasksApi.update>(
  "taskController updateTask",
  async (actor, req) => {
    const { body, params } = req;
    const record = await findVisibleTask(actor, params.id);
    if (!record) return TASK_NOT_FOUND;
    // A plain copy from before the save, which changes `record` itself. The notices and the audit
    // compare against it.
    const stored: Task = record.toObject();
    const title = trimmed(body.title);
    // A missing title means no change; only one that was sent and is blank is refused.
    if (title === "") return TITLE_EMPTY;
    // Comes before the length check, so that the completed text is measured and not the shortened
    // one that was typed into.
    const description = wholeDescription(req, trimmed(body.description), stored.description);
    const tooLong = refuseLongText(TASK_LIMITS, { title, description }, stored);
    if (tooLong) return tooLong;
    // A missing list must stay undefined, or it would count as a change to the tags.
    const tags = body.tags === undefined ? undefined : readTags(body.tags, stored.tags);
    if (tags instanceof Refused) return tags;
    const template = oneOf(TEMPLATES, body.template) ?? stored.template;
    // The stored task is needed because a request may name half of the pair. With an employee
    // stored, `company: null` alone is refused.
    const subject = await nextSubject(actor, template, body, stored);
    if (subject instanceof Refused) return subject;
    // Undefined keeps the assignee, while null clears it. On creation null gives the task to its
    // creator instead.
    const assignee =
      body.assignee === undefined ? undefined : await resolveAssignee(actor, body.assignee);
    if (assignee instanceof Refused) return assignee;
    // Status isn't among the changes: one sent here is ignored, and moves go through
    // `changeTaskStatus`.
    const changes = {
      title,
      description,
      priority: oneOf(PRIORITIES, body.priority),
      template,
      ...subject,
      dueDate: optionalDate(body.dueDate),
      tags,
      assignee,
    } satisfies Record<keyof TaskChanges, unknown>;
    // Each digest tells which version the sender had loaded. If the tags or the description to be
    // changed have moved on since, the answer is a 409 and nothing is saved.
    const refusal = await saveOverSeen(record, changes, {
      digests: { tags: body.loadedDigest, description: body.descriptionDigest },
      notFound: TASK_NOT_FOUND,
    });
    if (refusal) return refusal;
    const task: Task = record.toObject();
    syncSoon("task", record.id);
    taskChanged(task, { before: stored });
    // An edit that keeps the assignee raises no second inbox item.
    if (!isSameId(task.assignee?.userId, stored.assignee?.userId)) notifyAssigned(actor, task);
    const { before, after } = await expandChange(stored, task);
    await auditUpdated(req, before, after);
    return success(serializeTask(after));
  },
);

export const deleteTask = actorHandler<typeof tasksApi.remove>(
  "taskController deleteTask",
  async (actor, req) => {
    const record = await findVisibleTask(actor, req.params.id);
    if (!record) return TASK_NOT_FOUND;
    // Checked after visibility, so a 403 goes only to somebody who can see the task.
    if (!mayDelete(actor, record.ownerId)) return TASK_DELETE_FORBIDDEN;
    // Of two simultaneous deletions one gets null here, so the event and the audit row are written
    // once, from the document that this call returns.
    const task = await Tasks.findByIdAndDelete(record._id).lean();
    if (!task) return TASK_NOT_FOUND;
    syncSoon("task", record.id, { gone: true, doc: { agentId: task.agentId } });
    taskChanged(task, { deleted: true });
    await auditDeleted(req, await expand(task), trimmed(req.body.reason));
    return { success: true, message: "Görev silindi / Task deleted" } as const;
  },
);
