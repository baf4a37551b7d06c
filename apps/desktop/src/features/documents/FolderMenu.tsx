/*
 * Offers editing and deleting for the open folder and runs both through the store's folder
 * actions. The menu items only choose which dialog is shown, and the server call follows when that
 * dialog is confirmed. The result goes to onChanged: the updated folder after an edit, no argument
 * after a deletion.
 */
import type { LibraryFolderView } from "@quorvex/contracts/api/documents";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { deleteFolder, updateFolder } from "../../shared/state/slices/folders.ts";
import { CreateFolderDialog } from "../files/CreateFolderDialog.tsx";
import { texts } from "./texts.ts";

type Props = {
  folder: LibraryFolderView;
  /** Gets the changed folder, or nothing once it is deleted. */
  onChanged: (folder?: LibraryFolderView) => void;
};

/** Edits or deletes the open library folder. */
export function FolderMenu({ folder, onChanged }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // One state for both dialogs, so they cannot be open together.
  const [dialog, setDialog] = useState<"edit" | "delete">();
  const close = () => setDialog(undefined);
  const { _id: id, name } = folder;
  // A rejected delete throws at unwrap, so onChanged does not run and the page stays in the
  // folder. After a success it runs before the dialog's close, which is chained to the attempt.
  const remove = useAction(async (reason: string) => {
    await dispatch(deleteFolder({ id, reason })).unwrap();
    onChanged();
  });

  return (
    <>
      <Menu label={t("documentsModule.sharedLibrary.actionsOf", { name })}>
        <MenuItem icon={Pencil} onClick={() => setDialog("edit")}>
          {t("common.edit")}
        </MenuItem>
        <MenuItem danger icon={Trash2} onClick={() => setDialog("delete")}>
          {t("common.delete")}
        </MenuItem>
      </Menu>
      {dialog === "edit" && (
        <CreateFolderDialog
          folder={folder}
          onSubmit={async (newName, color) => {
            // The type argument limits the comparison to name and colour, although the folder
            // passed as the base has more fields.
            const data = changedValues<{ name: string; color: string }>(
              { name: newName, color },
              folder,
            );
            // Passes on the folder that the update returned, not the values typed in. A failed
            // update throws out of onSubmit before onChanged is reached, which leaves the dialog
            // to deal with it.
            onChanged(await dispatch(updateFolder({ id, data })).unwrap());
          }}
          onClose={close}
        />
      )}
      {dialog === "delete" && (
        <ConfirmDeleteModal
          title={t("documentsModule.sharedLibrary.deleteTitle")}
          message={t("documentsModule.sharedLibrary.deleteText")}
          itemName={name}
          onConfirm={(reason) => remove.attempt(reason).then(close)}
          onClose={close}
        />
      )}
    </>
  );
}
