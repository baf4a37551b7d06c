/*
 * Floats a chat button over the app and opens a small chat panel above it. Whether the panel is
 * open, and on which conversation and side, is read from the chat store, so nothing is kept here
 * and other code can steer the bubble through the store. The badge adds unread team messages to
 * waiting client chats: 3 and 2 show as 5.
 */
import { CountBadge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { Maximize2, MessageCircle, X } from "lucide-react";
import { lazy, Suspense } from "react";
import { useLocation, useNavigate } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { canAccessMenu } from "../../shared/navigation/access.ts";
import { useWaitingChats } from "../../shared/notices/waitingChats.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { chat, useChat } from "./chatStore.ts";
import { texts } from "./texts.ts";
import { chatPageOf } from "./wording.ts";

/**
 * React's lazy expects a default export, so the named one is wrapped. The panel's code is
 * requested when the bubble is first opened, and the Suspense around it shows nothing until it
 * arrives.
 */
const ChatPanel = lazy(async () => ({ default: (await import("./ChatPanel.tsx")).ChatPanel }));

export function ChatBubble() {
  const t = useT(texts);
  const { canChat, totalUnread, ui } = useChat();
  const waitingClients = useWaitingChats().length;
  const location = useLocation();
  const navigate = useNavigate();
  // The team page's chat tab is for users who may open that menu; others get the separate chat
  // page.
  const fullPage = canAccessMenu(useUser()?.type, "myTeam") ? "/my-team?tab=chat" : "/team-chat";
  // This return must stay below the hooks, since React needs them called in the same order whether
  // or not the bubble shows.
  if (!canChat || chatPageOf(location)) return null;

  function expand(): void {
    // The open flag lives in the store and would outlast the change of page, so it is cleared
    // before navigating.
    chat.closeBubble();
    void navigate(fullPage);
  }

  return (
    <aside aria-label={t("chat.title")} className="no-drag">
      {ui.bubbleOpen && (
        <div className="fixed right-5 bottom-16 z-40 flex h-[min(34rem,calc(100vh-7.5rem))] w-96 animate-rise-in flex-col overflow-hidden rounded-xl border bg-surface text-ink shadow-dialog">
          <div className="flex items-center gap-1 border-b py-2 pr-2 pl-4">
            <h2 className="flex-1 font-semibold">{t("chat.title")}</h2>
            <IconButton size="sm" icon={Maximize2} label={t("chat.expand")} onClick={expand} />
            <IconButton size="sm" icon={X} label={t("chat.close")} onClick={chat.closeBubble} />
          </div>
          <Suspense>
            <ChatPanel
              compact
              conversationId={ui.bubbleConv}
              side={ui.side}
              nonce={ui.nonce}
              onNavigate={chat.closeBubble}
            />
          </Suspense>
        </div>
      )}
      <div className="fixed right-3 bottom-3 z-40">
        <IconButton
          variant="primary"
          icon={ui.bubbleOpen ? X : MessageCircle}
          label={t("chat.open")}
          aria-expanded={ui.bubbleOpen}
          className="size-10 rounded-full shadow-popup"
          onClick={() => (ui.bubbleOpen ? chat.closeBubble() : chat.openBubble())}
        />
        <CountBadge
          count={totalUnread + waitingClients}
          tone="danger"
          className="pointer-events-none absolute -top-1 -right-1"
        />
      </div>
    </aside>
  );
}
