/*
 * Renders the side card that lists, creates and deletes the folders of the "pool" pool and takes
 * files dropped on them. The rows come from the `fileFolders` slice, while `load` only says
 * whether they have arrived. Which folder is open lives in the files filters, so a click
 * dispatches a filter instead of keeping a choice here. Drops go to `list.move`, and a deletion
 * refreshes the file list. If the open folder is no longer among the loaded ones, the card returns
 * to all files.
 */
import type { FileFolder } from "@quorvex/contracts/file";
import { IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { Files, FolderPlus } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  createFileFolder,
  deleteFileFolder,
  fetchFileFolders,
} from "../../shared/state/slices/fileFolders.ts";
import { selectFilesFilters, setFilter } from "../../shared/state/slices/files.ts";
import { CreateFolderDialog } from "./CreateFolderDialog.tsx";
import { FolderRow } from "./FolderRow.tsx";
import { SidebarNote, SidebarRow } from "./SidebarRow.tsx";
import { texts } from "./texts.ts";
import type { FilesList } from "./useFilesList.ts";

/** The folders of the general pool. */
export function FilesFoldersPanel({ list }: { list: FilesList }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { folderId: activeId } = useAppSelector(selectFilesFilters);
  const folders = useAppSelector((state) => state.fileFolders.items);
  // `unwrap` makes a failed fetch reject. Without it the dispatch would resolve with the rejected
  // action, and the failure would pass for a loaded list.
  const load = useLoad(() => dispatch(fetchFileFolders({ pool: "pool" })).unwrap(), [], {
    view: list.changes,
  });
  const [isCreating, setCreating] = useState(false);
  const [deleting, setDeleting] = useState<FileFolder>();
  const open = (folderId: string) => dispatch(setFilter({ folderId }));

  // The file list is refreshed only after a successful deletion, as a rejection from `unwrap`
  // skips `then`.
  const deletion = useAction((id: string) =>
    dispatch(deleteFileFolder(id)).unwrap().then(list.refresh),
  );
  // `deleting` is cleared after the attempt, so the confirmation stays on screen while the request
  // runs.
  async function remove(id: string) {
    await deletion.attempt(id);
    setDeleting(undefined);
  }

  // Before the first answer the store may hold no folders, and an open folder would look deleted,
  // hence the check of `load.data`. With "a" open and only "b" loaded this is true; with nothing
  // open it is false.
  const isGone = Boolean(load.data && activeId) && !folders.some(({ _id }) => _id === activeId);
  // As an effect event this needn't be a dependency, so the effect runs only when `isGone`
  // changes. Leaving empties `activeId`, which makes `isGone` false again and ends the cycle.
  const leave = useEffectEvent(() => open(""));
  useEffect(() => {
    if (isGone) leave();
  }, [isGone]);

  const add = (
    <IconButton
      icon={FolderPlus}
      size="sm"
      variant="ghost"
      label={t("filesModule.folders.new")}
      onClick={() => setCreating(true)}
    />
  );
  return (
    <Card flush title={t("filesModule.folders.title")} actions={add}>
      <div className="flex flex-col gap-0.5 p-2">
        <SidebarRow
          name={t("filesModule.folders.all")}
          icon={<Files className="text-subtle" />}
          isActive={!activeId}
          onClick={() => open("")}
          onDropFile={(fileId) => list.move(fileId, null)}
        />
        <DataView
          data={load.data && folders}
          error={serverErrorText(load.error, t)}
          onRetry={load.reload}
          skeleton={<SkeletonRows rows={2} />}
          empty={<SidebarNote>{t("filesModule.folders.hint")}</SidebarNote>}
        >
          {() =>
            folders.map((folder) => (
              <FolderRow
                key={folder._id}
                folder={folder}
                isActive={folder._id === activeId}
                onOpen={() => open(folder._id)}
                onDropFile={(fileId) => list.move(fileId, folder._id)}
                onDelete={() => setDeleting(folder)}
              />
            ))
          }
        </DataView>
      </div>
      {isCreating && (
        <CreateFolderDialog
          onSubmit={(name, color) =>
            dispatch(createFileFolder({ pool: "pool", name, color })).unwrap()
          }
          onClose={() => setCreating(false)}
        />
      )}
      {deleting && (
        <ConfirmDeleteModal
          title={t("filesModule.folders.deleteTitle")}
          message={t("filesModule.folders.deleteText")}
          itemName={deleting.name}
          showReason={false}
          onConfirm={() => remove(deleting._id)}
          onClose={() => setDeleting(undefined)}
        />
      )}
    </Card>
  );
}
