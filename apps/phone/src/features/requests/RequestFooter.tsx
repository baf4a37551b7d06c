/*
 * Chooses what stands at the bottom of a request: a read-only strip, a block for reopening, or the
 * reply composer. The choice depends on the user's rights first, then on the request's status.
 * Text, errors and sending all live in the `actions` object passed in by the screen, so these
 * components hold no state of their own.
 */
import { type ClientRequestDetail, REQUEST_LIMITS } from "@quorvex/contracts/serviceRequest";
import { needsResolution } from "@quorvex/rules/phone/mobilePolicy";
import { AppText } from "../../components/AppText";
import { BottomBar, ReadonlyStrip } from "../../components/BottomBar";
import { Button } from "../../components/Button";
import { Composer, MessageInput } from "../../components/Composer";
import { ErrorLine } from "../../components/ErrorLine";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { AttachButton, AttachmentChips, filesNotice } from "./Attachments";
import { isClosed } from "./requestLook";
import type { RequestActions } from "./useRequestActions";

/**
 * Both come from the same screen, and `actions` must belong to the same request as `request`.
 */
interface RequestFooterProps {
  request: ClientRequestDetail;
  actions: RequestActions;
}

/**
 * Uses the same `actions.text` as the reply composer, so text already typed stays when the footer
 * changes from one to the other. It offers no attachments, only a message and the date until which
 * reopening is possible.
 */
function ReopenBlock({ request, actions }: RequestFooterProps) {
  const t = useT();
  return (
    <BottomBar>
      <ErrorLine text={actions.error || actions.fileError} />
      <MessageInput
        testID="request.reply.input"
        placeholder={t("requests.reopenPrompt")}
        maxLength={REQUEST_LIMITS.message}
        value={actions.text}
        onChangeText={actions.setText}
      />
      <Button
        variant="soft"
        label={t("requests.reopen")}
        busy={actions.isBusy}
        onPress={actions.reopen}
      />
      <AppText variant="bodySmall" color="text2" center>
        {t("requests.reopenUntil", { date: formatDate(request.reopenUntil) })}
      </AppText>
    </BottomBar>
  );
}

export function RequestFooter({ request, actions }: RequestFooterProps) {
  const t = useT();
  const { canRequests, canUpload } = useActiveLink();
  const { upload, error, fileError } = actions;
  // Undefined means that the files do not hold up sending. Any notice is shown in the composer and
  // also counts as sending there.
  const notice = filesNotice(upload, t);
  // Rights come before status, so a viewer never gets the reopen block. The strip still takes
  // `fileError`, because attachments in the thread can be pressed without the right to reply.
  if (!canRequests) return <ReadonlyStrip text={t("requests.noReplyStrip")} error={fileError} />;
  // Must stand before the closed check: a status that passes both tests would otherwise show the
  // closed strip and hide the way to reopen.
  if (needsResolution(request.status) && request.reopenable)
    return <ReopenBlock request={request} actions={actions} />;
  if (isClosed(request.status))
    return <ReadonlyStrip text={t("requests.closedStrip")} error={fileError} />;
  // The attach button needs `canUpload`, but the chips do not depend on it.
  return (
    <Composer
      testID="request.reply"
      placeholder={t("requests.writeReply")}
      maxLength={REQUEST_LIMITS.message}
      value={actions.text}
      onChangeText={actions.setText}
      onSend={actions.reply}
      sending={actions.isBusy || notice !== undefined}
      hasAttachments={upload.ids.length > 0}
      notice={notice}
      leading={canUpload && <AttachButton upload={upload} />}
    >
      <AttachmentChips upload={upload} />
      <ErrorLine text={error || fileError} />
    </Composer>
  );
}
