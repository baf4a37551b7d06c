/** Tells people about a task: the live event, and inbox items for an assignment or a mention. */
import type { Actor } from "../../core/audit/actor.ts";
import { raise } from "../../core/notifications/notify.ts";
import { R } from "../../core/realtime/rooms.ts";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { logFor } from "../../platform/log.ts";
import type { Task } from "../../records/office/tasks.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { canSeeTask, type StoredPerson } from "./taskAccess.ts";

const NOTICE_TTL_DAYS = 30;
const MENTION_TEXT_LENGTH = 140;

const liveLog = logFor("task:update");
const assignedLog = logFor("taskAssigned");
const mentionLog = logFor("taskMention");

/** The rooms of everybody who sees one of these versions of a task. */
async function roomsOf(task: Task, before: Task = task): Promise<string[]> {
  const versions = [task, before];
  const companyIds = versions.flatMap(({ company }) => company ?? []);
  const members =
    companyIds.length > 0
      ? await Companies.distinct("teamID", { _id: { $in: companyIds }, agentId: task.agentId })
      : [];
  const assignees = versions.map(({ assignee }) => assignee?.userId);
  return [task.agentId, task.ownerId, ...assignees, ...members].flatMap((id) =>
    id ? R.user(id) : [],
  );
}

/** Sends `task:update`. With `before`, it also reaches the people who can no longer see the task. */
export function taskChanged(
  task: Task,
  { before, deleted }: { before?: Task; deleted?: true } = {},
): void {
  const payload = { id: task._id.toHexString(), ...(deleted && { deleted }) };
  afterAnswer(liveLog, "not sent:", async () =>
    toRooms(await roomsOf(task, before), "task:update", payload),
  );
}

function noticeFor(actor: Actor, { userId, userType }: StoredPerson) {
  return {
    agentId: actor.agentId,
    audience: "user",
    recipientId: userId,
    recipientType: userType,
    link: "/tasks",
    actorId: actor.ownerId,
    ttlDays: NOTICE_TTL_DAYS,
  } as const;
}

export function notifyAssigned(actor: Actor, { _id, title, assignee, updatedAt }: Task): void {
  if (!assignee || assignee.userId.equals(actor.ownerId)) return;
  afterAnswer(assignedLog, "not raised:", async () => {
    const result = await raise({
      ...noticeFor(actor, assignee),
      channel: "reminder.assigned",
      code: "taskAssigned",
      params: { title, author: actor.ownerName },
      // The time makes each assignment a new inbox item, also when the task comes back to somebody.
      dedupeKey: ["assigned", _id, assignee.userId, updatedAt.getTime()].join(":"),
    });
    if (!result.ok) assignedLog.error(`not raised: ${result.reason}`);
  });
}

/** Notifies each mentioned person once, except the writer and those who can't see the task. Never throws. */
export async function notifyMentioned(
  actor: Actor,
  task: Task,
  comment: { _id: Task["_id"]; text: string; mentions: readonly StoredPerson[] },
): Promise<void> {
  const people = new Map(comment.mentions.map((person) => [String(person.userId), person]));
  people.delete(String(actor.ownerId));
  const text = comment.text.slice(0, MENTION_TEXT_LENGTH);
  const notify = async (person: StoredPerson): Promise<void> => {
    if (!(await canSeeTask(task, person))) return;
    await raise({
      ...noticeFor(actor, person),
      channel: "reminder.mention",
      code: "taskMention",
      params: { title: task.title, author: actor.ownerName, text },
      dedupeKey: ["mention", comment._id, person.userId].join(":"),
    });
  };
  for (const person of people.values()) {
    await notify(person).catch((error: unknown) => mentionLog.error("not raised:", error));
  }
}
