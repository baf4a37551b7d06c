/*
 * Shows a single button with the number of waiting client chats, or nothing when there are none. A
 * click opens the chat and then tells the caller through `onOpen`.
 */
import { Smartphone } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { useWaitingChats } from "../../shared/notices/waitingChats.ts";
import { texts } from "./texts.ts";
import { useOpenChat } from "./useOpenChat.ts";

/** For the bell's drawer: the clients who have written, and whom nobody has read yet. */
export function WaitingChats({ onOpen }: { onOpen: () => void }) {
  const t = useT(texts);
  const count = useWaitingChats().length;
  const openChat = useOpenChat();
  // This return must stay below the hooks, because React needs them to run in the same order on
  // each render.
  if (count === 0) return null;

  function open(): void {
    // `null` names no conversation, since several clients may be waiting.
    openChat(null);
    onOpen();
  }
  return (
    <button
      type="button"
      onClick={open}
      className="group flex w-full gap-2.5 border-b bg-accent-soft/45 py-3 pr-5 pl-4 text-left text-sm -outline-offset-2"
    >
      <Smartphone className="mt-0.5 text-muted" />
      <span>
        <span className="block font-bold group-hover:underline">
          {t("chat.clients.waiting", { count })}
        </span>
        <span className="mt-0.5 block text-muted">{t("chat.clients.noticeBody")}</span>
      </span>
    </button>
  );
}
