import { useEffect, useRef, useState } from "react";
import { emitTyping, onTyping } from "../../lib/realtime";

/** The server relays one event in this time, and closes a channel that sends too many. */
const SEND_INTERVAL_MS = 2_500;
const SHOWN_FOR_MS = 4_000;

export function useTyping(conversationId: string) {
  const [isOtherTyping, setIsOtherTyping] = useState(false);
  const lastSentMs = useRef(0);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = onTyping((signal) => {
      if (signal.conversationId !== conversationId) return;
      setIsOtherTyping(true);
      clearTimeout(timer);
      timer = setTimeout(() => setIsOtherTyping(false), SHOWN_FOR_MS);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [conversationId]);

  function reportTyping(): void {
    if (Date.now() - lastSentMs.current < SEND_INTERVAL_MS) return;
    lastSentMs.current = Date.now();
    emitTyping(conversationId);
  }

  return { isOtherTyping, reportTyping };
}
