/*
 * Shows one client chat by joining the live newest page with older pages that the reader has asked
 * for. Chat events for this conversation reload the newest page, and the older pages sit in local
 * state in front of it. Each new last number is marked as read on the server while the window has
 * focus, and then the parent and the waiting signals are told. Sending goes through Composer,
 * which keeps the text until send resolves without an error text; run.clientSends links the two,
 * as it holds the id of an attempt until the text changes.
 */
import { type ClientMessageView, MESSAGE_PAGE } from "@quorvex/contracts/chat";
import { DataView } from "@quorvex/ui/DataView";
import { useEffect, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { clientChatAPI } from "../../shared/api/services/office.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { readSignals, shownClientChat } from "../../shared/notices/waitingChats.ts";
import { listen } from "../../shared/observable.ts";
import { useLiveReload } from "../../shared/realtime/useLive.ts";
import { run } from "./chatData.ts";
import { Composer } from "./Composer.tsx";
import { Balloon, MessageList } from "./MessageList.tsx";
import { texts } from "./texts.ts";

const limit = MESSAGE_PAGE.max;

/**
 * Needs a stable onRead: a new function identity reruns the second effect and marks the chat
 * again.
 */
function useReadMark(id: string, seq: number | undefined, onRead: () => void): void {
  useEffect(() => {
    // Publishes which client chat is on screen; the cleanup resets it to null on leaving or before
    // another id is set.
    shownClientChat.set(id);
    return () => shownClientChat.set(null);
  }, [id]);
  useEffect(() => {
    async function mark(): Promise<void> {
      // An undefined or 0 seq means there is nothing to mark. Without focus nobody is reading, so
      // the focus listener below does the marking later.
      if (!seq || !document.hasFocus()) return;
      // A failed mark leaves the unread number, and the next focus tries again.
      if (!(await clientChatAPI.markRead(id, { seq }).catch(() => null))) return;
      onRead();
      await readSignals();
    }
    void mark();
    return listen(window, "focus", () => void mark());
  }, [id, seq, onRead]);
}

export function ClientConversation({ id, onChanged }: { id: string; onChanged: () => void }) {
  const t = useT(texts);
  const page = useLoad(
    async (signal) => (await clientChatAPI.messages(id, { limit }, { signal })).data,
    [id],
  );
  const [history, setHistory] = useState<{ messages: ClientMessageView[]; hasMore: boolean }>();
  // Events without a conversationId are ignored, as are those of other chats.
  const concerns = (event: object) => "conversationId" in event && event.conversationId === id;
  useLiveReload("chat:message", page.reload, concerns);
  useLiveReload("chat:update", page.reload, concerns);
  useLiveReload("chat:read", page.reload, concerns);
  useReadMark(id, page.data?.lastSeq, onChanged);

  const newest = page.data?.messages ?? [];
  // History also holds a copy of the newest page from the time it was loaded, so the filter drops
  // the overlap. If history ends at 100 and the newest page now starts at 52, 51 and lower come
  // from history and the rest from the fresh page.
  const messages = [
    ...(history?.messages.filter(({ seq }) => seq < (newest[0]?.seq ?? 0)) ?? []),
    ...newest,
  ];
  // Only this message can carry the seen note: with seq 40 and readSeqOther 42 it shows.
  const lastAnswer = messages.findLast(({ senderKind }) => senderKind === "agent");
  const older = useAction(async () => {
    const { data } = await clientChatAPI.messages(id, { before: messages[0]?.seq, limit });
    // Stores the joined list, not just the loaded page, so messages that later slide out of the
    // newest page stay visible. A full page counts as a sign of more; if it was exactly the last
    // one, the next load comes back empty and ends it.
    setHistory({
      messages: [...data.messages, ...messages],
      hasMore: data.messages.length === limit,
    });
  });

  async function send(text: string): Promise<string | undefined> {
    // A retry of unchanged text reuses the id of the failed attempt. Composer deletes the id on
    // each edit and after a success, so different text gets a new one.
    const clientId = run.clientSends.get(id) ?? crypto.randomUUID();
    run.clientSends.set(id, clientId);
    try {
      await clientChatAPI.send(id, { text, clientId });
    } catch (error) {
      // Returned, not thrown: Composer shows the string and leaves the text in place.
      return serverErrorText(error, t, t("chat.clients.sendFailed"));
    }
    page.reload();
    onChanged();
    return undefined;
  }

  return (
    <DataView data={page.data} error={serverErrorText(page.error, t)} onRetry={page.reload}>
      {({ archived, readSeqOther }) => (
        <>
          <MessageList
            messages={messages}
            isMine={({ mine }) => mine}
            onOlder={(history?.hasMore ?? newest.length === limit) && older.attempt}
          >
            {(message) => (
              <Balloon
                isMine={message.senderKind === "agent"}
                sender={
                  message.senderKind === "agent" && !message.mine
                    ? t("chat.clients.colleague")
                    : undefined
                }
                text={message.deletedAt ? null : message.text}
                createdAt={message.createdAt}
                notes={[
                  message.editedAt && t("chat.edited"),
                  message === lastAnswer && message.seq <= readSeqOther && t("chat.seen"),
                ]}
              />
            )}
          </MessageList>
          <Composer
            conversationId={id}
            keepsText
            closedText={archived && t("serverErrors.CHAT_ARCHIVED")}
            onSend={send}
          />
        </>
      )}
    </DataView>
  );
}
