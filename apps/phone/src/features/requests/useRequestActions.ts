import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { attachmentUrl, reopenRequest, replyRequest, withdrawRequest } from "../../api/requests";
import { useBusy } from "../../hooks/useBusy";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useOpenFile } from "../../hooks/useOpenFile";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { forgetKept } from "../../session/keptWork";
import { useAttachments } from "./Attachments";
import { checkLostAnswer, dropRequestData } from "./requestData";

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

  function write(action: () => Promise<unknown>): void {
    run(async () => {
      setFailure("");
      try {
        await action();
        dropRequestData(linkId);
      } catch (error) {
        checkLostAnswer(error);
        setFailure(errorText(error, t));
        // The payroll team has changed the status meanwhile.
        if (errorOf(error).status === 409) dropRequestData(linkId);
      }
    });
  }

  /** Keeps what was typed while the send ran. */
  const clearSentText = (): void =>
    changeText((now) => (now.startsWith(text) ? now.slice(text.length) : now));

  function reply(): void {
    if (text.trim() === "") return setFailure(t("requests.errReplyText"));
    onWriting();
    write(async () => {
      await replyRequest(linkId, id, text.trim(), upload.ids);
      clearSentText();
      forgetKept(`${key}:files`);
      upload.reset();
    });
  }

  function reopen(): void {
    onWriting();
    write(async () => {
      await reopenRequest(linkId, id, text.trim() || t("requests.reopen"));
      clearSentText();
    });
  }

  return {
    text,
    setText: (typed: string): void => changeText(() => typed),
    upload,
    isBusy,
    error: failure || file.error,
    reply,
    reopen,
    withdraw: (): void => write(() => withdrawRequest(linkId, id)),
    openAttachment: (fileId: string): void => file.open(() => attachmentUrl(linkId, id, fileId)),
  };
}

export type RequestActions = ReturnType<typeof useRequestActions>;
