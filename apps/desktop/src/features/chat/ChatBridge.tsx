/*
 * Draws nothing; it links the chat store, the signals of waiting client chats and the notices. A
 * signed-in user starts the store and reads the signals, and a change of user or an unmount undoes
 * both. Team messages arrive through the store's notifier and client messages through a live
 * event; both end in raise, which remembers where the notice leads so that a click can open it.
 */
import type { ChatConversationRow } from "@quorvex/contracts/chat";
import { useEffect, useEffectEvent, useRef } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { NotificationCenter, transportsByFocus } from "../../shared/notices/notificationCenter.ts";
import {
  forgetSignals,
  isWaiting,
  readSignals,
  shownClientChat,
} from "../../shared/notices/waitingChats.ts";
import { useLiveEvent, useLiveReload } from "../../shared/realtime/useLive.ts";
import { useActiveUserId } from "../../shared/session/useSession.ts";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { type Message, PREVIEW_LENGTH } from "./chatState.ts";
import { chat } from "./chatStore.ts";
import { texts } from "./texts.ts";
import { useOpenChat } from "./useOpenChat.ts";
import { personName } from "./wording.ts";

const MAX_NOTICE_LINKS = 50;

/** Runs the chat store for the signed-in person and turns incoming messages into notices. */
export function ChatBridge() {
  const t = useT(texts);
  const userId = useActiveUserId();
  const prefs = useAppSelector((state) => state.notifications.prefs);
  const openChat = useOpenChat();
  /** Notice id to conversation id; null for a client's message, which leads to the clients' side. */
  const links = useRef(new Map<string, string | null>());

  useEffect(() => {
    if (!userId) return undefined;
    chat.start();
    void readSignals();
    return () => {
      chat.stop();
      forgetSignals();
    };
  }, [userId]);

  // Nothing is raised when desktop or chat notices are switched off, or when the bubble is open in
  // a focused window. While the preferences are missing, the notice goes out and is not silent.
  function raise(id: string, conversationId: string | null, title: string, body: string): void {
    if (prefs && (!prefs.desktop || !prefs.categories.chat)) return;
    if (document.hasFocus() && chat.get().ui.bubbleOpen) return;
    links.current.set(id, conversationId);
    // A Map keeps the order of insertion, so its first key is the oldest link. Each call adds at
    // most one, so dropping one holds the map at 50.
    const [oldest = ""] = links.current.keys();
    if (links.current.size > MAX_NOTICE_LINKS) links.current.delete(oldest);
    void NotificationCenter.notify({
      id,
      channel: "chat.message",
      title,
      body,
      urgency: "normal",
      transports: transportsByFocus(),
      toastType: "info",
      silent: prefs?.sound === false,
    });
  }

  // An effect event sees the current language and preferences, so the notifier can be registered
  // once per mount. A message with no text is described by the number of its links.
  const notify = useEffectEvent((message: Message, row: ChatConversationRow) => {
    const name = personName(message.senderId, chat.get(), t);
    const title = row.kind === "team" ? t("chat.notifTitleTeam", { name }) : name;
    const body =
      message.text.slice(0, PREVIEW_LENGTH) || t("chat.linksOnly", { count: message.refs.length });
    raise(`chat-${message.id}`, row.id, title, body);
  });

  const open = useEffectEvent((noticeId: string | null) => {
    // Null is a real target here, the clients' side; undefined means the notice is unknown or its
    // link was dropped.
    const conversationId = links.current.get(noticeId ?? "");
    if (conversationId !== undefined) openChat(conversationId);
  });

  useEffect(() => chat.setNotifier((message, row) => notify(message, row)), []);
  useEffect(() => NotificationCenter.bindClickHandler((id) => open(id)), []);

  async function onClientMessage(conversationId: string, messageId: string): Promise<void> {
    // The signals are read afresh first, since isWaiting answers from them. Focus and the shown
    // chat are checked after the wait, so a chat opened in the meantime raises no notice.
    await readSignals();
    const isSeen = shownClientChat.get() === conversationId && document.hasFocus();
    if (isSeen || !isWaiting(conversationId)) return;
    raise(`chat-${messageId}`, null, t("chat.clients.notice"), t("chat.clients.noticeBody"));
  }
  useLiveEvent("chat:message", (event) => {
    if ("messageId" in event) void onClientMessage(event.conversationId, event.messageId);
  });
  // A colleague may have read it.
  useLiveReload(
    "chat:read",
    () => void readSignals(),
    ({ conversationId }) => isWaiting(conversationId),
  );
  return null;
}
