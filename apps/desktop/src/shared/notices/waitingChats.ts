/**
 * The client chats with a message that nobody in the office has read. The server keeps the list, so that a message
 * of last night waits too, and one that a colleague has read doesn't. Every event only makes the desktop read it again.
 */
import type { WaitingChat } from "@quorvex/contracts/chat";
import { clientChatAPI } from "../api/services/office.ts";
import { createObservable, useObservable } from "../observable.ts";

const clientSignals = createObservable<WaitingChat[]>([]);

/** The client chat on screen, which needs no signal. */
export const shownClientChat = createObservable<string | null>(null);

let started = 0;
let answered = 0;

export async function readSignals(): Promise<void> {
  started += 1;
  const read = started;
  const answer = await clientChatAPI.waiting().catch(() => null);
  if (!answer || read < answered) return;
  answered = read;
  clientSignals.set(answer.data.chats);
}

/** For the end of a session. A read that is still under way counts no more. */
export function forgetSignals(): void {
  started += 1;
  answered = started;
  clientSignals.set([]);
}

export function isWaiting(id: string): boolean {
  return clientSignals.get().some(({ conversationId }) => conversationId === id);
}

export function useWaitingChats(): WaitingChat[] {
  const shown = useObservable(shownClientChat);
  return useObservable(clientSignals).filter(({ conversationId }) => conversationId !== shown);
}
