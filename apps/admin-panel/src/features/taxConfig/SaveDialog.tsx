/*
 * Shows the effect of edits to an active year and asks for confirmation before they are saved. The
 * caller opens it with a finished preview, saves on confirm and closes it.
 */
import type { TaxYearPreview } from "@quorvex/contracts/api/admin/taxYears";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { PreviewDetails } from "./PreviewDetails.tsx";

interface Props {
  /**
   * Unlike the publish dialog, this one fetches nothing, as the changes it shows aren't stored
   * yet.
   */
  preview: TaxYearPreview;
  saving: boolean;
  onClose: () => void;
  onConfirm: () => unknown;
}

/** Saving an active year changes everybody's pay, so the operator first sees what exactly changes. */
export function SaveDialog({ preview, saving, onClose, onConfirm }: Props) {
  return (
    <Dialog
      title={`Save tax year ${preview.config.taxYear}`}
      description="This year is in use: what you save changes everybody's pay within a minute."
      size="xl"
      busy={saving}
      onClose={onClose}
      footer={
        <>
          <DialogCancel />
          <Button variant="primary" busy={saving} onClick={onConfirm}>
            {saving ? "Saving…" : "Save and use"}
          </Button>
        </>
      }
    >
      <PreviewDetails preview={preview} />
    </Dialog>
  );
}
