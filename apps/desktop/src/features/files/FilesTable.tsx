/*
 * Shows the files as a draggable table and opens the dialogs for renaming, moving and deleting one
 * of them. The row's menu reports which dialog is wanted, `FilesTable` keeps that together with
 * the file, and the matching dialog is rendered from it. Moves go through `list.move`; a deletion
 * dispatches its own action and then refreshes the list.
 */
import type { FolderPool, StoredFile } from "@quorvex/contracts/file";
import { useState } from "react";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { deleteFile } from "../../shared/state/slices/files.ts";
import { DraggableFileTable } from "../companyFiles/DraggableFileTable.tsx";
import { FILE_ICONS, iconForMime } from "../companyFiles/fileIcons.ts";
import { MoveFileDialog } from "../companyFiles/MoveFileDialog.tsx";
import { RenameFileDialog } from "../companyFiles/RenameFileDialog.tsx";
import { PhoneMarkBadge } from "../sharing/PhoneMarks.tsx";
import { type FileDialog, FileMenu } from "./FileMenu.tsx";
import { texts } from "./texts.ts";
import type { FilesList } from "./useFilesList.ts";

type Props = { pool: FolderPool; files: StoredFile[]; list: FilesList };

export function FilesTable({ pool, files, list }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // Dialog and file share one state, so two dialogs can't be open at once and none can open
  // without its file.
  const [open, setOpen] = useState<{ dialog: FileDialog; file: StoredFile }>();
  const close = () => setOpen(undefined);
  // The refresh waits for a successful deletion, as `unwrap` rejects on failure. The dialog's
  // `onConfirm` in turn closes it only after `attempt` has resolved.
  const remove = useAction((id: string, reason: string) =>
    dispatch(deleteFile({ id, reason })).unwrap().then(list.refresh),
  );
  return (
    <>
      <DraggableFileTable
        label={t("filesModule.pageTitle")}
        files={files}
        renderName={(file) => <FileName file={file} />}
        renderMenu={(file) => (
          <FileMenu file={file} onOpen={(dialog) => setOpen({ dialog, file })} />
        )}
      />
      {open?.dialog === "rename" && <RenameFileDialog file={open.file} onClose={close} />}
      {open?.dialog === "move" && (
        <MoveFileDialog
          file={open.file}
          pool={pool}
          onMove={(folderId) => list.move(open.file._id, folderId)}
          onClose={close}
        />
      )}
      {open?.dialog === "delete" && (
        <ConfirmDeleteModal
          title={t("filesModule.table.deleteTitle")}
          itemName={open.file.originalName}
          onConfirm={(reason) => remove.attempt(open.file._id, reason).then(close)}
          onClose={close}
        />
      )}
    </>
  );
}

function FileName({ file }: { file: StoredFile }) {
  // Renamed to `Icon` because JSX takes a lowercase tag for an HTML element.
  const { icon: Icon, colour } = FILE_ICONS[iconForMime(file.mime)];
  // With company "A" and employee "B" this gives "A · B", with the company alone "A". If both are
  // absent the string is empty and the second line is left out.
  const whose = [file.companyName, file.employeeName].filter(Boolean).join(" · ");
  return (
    <div className="flex items-center gap-2.5">
      <Icon className={colour} />
      <div className="flex min-w-0 flex-1 flex-wrap items-center justify-between gap-x-2.5 gap-y-1">
        <div className="min-w-0">
          <p title={file.originalName} className="truncate font-medium">
            {file.originalName}
          </p>
          {whose && <p className="truncate text-xs text-muted">{whose}</p>}
        </div>
        <PhoneMarkBadge marks={file.clientVisibility} />
      </div>
    </div>
  );
}
