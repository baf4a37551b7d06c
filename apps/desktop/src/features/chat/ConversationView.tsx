/*
 * Shows one team conversation from the chat store: header with typing names, messages, and
 * composer. Opening it, or changing the message to open at, loads the thread and tells the store
 * that it is on screen. Messages, read marks, typing and failures all come back through useChat,
 * so the actions here call the store and don't keep results of their own. Each message is drawn by
 * a memoized component that gets its seen text and its right to change worked out in advance.
 */
import { type ChatConversationRow, EDIT_WINDOW_MS, type NamedRef } from "@quorvex/contracts/chat";
import { Button } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { Pencil, RotateCw, Trash2 } from "lucide-react";
import { memo, useEffect, useState } from "react";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { ChatAvatar } from "./ChatAvatar.tsx";
import { MAYBE_SENT } from "./chatData.ts";
import { EMPTY_THREAD, type Message } from "./chatState.ts";
import { chat, useChat } from "./chatStore.ts";
import { Composer } from "./Composer.tsx";
import { EditMessageDialog } from "./EditMessageDialog.tsx";
import { Balloon, MessageList } from "./MessageList.tsx";
import { PaneHeader } from "./Panes.tsx";
import { RefChip } from "./RefChip.tsx";
import { texts } from "./texts.ts";
import { chatErrorText, conversationName, personName } from "./wording.ts";

interface Props {
  row: ChatConversationRow;
  /**
   * A message number to load the thread around; without it the load isn't tied to a message.
   */
  around?: number;
  onBack: () => void;
  onNavigate?: () => void;
}

export function ConversationView({ row, around, onBack, onNavigate }: Props) {
  const t = useT(texts);
  const state = useChat();
  // A ticking clock, so that the edit menu disappears when EDIT_WINDOW_MS has passed even if
  // nothing else changes.
  const now = useNow();
  const { id } = row;
  const thread = state.threads[id];
  // Before the first load the store has no thread, and the empty one lets the code below run
  // without null checks. The skeleton still tests thread itself.
  const { messages, reads, error } = thread ?? EMPTY_THREAD;
  const name = conversationName(row, state, t);
  const typists = Object.keys(state.typing[id] ?? {}).map((userId) => personName(userId, state, t));
  const isMine = ({ senderId }: Message) => senderId === state.me;
  // The newest own message with a positive seq. Those without one can't be compared with read
  // marks, and the edit menu leaves them out for the same reason.
  const lastOwn = messages.findLast((message) => isMine(message) && message.seq > 0);
  // Others whose read mark has reached that message. With lastOwn at 12 and marks of 12 and 9, one
  // reader counts. If there is no own message the threshold is 0, but then no row matches lastOwn
  // and the text isn't shown.
  const readers = Object.keys(reads).filter(
    (userId) => userId !== state.me && (reads[userId] ?? 0) >= (lastOwn?.seq ?? 0),
  );
  // A team chat gives the number of readers; any other kind just says it was seen. With no readers
  // this is false, which Balloon leaves out.
  const seenText =
    readers.length > 0 &&
    (row.kind === "team" ? t("chat.seenBy", { count: readers.length }) : t("chat.seen"));

  useEffect(() => {
    void chat.loadThread(id, { around });
    // React runs the function returned by chat.show as cleanup, before another id or around takes
    // effect and on unmount. Dropping the return would leave the conversation registered as shown.
    return chat.show(id);
  }, [id, around]);

  // Used by Composer without keepsText, so the field is already empty here; a failed message stays
  // in the list with its own retry button.
  async function send(text: string, refs: NamedRef[]): Promise<string | undefined> {
    // A message sent from the middle of the history belongs after the newest page.
    if (!thread?.atEnd || thread.focusSeq) void chat.loadThread(id);
    // The reload above isn't awaited, so the send starts without waiting for the newest page.
    const result = await chat.send(id, text, refs);
    return result.ok ? undefined : chatErrorText(result.code, t);
  }

  return (
    <>
      <PaneHeader
        avatar={<ChatAvatar id={row.peerId} name={name} />}
        name={name}
        detail={
          typists.length > 0
            ? t("chat.typing", { names: typists.join(", "), count: typists.length })
            : t(`chat.about.${row.kind}`)
        }
        onBack={onBack}
      />
      {error && (
        <FailedState
          compact
          message={chatErrorText(error, t)}
          onRetry={() => chat.loadThread(id, { around })}
        />
      )}
      {!thread || (thread.loading && messages.length === 0) ? (
        <div aria-busy className="flex-1">
          <SkeletonRows rows={3} />
        </div>
      ) : (
        <MessageList
          messages={messages}
          focusSeq={thread.focusSeq}
          isMine={isMine}
          onOlder={thread.hasMoreBefore && (() => chat.loadOlder(id))}
          onNewer={!thread.atEnd && !error && (() => chat.loadNewer(id))}
        >
          {(message) => (
            <TeamMessage
              message={message}
              isMine={isMine(message)}
              sender={
                row.kind === "team" && !isMine(message)
                  ? personName(message.senderId, state, t)
                  : undefined
              }
              seenText={message === lastOwn && seenText}
              canChange={
                isMine(message) &&
                message.seq > 0 &&
                !message.deleted &&
                now - Date.parse(message.createdAt) < EDIT_WINDOW_MS
              }
              onNavigate={onNavigate}
            />
          )}
        </MessageList>
      )}
      <Composer
        conversationId={id}
        withRefs
        hasUnsent={messages.some(({ failed }) => failed)}
        closedText={!row.peerActive && t("serverErrors.CHAT_PEER_INACTIVE")}
        onSend={send}
      />
    </>
  );
}

interface MessageProps {
  message: Message;
  isMine: boolean;
  sender?: string;
  /**
   * Set on the last own message only, and false on the others.
   */
  seenText: string | false;
  canChange: boolean;
  onNavigate?: () => void;
}

/**
 * The memo works because the derived props are strings and booleans: a clock tick or a typing
 * signal redraws only rows whose values changed. It relies on the store replacing a message object
 * when its content changes, and on a stable onNavigate.
 */
const TeamMessage = memo(function TeamMessage({
  message,
  isMine,
  sender,
  seenText,
  canChange,
  onNavigate,
}: MessageProps) {
  const t = useT(texts);
  // The value of failed is an error code. For MAYBE_SENT the "not sent" words are left out,
  // because the message may have arrived; the retry button is offered in both cases.
  const { id, conversationId, deleted, failed } = message;
  // False and empty entries are dropped by Balloon, so conditions can stand here directly. A
  // deleted message doesn't mention that it was edited.
  const notes = [
    message.editedAt && !deleted && t("chat.edited"),
    message.pending && t("chat.sending"),
    seenText,
  ];
  return (
    <Balloon
      isMine={isMine}
      sender={sender}
      text={deleted ? null : message.text}
      createdAt={message.createdAt}
      notes={notes}
      actions={canChange && <MessageMenu message={message} />}
    >
      {!deleted &&
        message.refs.map((ref) => (
          <RefChip key={ref.id} r={ref} mine={isMine} onOpen={onNavigate} />
        ))}
      {failed && (
        <p className="flex flex-wrap items-center gap-2 text-xs text-danger">
          {failed !== MAYBE_SENT && t("chat.notSent")} {chatErrorText(failed, t)}
          <Button size="sm" icon={RotateCw} onClick={() => chat.retry(conversationId, id)}>
            {t("common.retry")}
          </Button>
        </p>
      )}
    </Balloon>
  );
});

/**
 * Rendered only while canChange holds, so the menu and an open edit dialog both vanish when the
 * edit window ends.
 */
function MessageMenu({ message }: { message: Message }) {
  const t = useT(texts);
  const confirm = useConfirm();
  const [isEditing, setEditing] = useState(false);
  const remove = useAction(
    async () => {
      // Quotes the message text in the question, so the reader can see which message is about to
      // go.
      const question = {
        title: t("chat.deleteTitle"),
        message: message.text,
        confirmLabel: t("common.delete"),
        danger: true,
      };
      // Cancelling resolves to a falsy value and ends the action without touching the store.
      if (await confirm(question)) await chat.remove(message.id);
    },
    { t },
  );
  return (
    <>
      <Menu label={t("chat.messageActions")}>
        <MenuItem icon={Pencil} onClick={() => setEditing(true)}>
          {t("common.edit")}
        </MenuItem>
        <MenuItem icon={Trash2} danger onClick={() => remove.run()}>
          {t("common.delete")}
        </MenuItem>
      </Menu>
      {isEditing && <EditMessageDialog message={message} onClose={() => setEditing(false)} />}
    </>
  );
}
