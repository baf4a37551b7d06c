import type {
  ClientRequestDetail,
  RequestAttachment,
  ThreadEntryView,
} from "@quorvex/contracts/serviceRequest";
import { useEffect, useEffectEvent, useState } from "react";
import { attachmentUrl, reopenRequest, replyRequest, withdrawRequest } from "../../api/requests";
import { endWrite, openWrite } from "../../api/writes";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useOpenFile } from "../../hooks/useOpenFile";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { peekCached } from "../../lib/queryCache";
import { keep } from "../../session/keptWork";
import { getEpoch } from "../../session/session";
import { useAttachments } from "./Attachments";
import { requestKey, showWritten } from "./requestData";

/**
 * What a person can do on one request. Replying and reopening share the typed text. It stays until it is sent, also
 * when the person leaves the screen.
 */
export function useRequestActions(
  linkId: string,
  id: string,
  thread: readonly ThreadEntryView[] | undefined,
  onWriting: () => void,
) {
  const t = useT();
  const key = `reply:${id}`;
  const [text, changeText] = useKept(key, "");
  const [isTextMissing, setIsTextMissing] = useState(false);
  const writer = useWrite(key);
  const withdrawal = useWrite();
  const upload = useAttachments(linkId, `${key}:files`);
  useReopensAfterLock(text !== "" || upload.items.length > 0);
  const file = useOpenFile();

  function removeSent(attachments: readonly RequestAttachment[]): void {
    const fileIds = new Set(attachments.map(({ fileId }) => fileId));
    const items = upload.items.filter(({ fileId }) => fileIds.has(fileId ?? ""));
    // For a screen that has gone. One that is still there keeps what was picked while the send ran.
    if (items.length === upload.items.length) keep(`${key}:files`, [], getEpoch());
    for (const item of items) upload.remove(item.id);
  }

  /** Keeps what was typed while the send ran. */
  const clearSent = (sent: string): void =>
    changeText((now) => (now.trim().startsWith(sent) ? now.trim().slice(sent.length) : now));

  // The answer can get lost, and the thread then shows the reply.
  const clearShown = useEffectEvent((entries: readonly ThreadEntryView[] = []) => {
    const { clientId, isSending } = openWrite(key) ?? {};
    const shown = entries.find((entry) => clientId && entry.clientId === clientId);
    if (!shown) return;
    endWrite(key);
    writer.clearFailure();
    // Text that was corrected after the send is another reply.
    if (isSending || text.trim() === shown.text) clearSent(shown.text);
    removeSent(shown.attachments);
  });
  useEffect(() => clearShown(thread), [thread]);

  /** The server answers with the new message alone, and the lock can have emptied the cache meanwhile. */
  function showReply({ message, status }: Awaited<ReturnType<typeof replyRequest>>): void {
    const request = peekCached(requestKey(linkId, id))?.data as ClientRequestDetail | undefined;
    if (!request) return;
    const others = request.thread.filter((entry) => entry.id !== message.id);
    showWritten(linkId, {
      ...request,
      status,
      thread: [...others, { ...message, prevTeam: false }],
    });
  }

  function reply(): void {
    const sent = text.trim();
    setIsTextMissing(sent === "");
    if (sent === "") return;
    onWriting();
    const attachmentIds = upload.ids.length > 0 ? upload.ids : undefined;
    writer.run({
      send: (clientId) => replyRequest(id, { linkId, text: sent, attachmentIds }, clientId),
      isCurrent: ({ message }) =>
        message.text === sent && message.attachments.length === upload.ids.length,
      onDone(answer) {
        showReply(answer);
        clearSent(sent);
        removeSent(answer.message.attachments);
      },
    });
  }

  function reopen(): void {
    onWriting();
    const sent = text.trim() || t("requests.reopen");
    writer.run({
      send: (clientId) => reopenRequest(id, { linkId, text: sent }, clientId),
      onDone({ request }) {
        showWritten(linkId, request);
        clearSent(request.thread.findLast(({ authorKind }) => authorKind === "client")?.text ?? "");
      },
    });
  }

  return {
    text,
    setText: (typed: string): void => {
      setIsTextMissing(false);
      changeText(() => typed);
      // What is typed into an emptied box is another reply.
      if (typed === "") endWrite(key);
    },
    upload,
    isBusy: writer.isBusy || withdrawal.isBusy,
    /** Belongs to the step that failed, and goes with it. */
    error: isTextMissing ? t("requests.errReplyText") : writer.text() || withdrawal.text(),
    fileError: file.error,
    reply,
    reopen,
    withdraw: (): void =>
      withdrawal.run({
        send: () => withdrawRequest(linkId, id),
        onDone: ({ request }) => showWritten(linkId, request),
      }),
    openAttachment: (fileId: string): void => file.open(() => attachmentUrl(linkId, id, fileId)),
  };
}

export type RequestActions = ReturnType<typeof useRequestActions>;
