/*
 * Asks for confirmation before a stored tax year is published, with its preview as the body. The
 * caller does the publishing and closes the dialog; this component just fetches the preview by id
 * and holds the button back until that is current.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { viewOf } from "../../shared/api/failure.ts";
import { PreviewDetails } from "./PreviewDetails.tsx";
import { useGetTaxYearPreviewQuery } from "./taxConfigApi.ts";

interface Props {
  id: string;
  taxYear: string;
  /**
   * While this is true the button stays enabled but busy, even if the preview is fetched again in
   * the meantime.
   */
  publishing: boolean;
  /**
   * Given by the editor; the list page has no edits and leaves it out.
   */
  hasUnsavedEdits?: boolean;
  onClose: () => void;
  onConfirm: () => unknown;
}

/** Shows the stored document's preview, fetched afresh each time that the dialog opens. */
export function PublishDialog({ id, taxYear, publishing, hasUnsavedEdits, ...props }: Props) {
  const preview = useGetTaxYearPreviewQuery(id, { refetchOnMountOrArgChange: true });
  // During a refetch isSuccess stays true with the cached preview, so isFetching is needed as well
  // to keep the operator from confirming an old one.
  const isUpToDate = preview.isSuccess && !preview.isFetching;
  return (
    <Dialog
      title={`Publish tax year ${taxYear}`}
      description="The payroll starts to use a published year within a minute."
      size="xl"
      busy={publishing}
      onClose={props.onClose}
      footer={
        <>
          <DialogCancel />
          <Button
            variant="primary"
            busy={publishing}
            disabled={!isUpToDate && !publishing}
            onClick={props.onConfirm}
          >
            {publishing ? "Publishing…" : "Publish"}
          </Button>
        </>
      }
    >
      {hasUnsavedEdits && (
        <Banner tone="warning" title="Your unsaved edits are not included">
          The saved document is what is shown here and published. To include them, cancel and save.
        </Banner>
      )}
      <DataView {...viewOf(preview)}>{(data) => <PreviewDetails preview={data} />}</DataView>
    </Dialog>
  );
}
