/*
 * Draws stored files as table rows with their name, size and upload date, and makes each row
 * something that can be dragged. The caller fills the name cell and the last cell through two
 * render functions, so the table knows nothing of icons or actions. When a drag starts, the event
 * and the row's file go to `startFileDrag`; folder cards and path entries are the receiving end,
 * through `useFileDropTarget`.
 */
import type { StoredFile } from "@quorvex/contracts/file";
import { TableFrame, Td, Th } from "@quorvex/ui/TableParts";
import type { ReactNode } from "react";
import { formatInstantDate } from "../../shared/formats/dates.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { startFileDrag } from "./fileDrag.ts";
import { texts } from "./texts.ts";

/**
 * `File` is the caller's own row type and hides the DOM's global `File` here. Rows of `ListedFile`
 * thus reach both render functions as `ListedFile`, with `colleaguesHaveIt` still readable.
 */
type Props<File> = {
  label: string;
  files: File[];
  renderName: (file: File) => ReactNode;
  renderMenu: (file: File) => ReactNode;
};

/** The file rows of a company's files dialog and of the Files page. A row can be dragged onto a folder. */
export function DraggableFileTable<File extends StoredFile>(props: Props<File>) {
  const { label, files, renderName, renderMenu } = props;
  const t = useT(texts);
  return (
    <TableFrame label={label}>
      <thead>
        <tr>
          <Th>{t("companyFilesModal.name")}</Th>
          <Th align="right">{t("companyFilesModal.size")}</Th>
          <Th>{t("companyFilesModal.uploaded")}</Th>
          <Th>
            <span className="sr-only">{t("companyFilesModal.actions")}</span>
          </Th>
        </tr>
      </thead>
      <tbody>
        {files.map((file) => (
          <tr
            key={file._id}
            draggable
            onDragStart={(event) => startFileDrag(event, file)}
            className="cursor-grab hover:bg-hover"
          >
            <Td className="w-full max-w-0">{renderName(file)}</Td>
            <Td align="right" className="whitespace-nowrap">
              {formatFileSize(file.size)}
            </Td>
            <Td className="tabular-nums">
              {formatInstantDate(file.createdAt)}
              {file.pool === "mobile" && (
                <p className="text-xs whitespace-nowrap text-muted">
                  {t("companyFilesModal.fromPhone")}
                </p>
              )}
            </Td>
            <Td align="right">{renderMenu(file)}</Td>
          </tr>
        ))}
      </tbody>
    </TableFrame>
  );
}
