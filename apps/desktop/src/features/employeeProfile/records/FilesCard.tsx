/*
 * Shows an employee's stored files in a table that is loaded from the server one page at a time,
 * with a download button in each row. The page number lives in the card: `Pagination` sets it, and
 * the loader reads it for the next request. `DataView` stands between the load and the table and
 * takes the error, the retry and the empty state.
 */
import { IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Pagination } from "@quorvex/ui/Pagination";
import { Table, type Column } from "@quorvex/ui/Table";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { filesAPI } from "../../../shared/api/services/files.ts";
import { formatInstantDate } from "../../../shared/formats/dates.ts";
import { formatFileSize } from "../../../shared/formats/numbers.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import type { StoredFile } from "@quorvex/contracts/file";
import { Download, FolderOpen } from "lucide-react";
import { downloadFile } from "../../../shared/downloadFile.ts";
import { getFileIcon } from "./fileIcon.ts";

/**
 * The request and the pagination share this number; if they differed, the page buttons would not
 * match the pages that the server returns.
 */
const PAGE_SIZE = 20;

/**
 * The download comes in as a parameter because these columns are built outside the component,
 * where no hook can be called.
 */
function fileColumns(t: T, download: (file: StoredFile) => unknown): Column<StoredFile>[] {
  return [
    {
      key: "name",
      header: t("employeeProfile.files.name"),
      cell: ({ mime, originalName }) => {
        // The capital letter is needed: JSX would take a lower-case name for an HTML element.
        const Icon = getFileIcon(mime);
        return (
          <span className="flex items-center gap-2">
            <Icon className="size-4 shrink-0 text-subtle" />
            {originalName}
          </span>
        );
      },
    },
    {
      key: "added",
      header: t("employeeProfile.files.added"),
      cell: (file) => formatInstantDate(file.uploadedAt),
    },
    {
      key: "size",
      header: t("employeeProfile.files.size"),
      align: "right",
      cell: (file) => formatFileSize(file.size),
    },
    {
      key: "download",
      header: t("common.download"),
      hideHeader: true,
      align: "right",
      // The file name is part of the label, so that the buttons can be told apart when only their
      // names are read out.
      cell: (file) => (
        <IconButton
          variant="ghost"
          size="sm"
          icon={Download}
          label={`${t("common.download")} ${file.originalName}`}
          onClick={() => download(file)}
        />
      ),
    },
  ];
}

export function FilesCard({ employeeId }: { employeeId: string }) {
  const t = useT(texts);
  const [page, setPage] = useState(1);
  // The loader reads both the employee and the page, so both are handed to the hook, the page as
  // its `view`.
  const files = useLoad(() => filesAPI.list({ employeeId, page, limit: PAGE_SIZE }), [employeeId], {
    view: page,
  });
  const download = useAction(downloadFile, {
    fallback: t("employeeProfile.profile.documentsBox.downloadFailed"),
  });

  // The columns get `attempt` and not `downloadFile` itself, so that a failure goes through the
  // action and its fallback text.
  const columns = fileColumns(t, download.attempt);

  // `items` holds one page while `total` counts all the files: 41 files make three pages, the last
  // with one row. The empty state goes by `total`, so a page without rows is not mistaken for an
  // employee without files.
  return (
    <Card flush>
      <DataView
        data={files.data}
        error={serverErrorText(files.error, t)}
        onRetry={files.reload}
        isEmpty={({ total }) => total === 0}
        empty={
          <EmptyState
            icon={FolderOpen}
            title={t("employeeProfile.files.empty")}
            description={t("employeeProfile.files.emptyText")}
          />
        }
      >
        {({ items, total }) => (
          <>
            <Table
              label={t("employeeProfile.tabs.files")}
              rows={items}
              rowKey={(file) => file._id}
              columns={columns}
            />
            <Pagination
              className="border-t px-5 py-2.5"
              currentPage={page}
              totalItems={total}
              pageSize={PAGE_SIZE}
              onPageChange={setPage}
            />
          </>
        )}
      </DataView>
    </Card>
  );
}
