/** Sends that got no answer may have arrived. In memory only, and a sign-out removes them. */
import { randomUUID } from "expo-crypto";

/** The ids of sends that may have arrived, by what was sent. */
const unanswered = new Map<string, string>();

/**
 * Sends something with an id of its own. If no answer arrives, sending the same again repeats the id, so that the
 * server stores it once.
 */
export async function sendOnce<Data>(
  content: unknown,
  send: (clientId: string) => Promise<Data>,
): Promise<Data> {
  const key = JSON.stringify(content);
  const clientId = unanswered.get(key) ?? randomUUID();
  unanswered.set(key, clientId);
  // Any failure keeps the id: a refusal says nothing about an earlier send that got no answer.
  const data = await send(clientId);
  unanswered.delete(key);
  return data;
}

export function forgetUnanswered(): void {
  unanswered.clear();
}
