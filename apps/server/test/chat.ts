/** Calls to the team chat's routes, as a given person. */
import type { ChatMessageView, ChatOverview } from "@quorvex/contracts/chat";
import { ChatConversations } from "../src/records/office/chatConversations.ts";
import { type ChatMessage, ChatMessages } from "../src/records/office/chatMessages.ts";
import type { Person } from "./bureau.ts";

export async function overviewOf(person: Person): Promise<ChatOverview> {
  const { body } = await person.call("GET", "/chat/conversations");
  return (body as { data: ChatOverview }).data;
}

export async function teamChatOf(person: Person): Promise<string> {
  // Relies on the overview listing the team chat first. Without any conversation the result is an
  // empty string, not an error.
  return (await overviewOf(person)).conversations[0]?.id ?? "";
}

export async function openDirect(person: Person, peer: Pick<Person, "id">): Promise<string> {
  const { body } = await person.call("POST", "/chat/direct", { userId: peer.id });
  return (body as { data: { id: string } }).data.id;
}

/**
 * Returns the answer whatever its status, so a test can examine a refusal. `say` is the variant
 * that throws unless the message was created.
 */
export function trySend(person: Person, conversationId: string, body: object) {
  return person.call("POST", `/chat/conversations/${conversationId}/messages`, body);
}

export async function say(person: Person, conversationId: string, text: string, fields = {}) {
  const { status, body } = await trySend(person, conversationId, { text, ...fields });
  if (status !== 201) throw new Error(`not sent: ${JSON.stringify(body)}`);
  return (body as { data: { message: ChatMessageView } }).data.message;
}

/**
 * `seq` is `unknown`, so malformed values can be sent too.
 */
export function markRead(person: Person, conversationId: string, seq: unknown) {
  return person.call("POST", `/chat/conversations/${conversationId}/read`, { seq });
}

/**
 * Counts from 1: `numbersUpTo(3)` is [1, 2, 3], and 0 gives an empty list.
 */
export const numbersUpTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1);

/** Inserts messages with these sequence numbers directly, bypassing the send limit. */
export async function seedMessages(
  sender: Pick<Person, "id">,
  conversationId: string,
  seqs: readonly number[],
  fields: Partial<ChatMessage> = {},
): Promise<void> {
  // `$max` only ever raises `lastSeq`: seeding 1 to 3 into a conversation at 7 leaves 7, while
  // seeding up to 10 makes it 10. An unknown conversation throws here, before any message is
  // inserted.
  const { tenantId } = await ChatConversations.findByIdAndUpdate(conversationId, {
    $max: { lastSeq: Math.max(...seqs) },
  }).orFail();
  const common = { conversationId, tenantId, senderId: sender.id, ...fields };
  // `common` is spread last, so a `text` in `fields` replaces the numbered text in every message.
  await ChatMessages.insertMany(seqs.map((seq) => ({ seq, text: `Message ${seq}`, ...common })));
}
