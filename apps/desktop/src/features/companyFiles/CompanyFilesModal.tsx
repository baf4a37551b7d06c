import type { ListedFile } from "@quorvex/contracts/file";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { FormError } from "@quorvex/ui/Form";
import { Pagination } from "@quorvex/ui/Pagination";
import { Progress } from "@quorvex/ui/Progress";
import { FolderOpen, Upload } from "lucide-react";
import { useRef, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { selectFilesUploads } from "../../shared/state/slices/files.ts";
import { FileActionDialog } from "./FileActionDialog.tsx";
import { type FileAction, FileList } from "./FileList.tsx";
import { FolderNavigator } from "./FolderNavigator.tsx";
import { OthersFiles } from "./OthersFiles.tsx";
import { texts } from "./texts.ts";
import { FILES_PER_PAGE, useCompanyFiles } from "./useCompanyFiles.ts";

type Props = { company: { _id: string; companyName?: string }; onClose: () => void };

export function CompanyFilesModal({ company, onClose }: Props) {
  const t = useT(texts);
  const files = useCompanyFiles(company._id);
  const { list, upload } = files;
  const [open, setOpen] = useState<{ action: FileAction; file: ListedFile }>();
  const act = (action: FileAction, file: ListedFile) =>
    action === "download" ? files.download(file) : setOpen({ action, file });
  const empty = !files.takesFiles ? (
    <OthersFiles pool="documents" />
  ) : (
    <EmptyState
      icon={FolderOpen}
      title={t("companyFilesModal.emptyTitle")}
      description={t("companyFilesModal.emptyText")}
    />
  );

  return (
    <Dialog
      title={t("companyFilesModal.title")}
      description={company.companyName}
      icon={FolderOpen}
      size="lg"
      onClose={onClose}
    >
      <FolderNavigator
        pool="documents"
        company={company._id}
        folderId={files.folderId}
        refreshKey={files.changes}
        onOpen={files.open}
        onDropFile={files.move}
        onFolderDeleted={files.refresh}
        actions={files.takesFiles && <UploadButton busy={upload.pending} onFile={upload.run} />}
      />
      {!files.takesFiles && <Banner>{t("serverErrors.FOLDER_NOT_YOURS")}</Banner>}
      {upload.pending && <UploadProgress id={files.uploadId} />}
      <FormError>{files.error}</FormError>
      <Card flush className="min-h-80">
        <DataView
          data={list.data}
          error={serverErrorText(list.error, t)}
          onRetry={list.reload}
          isEmpty={({ items }) => items.length === 0}
          empty={empty}
        >
          {({ items, total }) => (
            <>
              <FileList files={items} busyId={files.downloadingId} onAction={act} />
              <Pagination
                currentPage={files.page}
                totalItems={total}
                pageSize={FILES_PER_PAGE}
                loading={list.isFetching}
                onPageChange={files.turnTo}
              />
            </>
          )}
        </DataView>
      </Card>
      {open && <FileActionDialog {...open} files={files} onClose={() => setOpen(undefined)} />}
    </Dialog>
  );
}

function UploadButton({ busy, onFile }: { busy: boolean; onFile: (file: File) => void }) {
  const t = useT(texts);
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        size="sm"
        variant="primary"
        icon={Upload}
        busy={busy}
        onClick={() => chooser.current?.click()}
      >
        {t("companyFilesModal.upload")}
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        onChange={({ target }) => {
          const file = target.files?.[0];
          // Lets the same file be chosen again.
          target.value = "";
          if (file) onFile(file);
        }}
      />
    </>
  );
}

function UploadProgress({ id }: { id: string }) {
  const t = useT(texts);
  const row = useAppSelector(selectFilesUploads)[id];
  return row ? (
    <Progress
      label={t("companyFilesModal.uploading", { name: row.name })}
      value={row.progress}
      detail={`${row.progress}%`}
    />
  ) : null;
}
