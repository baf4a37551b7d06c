/** Relays "is typing" to the other people of a conversation. */
import { TYPING_GAP_MS, type TypingAck } from "@quorvex/contracts/chat";
import { isRecordId } from "../../platform/database/recordId.ts";
import type { LiveSocket } from "../live/liveSocket.ts";
import { fieldsOf } from "../shared/input.ts";
import { chatIdentity } from "./chatPeople.ts";
import { audienceRooms, conversationFor } from "./conversations.ts";

const ACCESS_CACHE_MS = 60_000;
const MAX_CACHED_CONVERSATIONS = 200;

interface TypingState {
  acceptedAtMs: number;
  /** By conversation id. No rooms means that the person is not in the conversation. */
  access: Map<string, { checkedAtMs: number; rooms: string[] }>;
}

const states = new WeakMap<LiveSocket, TypingState>();

function stateOf(socket: LiveSocket): TypingState {
  const state = states.get(socket) ?? { acceptedAtMs: 0, access: new Map() };
  states.set(socket, state);
  return state;
}

async function roomsFor({ access }: TypingState, userId: string, conversationId: string) {
  const cached = access.get(conversationId);
  if (cached && Date.now() - cached.checkedAtMs <= ACCESS_CACHE_MS) return cached.rooms;
  const me = await chatIdentity(userId);
  const conversation = me && (await conversationFor(me, conversationId));
  const rooms = conversation ? audienceRooms(conversation) : [];
  if (access.size > MAX_CACHED_CONVERSATIONS) access.clear();
  access.set(conversationId, { checkedAtMs: Date.now(), rooms });
  return rooms;
}

export async function onTyping(socket: LiveSocket, payload: unknown): Promise<TypingAck> {
  const id = fieldsOf(payload)["conversationId"];
  if (!isRecordId(id)) return { ok: false, code: "BAD_REQUEST" };
  const conversationId = id.toLowerCase();
  const { userId } = socket.data;
  const state = stateOf(socket);
  const tooSoon = () => Date.now() - state.acceptedAtMs < TYPING_GAP_MS;
  if (tooSoon()) return { ok: false, code: "RATE_LIMITED" };
  const rooms = await roomsFor(state, userId, conversationId);
  if (rooms.length === 0) return { ok: false, code: "CHAT_NOT_FOUND" };
  // Another signal of this socket may have been accepted during the access check.
  if (tooSoon()) return { ok: false, code: "RATE_LIMITED" };
  state.acceptedAtMs = Date.now();
  // Unlike `toRooms`, this leaves out the sending socket.
  socket.to(rooms).emit("chat:typing", { conversationId, userId });
  return { ok: true };
}
