/*
 * Shows the team's conversations or the clients' chats, with a switch between them. The outer
 * component refreshes the store and turns the requested target into a key; the inner one holds the
 * side and the opened conversation as state that starts from the props.
 */
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { useEffect, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { useWaitingChats } from "../../shared/notices/waitingChats.ts";
import type { ChatSide } from "./chatState.ts";
import { chat, useChat } from "./chatStore.ts";
import { ClientChat } from "./ClientChat.tsx";
import { ConversationList, type Opened } from "./ConversationList.tsx";
import { ConversationView } from "./ConversationView.tsx";
import { Panes } from "./Panes.tsx";
import { texts } from "./texts.ts";

interface Props {
  /** The floating panel starts on the list; the full page starts on the team's conversation. */
  compact?: boolean;
  conversationId?: string | null;
  /** The side it starts on. */
  side?: ChatSide;
  /** A change turns the panel to `conversationId` again. */
  nonce?: number | string;
  /**
   * Handed to the open conversation; the bubble passes its own closing here.
   */
  onNavigate?: () => void;
}

export function ChatPanel({ nonce, ...props }: Props) {
  // Members may have joined or left since sign-in, and no event says so.
  useEffect(() => void chat.refresh(), []);
  // A new key mounts a fresh Panel, which reads its starting state from the props again; otherwise
  // a later target would be ignored. The nonce makes a repeated request for the same conversation
  // count as new.
  return <Panel key={`${props.conversationId} ${nonce}`} {...props} />;
}

function Panel({ compact, conversationId, side: firstSide = "team", onNavigate }: Props) {
  const t = useT(texts);
  const { conversations, totalUnread } = useChat();
  const waitingClients = useWaitingChats().length;
  const [side, setSide] = useState(firstSide);
  // Null and undefined ids both fall through to the default: nothing in the compact panel, the
  // team's conversation on the full page.
  const [opened, setOpened] = useState<Opened | null>(() => {
    const id =
      conversationId ??
      (compact ? undefined : conversations.find(({ kind }) => kind === "team")?.id);
    return id ? { id } : null;
  });
  // Only the id is kept, so the row follows the store. If the store has no such conversation, the
  // list stands without a view.
  const row = conversations.find(({ id }) => id === opened?.id);

  const switcher = (
    <SegmentedControl
      label={t("chat.side")}
      size="sm"
      value={side}
      onChange={setSide}
      options={[
        { value: "team", label: t("chat.colleagues"), count: totalUnread || undefined },
        { value: "clients", label: t("chat.clients.title"), count: waitingClients || undefined },
      ]}
    />
  );
  if (side === "clients") return <ClientChat header={switcher} />;
  // The view's key includes `around`, so a jump to another place in the same conversation also
  // mounts it afresh.
  return (
    <Panes list={<ConversationList header={switcher} currentId={row?.id} onOpen={setOpened} />}>
      {row && (
        <ConversationView
          key={`${row.id} ${opened?.around}`}
          row={row}
          around={opened?.around}
          onBack={() => setOpened(null)}
          onNavigate={onNavigate}
        />
      )}
    </Panes>
  );
}
