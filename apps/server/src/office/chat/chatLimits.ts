/** Limits that stop a runaway client. A person who types never reaches them. */
import type { AnyId } from "../../platform/database/recordId.ts";
import { ChatMessages } from "../../records/office/chatMessages.ts";

/** For each sender, over all conversations. Deleted messages count too. */
export const SEND_LIMIT = { messages: 40, windowMs: 30_000 };
/** For each person and API process. Edits and deletions share it. */
export const EDIT_LIMIT = { changes: 30, windowMs: 60_000 };

/**
 * Ask before the insert, and again after it with the new message's id: simultaneous sends, also on
 * other processes, can all pass the first count, but the second count sees them together.
 */
export async function sendAllowed(userId: string, now: Date, storedId?: AnyId): Promise<boolean> {
  const others = await ChatMessages.countDocuments(
    {
      senderId: userId,
      createdAt: { $gt: new Date(now.getTime() - SEND_LIMIT.windowMs) },
      ...(storedId && { _id: { $ne: storedId } }),
    },
    { limit: SEND_LIMIT.messages },
  );
  return others < SEND_LIMIT.messages;
}

/** Each person's current window, oldest first. */
const editWindows = new Map<string, { endsAtMs: number; changes: number }>();

/** Counts one change, in a fixed window that starts with the person's first one. */
export function editAllowed(userId: string, nowMs = Date.now()): boolean {
  for (const [id, { endsAtMs }] of editWindows) {
    if (endsAtMs > nowMs) break;
    editWindows.delete(id);
  }
  const window = editWindows.get(userId) ?? { endsAtMs: nowMs + EDIT_LIMIT.windowMs, changes: 0 };
  window.changes += 1;
  editWindows.set(userId, window);
  return window.changes <= EDIT_LIMIT.changes;
}
