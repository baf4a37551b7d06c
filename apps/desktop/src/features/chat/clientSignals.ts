/** The client chats in which a client has written since sign-in, and which nobody here has opened since. */
import { clientChatAPI } from "../../shared/api/services/office.ts";
import { createObservable } from "../../shared/observable.ts";

export interface ClientSignal {
  conversationId: string;
  companyId: string;
}

export const clientSignals = createObservable<ClientSignal[]>([]);

/** The client chat on screen, which needs no signal. */
export const shownClientChat = createObservable<string | null>(null);

export function clearSignal(id: string): void {
  clientSignals.set(clientSignals.get().filter(({ conversationId }) => conversationId !== id));
}

/** The event names neither the sender nor the company, so the message is read. True if it was signalled. */
export async function noteClientMessage(
  conversationId: string,
  messageId: string,
): Promise<boolean> {
  if (shownClientChat.get() === conversationId && document.hasFocus()) return false;
  const page = (await clientChatAPI.messages(conversationId, { limit: 5 }).catch(() => null))?.data;
  if (page?.messages.find(({ id }) => id === messageId)?.senderKind !== "client") return false;
  clearSignal(conversationId);
  clientSignals.set([...clientSignals.get(), { conversationId, companyId: page.companyId }]);
  return true;
}
