import type { ChatConversationRow } from "@quorvex/contracts/chat";
import { useEffect, useEffectEvent, useRef } from "react";
import { useLocation, useNavigate } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { NotificationCenter, transportsByFocus } from "../../shared/notices/notificationCenter.ts";
import { useLiveEvent } from "../../shared/realtime/useLive.ts";
import { useActiveUserId } from "../../shared/session/useSession.ts";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { type Message, PREVIEW_LENGTH } from "./chatState.ts";
import { chat } from "./chatStore.ts";
import { clientSignals, noteClientMessage } from "./clientSignals.ts";
import { texts } from "./texts.ts";
import { chatPageOf, personName } from "./wording.ts";

const MAX_NOTICE_LINKS = 50;

/** Runs the chat store for the signed-in person and turns incoming messages into notices. */
export function ChatBridge() {
  const t = useT(texts);
  const userId = useActiveUserId();
  const prefs = useAppSelector((state) => state.notifications.prefs);
  const location = useLocation();
  const navigate = useNavigate();
  /** Notice id to conversation id; null for a client's message, which leads to the clients' side. */
  const links = useRef(new Map<string, string | null>());

  useEffect(() => {
    if (!userId) return undefined;
    chat.start();
    return () => {
      chat.stop();
      clientSignals.set([]);
    };
  }, [userId]);

  function raise(id: string, conversationId: string | null, title: string, body: string): void {
    if (prefs && (!prefs.desktop || !prefs.categories.chat)) return;
    if (document.hasFocus() && chat.get().ui.bubbleOpen) return;
    links.current.set(id, conversationId);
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

  const notify = useEffectEvent((message: Message, row: ChatConversationRow) => {
    const name = personName(message.senderId, chat.get(), t);
    const title = row.kind === "team" ? t("chat.notifTitleTeam", { name }) : name;
    const body =
      message.text.slice(0, PREVIEW_LENGTH) || t("chat.linksOnly", { count: message.refs.length });
    raise(`chat-${message.id}`, row.id, title, body);
  });

  const open = useEffectEvent((noticeId: string | null) => {
    const conversationId = links.current.get(noticeId ?? "");
    if (conversationId === undefined) return;
    const page = chatPageOf(location);
    const place = conversationId ? `c=${conversationId}` : "side=clients";
    if (page) void navigate(page + place, { replace: true });
    else chat.openBubble(conversationId, conversationId ? "team" : "clients");
  });

  useEffect(() => chat.setNotifier((message, row) => notify(message, row)), []);
  useEffect(() => NotificationCenter.bindClickHandler((id) => open(id)), []);

  async function onClientMessage(conversationId: string, messageId: string): Promise<void> {
    if (!(await noteClientMessage(conversationId, messageId))) return;
    raise(`chat-${messageId}`, null, t("chat.clients.notice"), t("chat.clients.noticeBody"));
  }
  useLiveEvent("chat:message", (event) => {
    if ("messageId" in event) void onClientMessage(event.conversationId, event.messageId);
  });
  return null;
}
