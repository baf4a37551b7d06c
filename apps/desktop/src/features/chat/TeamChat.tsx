/*
 * Shows the chat as a page of its own. `FullChat` waits for the store's first conversation list,
 * then shows either the panel or a notice that chat is unavailable, and `TeamChat` puts it under a
 * page header. The address decides what the panel opens.
 */
import { Card } from "@quorvex/ui/Card";
import { EmptyState, FailedState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { MessagesSquare } from "lucide-react";
import { useLocation, useSearchParams } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { refresh } from "./chatData.ts";
import { ChatPanel } from "./ChatPanel.tsx";
import { useChat } from "./chatStore.ts";
import { texts } from "./texts.ts";

/** The chat at full size, on the conversation of the query parameter `c` or the side of `side`. */
export function FullChat() {
  const t = useT(texts);
  // `listFailed` matters only until a first list has loaded. A later refresh that fails leaves the
  // panel in place.
  const { canChat, loaded, listFailed } = useChat();
  const [query] = useSearchParams();
  // The router gives each navigation a new key, so the `nonce` changes even when a link leads to
  // the same conversation again.
  const { key } = useLocation();
  return (
    <Card flush className="min-h-0 flex-1">
      {!loaded &&
        (listFailed ? (
          <FailedState message={t("common.failed")} onRetry={refresh} />
        ) : (
          <SkeletonRows />
        ))}
      {loaded && !canChat && <EmptyState icon={MessagesSquare} title={t("chat.unavailable")} />}
      {canChat && (
        <ChatPanel
          conversationId={query.get("c")}
          side={query.get("side") === "clients" ? "clients" : "team"}
          nonce={key}
        />
      )}
    </Card>
  );
}

export default function TeamChat() {
  const t = useT(texts);
  return (
    <Page fill>
      <PageHeader title={t("navigation.teamchat")} />
      <FullChat />
    </Page>
  );
}
