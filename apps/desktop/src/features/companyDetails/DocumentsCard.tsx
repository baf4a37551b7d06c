import type { StoredFile } from "@quorvex/contracts/file";
import { Badge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Download, Folder, FolderOpen } from "lucide-react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { COMPANY_DOCUMENTS, fileFoldersAPI, filesAPI } from "../../shared/api/services/files.ts";
import { downloadFile } from "../../shared/downloadFile.ts";
import { formatInstantDate } from "../../shared/formats/dates.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { FILE_ICONS, type FileIconKind } from "../companyFiles/fileIcons.ts";
import { type DocumentKind, fileTypeOf } from "./fileTypeOf.ts";
import { texts } from "./texts.ts";

const SHOWN_FILES = 6;
const ICON_KINDS: Record<DocumentKind, FileIconKind> = {
  pdf: "pdf",
  word: "word",
  excel: "spreadsheet",
  image: "picture",
  archive: "archive",
  other: "generic",
};

export function DocumentsCard({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const files = useLoad(
    () => filesAPI.list({ ...COMPANY_DOCUMENTS, companyId, limit: SHOWN_FILES }),
    [companyId],
  );
  const folders =
    useLoad(() => fileFoldersAPI.list({ company: companyId, pool: "documents" }), [companyId]).data
      ?.data.folders ?? [];
  const total = files.data?.total ?? 0;
  return (
    <Card
      flush
      title={t("companyDetails.documents.title")}
      description={
        total > SHOWN_FILES && t("companyDetails.documents.newest", { shown: SHOWN_FILES, total })
      }
    >
      <div className="flex flex-wrap gap-1.5 border-b px-5 py-2.5 empty:hidden">
        {folders.map(({ _id, name }) => (
          <Badge key={_id} icon={Folder}>
            {name}
          </Badge>
        ))}
      </div>
      <DataView
        data={files.data?.items}
        error={serverErrorText(files.error, t)}
        onRetry={files.reload}
        empty={<EmptyState compact icon={FolderOpen} title={t("companyDetails.documents.none")} />}
      >
        {(items) => (
          <ul className="divide-y">
            {items.map((file) => (
              <DocumentRow key={file._id} file={file} />
            ))}
          </ul>
        )}
      </DataView>
    </Card>
  );
}

function DocumentRow({ file }: { file: StoredFile }) {
  const t = useT(texts);
  const handleFileDownload = useAction(() => downloadFile(file), {
    fallback: t("companyDetails.documents.downloadError"),
  });
  const { icon: Icon, colour } = FILE_ICONS[ICON_KINDS[fileTypeOf(file)]];
  const name = file.originalName;
  return (
    <li className="flex items-center gap-3 py-2 pr-3 pl-5">
      <Icon className={colour} />
      <div className="min-w-0 flex-1">
        <p className="truncate text-sm font-medium" title={name}>
          {name}
        </p>
        <p className="text-xs text-muted">
          {formatFileSize(file.size)} • {formatInstantDate(file.createdAt)}
        </p>
      </div>
      <IconButton
        icon={Download}
        size="sm"
        variant="ghost"
        label={t("companyDetails.documents.download", { name })}
        onClick={() => handleFileDownload.attempt()}
      />
    </li>
  );
}
