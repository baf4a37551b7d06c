import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Textarea } from "@quorvex/ui/TextInput";
import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

interface ConfirmDeleteModalProps {
  isOpen?: boolean;
  onClose: () => void;
  /** Gets the trimmed reason. The dialog is busy until a returned promise settles; the caller closes it. */
  onConfirm: (reason: string) => unknown;
  title?: string;
  message?: string;
  itemName?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  loading?: boolean;
  showReason?: boolean;
  requireReason?: boolean;
  reasonLabel?: string;
  reasonPlaceholder?: string;
}

const MAX_REASON_LENGTH = 500;

function OpenDialog(props: ConfirmDeleteModalProps) {
  const { onClose, onConfirm, itemName, loading, showReason = true, requireReason } = props;
  const t = useT(sharedTexts);
  const [reason, setReason] = useState("");
  const reasonLabel = props.reasonLabel ?? t("common.deleteReasonLabel");
  return (
    <Dialog
      size="sm"
      tone="danger"
      icon={TriangleAlert}
      title={props.title ?? t("common.confirmDelete")}
      description={props.message ?? t("common.confirmDeleteMessage")}
      busy={loading}
      onClose={onClose}
      isChanged="never"
      onSubmit={() => onConfirm(reason.trim())}
      footer={
        <>
          <DialogCancel>{props.cancelLabel}</DialogCancel>
          <Button
            type="submit"
            variant="danger"
            busy={loading}
            disabled={requireReason && !reason.trim()}
          >
            {props.confirmLabel ?? t("common.delete")}
          </Button>
        </>
      }
    >
      {itemName && (
        <p title={itemName} className="truncate font-semibold">
          “{itemName}”
        </p>
      )}
      {showReason && (
        <Textarea
          label={requireReason ? reasonLabel : `${reasonLabel} (${t("common.optional")})`}
          placeholder={props.reasonPlaceholder ?? t("common.deleteReasonPlaceholder")}
          required={requireReason}
          disabled={loading}
          rows={3}
          maxLength={MAX_REASON_LENGTH}
          value={reason}
          onChange={setReason}
        />
      )}
    </Dialog>
  );
}

/** Asks before a deletion, with a reason for the audit log. The reason starts empty at every opening. */
export function ConfirmDeleteModal({ isOpen = true, ...props }: ConfirmDeleteModalProps) {
  return isOpen && <OpenDialog {...props} />;
}
