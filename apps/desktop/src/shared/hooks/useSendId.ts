import { useState } from "react";

/**
 * The `clientId` of what is sent next. It stays until the content is touched, so that sending the same again after a
 * lost answer counts once.
 */
export function useSendId(content: string): string {
  const [send, setSend] = useState(() => ({ content, id: crypto.randomUUID() }));
  if (send.content === content) return send.id;
  const next = { content, id: crypto.randomUUID() };
  setSend(next);
  return next.id;
}
