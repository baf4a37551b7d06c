/** Tasks as a list shows them. */
import { TASK_LIMITS } from "@quorvex/contracts/task";
import type { Query } from "mongoose";
import { type Desktop, getsWholeRecords } from "../../core/access/clientRevision.ts";
import { readRows } from "../../platform/requests/readRows.ts";
import { type Task, Tasks } from "../../records/office/tasks.ts";
import { cutAt, latest, startOf, withRest } from "../shared/cutTexts.ts";
import { type Expanded, expandAll } from "../shared/subject.ts";
import { withDefaults } from "../shared/wholeRecords.ts";
import { serializeTask } from "./taskAccess.ts";

const DESCRIPTION_LENGTH = 2_000;
const COMMENT_LENGTH = 500;
const LATEST_COMMENTS = 10;
const MENTIONS = 5;

const COMMENT_FIELDS = ["_id", "authorId", "authorType", "authorName", "createdAt", "editedAt"];

/**
 * Later keys win: every schema path is first included whole, then the long ones are replaced by
 * expressions, so the database sends only the shortened texts. `commentCount` is taken from the
 * full list, before `latest` reduces it to 10.
 */
const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(Tasks.schema.paths).map((path) => [path, 1])),
  description: startOf("$description", DESCRIPTION_LENGTH),
  cancelReason: {
    $cond: ["$cancelReason", startOf("$cancelReason", TASK_LIMITS.reason), null],
  },
  commentCount: { $size: { $ifNull: ["$comments", []] } },
  comments: {
    $map: {
      input: latest("$comments", LATEST_COMMENTS),
      in: {
        ...Object.fromEntries(COMMENT_FIELDS.map((field) => [field, `$$this.${field}`])),
        text: startOf("$$this.text", COMMENT_LENGTH),
        mentions: { $slice: [{ $ifNull: ["$$this.mentions", []] }, MENTIONS] },
      },
    },
  },
};

type ListedTask = Task & { commentCount: number };

/**
 * `cutAt` puts the mark on a shortened text: a comment of 600 characters becomes 500 plus " […]",
 * 504 in total.
 */
function listedTask({ commentCount, ...row }: Expanded<ListedTask>) {
  const task = serializeTask(row);
  return {
    ...task,
    commentCount,
    description: cutAt(DESCRIPTION_LENGTH, task.description),
    comments: task.comments.map((comment) => ({
      ...comment,
      text: cutAt(COMMENT_LENGTH, comment.text),
    })),
  };
}

/**
 * Decides by the revision of the desktop between whole tasks and shortened ones. Only the
 * shortened rows carry `commentCount`.
 */
export function readTasks(desktop: Desktop, found: Query<unknown, unknown>) {
  if (getsWholeRecords(desktop)) {
    const show = async (tasks: Task[]) =>
      (await expandAll(withDefaults(Tasks, tasks))).map(serializeTask);
    return readRows(found, { show });
  }
  const show = async (tasks: ListedTask[]) => (await expandAll(tasks)).map(listedTask);
  return readRows(found, { fields: LISTED_FIELDS, show });
}

/** The description that an update sets; see `withRest`. */
export function wholeDescription(
  desktop: Desktop,
  typed: string | undefined,
  stored: string,
): string | undefined {
  // `shown` must equal the length that the list cuts at. With another number, the kept rest would
  // begin at the wrong character of the stored text, and an edit would lose or double some of it.
  return withRest(desktop, typed, { stored, shown: DESCRIPTION_LENGTH });
}
