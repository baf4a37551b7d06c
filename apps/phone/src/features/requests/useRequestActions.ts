import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { useState } from "react";
import { attachmentUrl, reopenRequest, replyRequest, withdrawRequest } from "../../api/requests";
import { useBusy } from "../../hooks/useBusy";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useOpenFile } from "../../hooks/useOpenFile";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { peekCached } from "../../lib/queryCache";
import { forgetKept } from "../../session/keptWork";
import { useAttachments } from "./Attachments";
import { requestKey, showWritten } from "./requestData";

/**
 * What a person can do on one request. Replying and reopening share the typed text. It stays until it is sent, also
 * when the person leaves the screen.
 */
export function useRequestActions(linkId: string, id: string, onWriting: () => void) {
  const t = useT();
  const key = `reply:${id}`;
  const [text, changeText] = useKept(key, "");
  const [failure, setFailure] = useState("");
  const [isBusy, run] = useBusy();
  const upload = useAttachments(linkId, `${key}:files`);
  useReopensAfterLock(text !== "" || upload.items.length > 0);
  const file = useOpenFile();

  function write(action: () => Promise<ClientRequestDetail | undefined>): void {
    run(async () => {
      setFailure("");
      try {
        const request = await action();
        if (request) showWritten(linkId, request);
      } catch (error) {
        setFailure(errorText(error, t));
      }
    });
  }

  /**
   * The request with the reply in its thread: the server answers with the new message alone. Undefined if the lock has
   * emptied the cache meanwhile; the screen then reads the request again.
   */
  async function sendReply(): Promise<ClientRequestDetail | undefined> {
    const attachments = upload.items.flatMap(({ fileId, name, size, mime }) =>
      fileId ? [{ fileId, name, size, mime }] : [],
    );
    const { message, status } = await replyRequest(linkId, id, text.trim(), upload.ids);
    const request = peekCached(requestKey(linkId, id))?.data as ClientRequestDetail | undefined;
    if (!request) return undefined;
    const others = request.thread.filter((entry) => entry.id !== message.id);
    return {
      ...request,
      status,
      thread: [...others, { ...message, attachments, prevTeam: false }],
    };
  }

  /** Keeps what was typed while the send ran. */
  const clearSentText = (): void =>
    changeText((now) => (now.startsWith(text) ? now.slice(text.length) : now));

  function reply(): void {
    if (text.trim() === "") return setFailure(t("requests.errReplyText"));
    onWriting();
    write(async () => {
      const request = await sendReply();
      clearSentText();
      forgetKept(`${key}:files`);
      upload.reset();
      return request;
    });
  }

  function reopen(): void {
    onWriting();
    write(async () => {
      const { request } = await reopenRequest(linkId, id, text.trim() || t("requests.reopen"));
      clearSentText();
      return request;
    });
  }

  return {
    text,
    setText: (typed: string): void => changeText(() => typed),
    upload,
    isBusy,
    /** Belongs to the step that failed, and goes with it. */
    error: failure,
    fileError: file.error,
    reply,
    reopen,
    withdraw: (): void => write(() => withdrawRequest(linkId, id).then(({ request }) => request)),
    openAttachment: (fileId: string): void => file.open(() => attachmentUrl(linkId, id, fileId)),
  };
}

export type RequestActions = ReturnType<typeof useRequestActions>;
