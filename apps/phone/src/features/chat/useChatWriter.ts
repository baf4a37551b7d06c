import type { ClientMessageView } from "@quorvex/contracts/chat";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { deleteMessage, editMessage, sendMessage } from "../../api/chat";
import { useBusy } from "../../hooks/useBusy";
import { useKept } from "../../hooks/useKept";
import { useSecondsLeft } from "../../hooks/useSecondsLeft";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { invalidatePrefix } from "../../lib/queryCache";
import { newClientId, type Outgoing, withMessages, withOutgoing, withoutOutgoing } from "./thread";
import { draftKey, type ThreadState } from "./useThread";

const RATE_LIMIT_WAIT_MS = 8_000;
/** The conversation takes nothing more. Its messages, read again, say so too. */
const isClosed = (error: unknown): boolean =>
  ["MOBILE_CHAT_ARCHIVED", "MOBILE_CHAT_OFF"].includes(errorOf(error).code ?? "");

interface Edit {
  id: string;
  text: string;
}

interface WriterOptions extends Pick<ThreadState, "setThread" | "forgetUnsent" | "fail"> {
  linkId: string;
  conversationId: string;
  onSending: () => void;
}

/** Sends, edits and deletes, one at a time. */
export function useChatWriter({
  linkId,
  conversationId,
  setThread,
  forgetUnsent,
  fail,
  onSending,
}: WriterOptions) {
  const t = useT();
  const [draft, changeDraft] = useKept(draftKey(conversationId), "");
  /** An edit has its own text, so that an unsent draft survives it. */
  const [edit, changeEdit] = useKept<Edit | null>(`chat:${conversationId}:edit`, null);
  const changer = useWrite();
  const [waitEndsAtMs, setWaitEndsAtMs] = useState(0);
  const secondsLeft = useSecondsLeft(waitEndsAtMs);
  const [isBusy, run] = useBusy();

  function readAgain(): void {
    invalidatePrefix(`messages:${conversationId}`);
    invalidatePrefix(`conversations:${linkId}`);
  }

  /** A refused retry says nothing about the first send, so its entry stays, and with it the client id. */
  function settleFailure({ clientId, text }: Outgoing, error: unknown, earlier?: Outgoing): void {
    const { status, isLost, failedAt } = errorOf(error);
    const isTooFast = status === 429;
    if (isTooFast) setWaitEndsAtMs(Date.now() + RATE_LIMIT_WAIT_MS);
    if (isTooFast && !earlier) {
      setThread((thread) => withoutOutgoing(thread, clientId));
      changeDraft((typedSince) => (typedSince ? `${text}\n${typedSince}` : text));
      return;
    }
    const failure = isLost
      ? ({ failed: "maybeSent", failedAt } as const)
      : { failed: earlier?.failed ?? "notSent", failedAt: earlier?.failedAt };
    fail(clientId, failure);
    if (isClosed(error)) readAgain();
  }

  /** A retry keeps its client id, so a message that did arrive isn't stored twice. */
  async function deliver(text: string, clientId: string, earlier?: Outgoing): Promise<void> {
    const entry = { clientId, text, createdAt: new Date().toISOString() };
    changer.clearFailure();
    setThread((thread) => withOutgoing(thread, entry));
    onSending();
    try {
      const { message } = await sendMessage(conversationId, text, clientId);
      forgetUnsent(clientId);
      setThread((thread) => withMessages(withoutOutgoing(thread, clientId), [message]));
      readAgain();
    } catch (error) {
      settleFailure(entry, error, earlier);
    }
  }

  /** Stores the changed message itself, because it may be older than the page that is read again. */
  const change = (action: () => Promise<ClientMessageView>): void =>
    changer.run({
      send: action,
      onDone(message) {
        setThread((thread) => withMessages(thread, [message]));
        changeEdit((now) => (now?.id === message.id ? null : now));
        readAgain();
      },
      onFailed: (error) => isClosed(error) && readAgain(),
    });
  const changeFailure = changer.text({
    MOBILE_CHAT_EDIT_WINDOW: t("chat.editWindow"),
    MOBILE_CHAT_DELETED: t("chat.deleted"),
  });

  const text = edit?.text ?? draft;

  function send(): void {
    const trimmed = text.trim();
    if (trimmed === "") return;
    if (edit) return change(async () => (await editMessage(edit.id, trimmed)).message);
    run(() => {
      changeDraft(() => "");
      return deliver(trimmed, newClientId());
    });
  }

  function remove(message: ClientMessageView): void {
    change(async () => {
      await deleteMessage(message.id);
      return { ...message, text: "", deletedAt: new Date().toISOString() };
    });
  }

  function startEdit(message: ClientMessageView | null): void {
    changer.clearFailure();
    changeEdit(() => message && { id: message.id, text: message.text });
  }

  return {
    text,
    setText: (typed: string): void =>
      edit ? changeEdit(() => ({ ...edit, text: typed })) : changeDraft(() => typed),
    isEditing: edit !== null,
    isBusy: isBusy || changer.isBusy,
    /** What was typed and not sent: a draft, and the new text of a message. */
    unsent: [draft, edit?.text ?? ""],
    failure: changeFailure,
    // The countdown's clock stands still between waits, so its first reading can be too high.
    secondsLeft: Math.min(secondsLeft, RATE_LIMIT_WAIT_MS / 1000),
    send,
    retry: (entry: Outgoing): void => run(() => deliver(entry.text, entry.clientId, entry)),
    remove,
    startEdit,
    cancelEdit: (): void => startEdit(null),
  };
}

export type ChatWriter = ReturnType<typeof useChatWriter>;
