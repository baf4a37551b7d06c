/**
 * Tasks as a list shows them. The database cuts the long texts, so a page of 500 tasks stays small
 * whatever they hold.
 */
import { TASK_LIMITS } from "@quorvex/contracts/task";
import { type Desktop, editsFromList } from "../../core/access/clientRevision.ts";
import { type Task, Tasks } from "../../records/office/tasks.ts";
import type { Expanded } from "../shared/subject.ts";
import { serializeTask } from "./taskAccess.ts";

const DESCRIPTION_LENGTH = 2_000;
const COMMENT_LENGTH = 500;
const LATEST_COMMENTS = 10;
const MENTIONS = 5;

/** Stands for the rest of a text. */
const CUT = " […]";

/** One character more than is shown tells a cut text from a whole one. */
const startOf = (field: string, length: number) => ({ $substrCP: [field, 0, length + 1] });
const comments = { $ifNull: ["$comments", []] };

const COMMENT_FIELDS = ["_id", "authorId", "authorType", "authorName", "createdAt", "editedAt"];

export const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(Tasks.schema.paths).map((path) => [path, 1])),
  description: startOf("$description", DESCRIPTION_LENGTH),
  cancelReason: {
    $cond: ["$cancelReason", startOf("$cancelReason", TASK_LIMITS.reason), null],
  },
  commentCount: { $size: comments },
  comments: {
    $map: {
      input: { $slice: [comments, -LATEST_COMMENTS] },
      in: {
        ...Object.fromEntries(COMMENT_FIELDS.map((field) => [field, `$$this.${field}`])),
        text: startOf("$$this.text", COMMENT_LENGTH),
        mentions: { $slice: [{ $ifNull: ["$$this.mentions", []] }, MENTIONS] },
      },
    },
  },
};

export type ListedTask = Task & { commentCount: number };

function cutAt(length: number, text: string): string {
  const characters = Array.from(text);
  return characters.length > length ? characters.slice(0, length).join("") + CUT : text;
}

export function listedTask({ commentCount, ...row }: Expanded<ListedTask>) {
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
 * An older desktop edits the description that the list gave it. Where it sends the mark of a cut text
 * back, the stored rest takes the mark's place.
 */
export function wholeDescription(
  desktop: Desktop,
  typed: string | undefined,
  stored: string,
): string | undefined {
  const place = typed?.lastIndexOf(CUT) ?? -1;
  const rest = Array.from(stored).slice(DESCRIPTION_LENGTH).join("");
  if (!typed || place < 0 || !rest || !editsFromList(desktop)) return typed;
  return typed.slice(0, place) + rest + typed.slice(place + CUT.length);
}
