/*
 * Shows the dialog that belongs to a chosen file action and ties its outcome back to the file
 * list. `action` matches at most one branch, so no two dialogs are open together, and "download"
 * matches none and renders nothing. Renaming, moving and deleting go through the caller's `files`
 * object, sharing only asks it to refresh, and the sending and revoking dialogs get just the
 * file's data and `onClose`.
 */
import type { ListedFile } from "@quorvex/contracts/file";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { RevokeLinksModal } from "../sharing/RevokeLinksModal.tsx";
import { SendEmailModal } from "../sharing/SendEmailModal.tsx";
import { SendWhatsappModal } from "../sharing/SendWhatsappModal.tsx";
import type { FileAction } from "./FileList.tsx";
import { FileShareModal } from "./FileShareModal.tsx";
import { MoveFileDialog } from "./MoveFileDialog.tsx";
import { RenameFileDialog } from "./RenameFileDialog.tsx";
import { texts } from "./texts.ts";
import type { CompanyFiles } from "./useCompanyFiles.ts";

type Props = { action: FileAction; file: ListedFile; files: CompanyFiles; onClose: () => void };

export function FileActionDialog({ action, file, files, onClose }: Props) {
  const t = useT(texts);
  const { _id, originalName: title } = file;
  // Closes only after the removal has gone through. If `files.remove` rejects, `onClose` is never
  // reached, so the dialog stays mounted and the rejection passes on to `ConfirmDeleteModal`,
  // which made the call.
  async function remove(reason: string) {
    await files.remove(_id, reason);
    onClose();
  }
  return (
    <>
      {action === "sendEmail" && <SendEmailModal file={file} onClose={onClose} />}
      {action === "sendWhatsapp" && (
        <SendWhatsappModal doc={{ _id, title }} linkKind="file" onClose={onClose} />
      )}
      {action === "revoke" && (
        <RevokeLinksModal kind="file" id={_id} title={title} onClose={onClose} />
      )}
      {action === "share" && (
        <FileShareModal file={file} onChanged={files.refresh} onClose={onClose} />
      )}
      {action === "rename" && (
        <RenameFileDialog
          file={file}
          onRenamed={(originalName) => files.patch(_id, { originalName })}
          onClose={onClose}
        />
      )}
      {action === "move" && (
        <MoveFileDialog
          file={file}
          pool="documents"
          onMove={(folderId) => files.move(_id, folderId)}
          onClose={onClose}
        />
      )}
      {action === "delete" && (
        <ConfirmDeleteModal
          title={t("companyFilesModal.deleteTitle")}
          message={t("companyFilesModal.deleteText")}
          itemName={title}
          onConfirm={remove}
          onClose={onClose}
        />
      )}
    </>
  );
}
