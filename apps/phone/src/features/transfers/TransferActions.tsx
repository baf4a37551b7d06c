import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { useState } from "react";
import {
  approveTransfer,
  cancelTransfer,
  endArchiveAccess,
  rejectTransfer,
} from "../../api/transfers";
import { BottomSheet } from "../../components/BottomSheet";
import { Button } from "../../components/Button";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { Note } from "../../components/Note";
import { Column } from "../../components/Stack";
import { useKept, useReopensAfterLock } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import { forgetKept } from "../../session/keptWork";
import { ArchiveRow } from "./TransferParts";
import { showTransfer, useTransferWrite, useTransfers } from "./useTransferWrite";

interface ActionProps {
  linkId: string;
  transfer: DirectorTransfer;
}

interface DeclineButtonProps {
  /** The typed reason is kept under it. */
  keptKey: string;
  onDecline: (reason: string) => void;
}

function DeclineButton({ keptKey, onDecline }: DeclineButtonProps) {
  const t = useT();
  const [isAsking, setIsAsking] = useState(false);
  const [reason, changeReason] = useKept(keptKey, "");
  useReopensAfterLock(reason !== "");
  function decline(): void {
    setIsAsking(false);
    onDecline(reason.trim());
  }
  return (
    <>
      <Button variant="danger" label={t("transfers.decline")} onPress={() => setIsAsking(true)} />
      <BottomSheet
        visible={isAsking}
        onClose={() => setIsAsking(false)}
        title={t("transfers.declineConfirm")}
      >
        <Column gap={12}>
          <Field
            multiline
            label={t("transfers.declineReason")}
            help={t("transfers.declineReaders")}
            value={reason}
            onChangeText={(typed) => changeReason(() => typed)}
          />
          <Button
            variant="destructive"
            label={t("transfers.decline")}
            disabled={!reason.trim()}
            onPress={decline}
          />
        </Column>
      </BottomSheet>
    </>
  );
}

export function Decisions({ linkId, transfer: { id, nextAction, canCancel } }: ActionProps) {
  const t = useT();
  const { write, isBusy, feedback } = useTransferWrite();
  const declineKey = `decline:${id}`;
  const show = (answer: { transfer: DirectorTransfer }): void =>
    showTransfer(linkId, answer.transfer);
  const approve = (): void => write(approveTransfer(linkId, id), show);
  const decline = (reason: string): void =>
    write(rejectTransfer(linkId, id, reason), (answer) => {
      show(answer);
      forgetKept(declineKey);
    });
  const cancel = (): void => write(cancelTransfer(linkId, id), show);
  return (
    <>
      {feedback}
      {nextAction === "approve" && (
        <>
          <Button label={t("transfers.approve")} busy={isBusy} onPress={approve} />
          <DeclineButton keptKey={declineKey} onDecline={decline} />
          <Footnote>{t("transfers.confirmPwNote")}</Footnote>
        </>
      )}
      {canCancel && (
        <Button
          variant="danger"
          label={t("transfers.cancelRequest")}
          busy={isBusy}
          onPress={cancel}
        />
      )}
    </>
  );
}

/** The read-only access that a completed change left to the previous agent. */
export function PreviousAgent({ linkId, transfer }: ActionProps) {
  const t = useT();
  const { write, isBusy, feedback } = useTransferWrite();
  const [isAsking, setIsAsking] = useState(false);
  const [hasEnded, setHasEnded] = useState(false);
  const archive = useTransfers(linkId).data?.archives.find(
    ({ office }) => office === transfer.fromOffice,
  );
  if (hasEnded) return <Note tone="green" icon="check" title={t("transfers.endAccessDone")} />;
  if (!archive) return null;
  const end = (): void => {
    setIsAsking(false);
    write(endArchiveAccess(linkId, archive.id), () => setHasEnded(true));
  };
  return (
    <>
      <ArchiveRow archive={archive} />
      {feedback}
      <Button
        variant="danger"
        label={t("transfers.endAccess")}
        busy={isBusy}
        onPress={() => setIsAsking(true)}
      />
      <ConfirmSheet
        destructive
        visible={isAsking}
        onClose={() => setIsAsking(false)}
        title={t("transfers.endAccessTitle")}
        body={t("transfers.endAccessBody")}
        confirmLabel={t("transfers.endAccess")}
        onConfirm={end}
      />
    </>
  );
}
