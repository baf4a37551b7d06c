/*
 * Lets the user walk through the folders of one pool and create, rename or delete them. The host
 * holds the open folder: `open` reports a choice through `props.onOpen`, the host passes back a
 * new `folderId`, and this loads that level's folders and path. `edit` says which change is under
 * way, and each change is sent through `write`, which ends the edit and reloads the level on
 * success. `foreignIds` remembers opened folders that take no files from this user.
 */
import type { FolderPool } from "@quorvex/contracts/file";
import { Button } from "@quorvex/ui/Button";
import { DataView } from "@quorvex/ui/DataView";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { toast } from "@quorvex/ui/toast.ts";
import { FolderPlus } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import type { Failure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { fileFoldersAPI } from "../../shared/api/services/files.ts";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { FolderCard, FolderNameField, type ListedFolder } from "./FolderCard.tsx";
import { FolderPath, parentOf, ROOT } from "./FolderPath.tsx";
import { useMayChange } from "./ownership.ts";
import { texts } from "./texts.ts";

type Props = {
  pool: FolderPool;
  /** Without it, the pool's folders that belong to no company. */
  company?: string;
  /** The open folder, or `ROOT`. */
  folderId: string;
  /** `takesFiles` is false for a folder that the user may look into but not put files in. */
  onOpen: (folderId: string, takesFiles: boolean) => void;
  /** A new value loads the level again. */
  refreshKey?: number;
  /** Makes cards and path entries take dragged files. Null is the top level. */
  onDropFile?: (fileId: string, folderId: string | null) => unknown;
  /** The deleted folder's files now lie at the top level. */
  onFolderDeleted?: () => void;
  /** For choosing a folder: no creating, renaming or deleting. */
  readOnly?: boolean;
  /** The host's buttons, beside "New folder". */
  actions?: ReactNode;
};

/**
 * One value covers all three edits, so two can't be open together, and undefined means none. Only
 * renaming and deleting carry a folder, as a new one doesn't exist yet.
 */
type Edit = { kind: "create" } | { kind: "rename" | "delete"; folder: ListedFolder };

export function FolderNavigator({
  pool,
  company,
  folderId,
  onDropFile,
  readOnly,
  ...props
}: Props) {
  const t = useT(texts);
  const mayChange = useMayChange();
  // At the top level "root" becomes null and then undefined, so no parent id is given to the API.
  // An id such as "f1" stays as it is.
  const parentId = parentOf(folderId) ?? undefined;
  // `parentId` needs no place among the dependencies, because it follows from `folderId`.
  const level = useLoad(
    async () => (await fileFoldersAPI.list({ pool, company, parentId })).data,
    [pool, company, folderId],
    { view: props.refreshKey },
  );
  const [edit, setEdit] = useState<Edit>();
  // The path doesn't say who made a folder, so the others' folders are noted as they are opened.
  const [foreignIds, setForeignIds] = useState<string[]>([]);
  const stopEditing = () => setEdit(undefined);

  // Since `write` ends the edit only after a success, a failure can still read from `edit` whether
  // deleting or saving went wrong, and choose the fallback text by it.
  function report(failure: Failure) {
    console.warn(`[FolderNavigator.${edit?.kind}]`, failure.code ?? failure.statusCode);
    toast.error(
      serverErrorText(
        failure,
        t,
        t(edit?.kind === "delete" ? "slices.folders.deleteFailed" : "slices.folders.saveFailed"),
      ),
    );
  }
  const write = useAction(
    async (request: () => Promise<unknown>) => {
      // The order matters: a rejection skips the two lines below, so a name field stays open with
      // the typed name for another try.
      await request();
      stopEditing();
      level.reload();
    },
    { onError: report },
  );
  // An empty name sends nothing and leaves the field open.
  const create = (name: string) =>
    name && write.attempt(() => fileFoldersAPI.create({ name, pool, company, parentId }));
  // An empty name counts as giving up: a name of blanks arrives trimmed to "", no request is sent,
  // and the folder keeps its old name.
  const rename = (id: string, name: string) =>
    name ? write.attempt(() => fileFoldersAPI.update(id, { name })) : stopEditing();
  // The host is told only after a successful delete. The edit ends in both cases, so the
  // confirmation also closes after a failure, which `report` has already shown as a toast.
  async function remove(id: string) {
    if (await write.attempt(() => fileFoldersAPI.delete(id))) props.onFolderDeleted?.();
    stopEditing();
  }
  // Cards pass `takesFiles` themselves, but path entries know only an id and rely on the
  // remembered ones. Opening a colleague's folder "f7" by its card notes "f7"; coming back to it
  // by the path then gives false again. An id may be noted twice, which doesn't matter to
  // `includes`.
  function open(id: string, takesFiles = !foreignIds.includes(id)) {
    stopEditing();
    if (!takesFiles) setForeignIds([...foreignIds, id]);
    props.onOpen(id, takesFiles);
  }

  // Below the top level the path should hold at least the open folder, so an empty one is taken to
  // mean that the folder no longer exists. While no data is there, the comparison is with
  // undefined and gives false.
  const isGone = folderId !== ROOT && level.data?.breadcrumb.length === 0;
  // The effect event calls the newest `props.onOpen` without making it a dependency. Hosts may
  // pass a new function on each render, and the effect should still run only when `isGone`
  // changes.
  const leave = useEffectEvent(() => props.onOpen(ROOT, true));
  useEffect(() => {
    if (isGone) leave();
  }, [isGone]);

  // `mayChange` settles three things for a card: what is reported on opening, whether it takes
  // dropped files, and whether it has a menu. `readOnly` takes away only the menu.
  const cardOf = (folder: ListedFolder) =>
    edit?.kind === "rename" && edit.folder._id === folder._id ? (
      <FolderNameField
        key={folder._id}
        initial={folder.name}
        onSave={(name) => rename(folder._id, name)}
        onCancel={stopEditing}
      />
    ) : (
      <FolderCard
        key={folder._id}
        folder={folder}
        onOpen={() => open(folder._id, mayChange(folder))}
        onDropFile={
          onDropFile && mayChange(folder) ? (fileId) => onDropFile(fileId, folder._id) : undefined
        }
        actions={
          !readOnly && mayChange(folder)
            ? {
                rename: () => setEdit({ kind: "rename", folder }),
                delete: () => setEdit({ kind: "delete", folder }),
              }
            : undefined
        }
      />
    );

  // A list without children hides itself, so a level without folders takes no room below the path.
  // Creating a folder adds the name field as the last child, which brings the list back.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <FolderPath
          breadcrumb={level.data?.breadcrumb ?? []}
          folderId={folderId}
          foreignIds={foreignIds}
          onOpen={open}
          onDropFile={onDropFile}
        />
        {!readOnly && (
          <Button size="sm" icon={FolderPlus} onClick={() => setEdit({ kind: "create" })}>
            {t("folderNav.newFolder")}
          </Button>
        )}
        {props.actions}
      </div>
      <DataView
        data={level.data}
        error={serverErrorText(level.error, t)}
        onRetry={level.reload}
        skeleton={<Skeleton className="h-11 w-56" />}
      >
        {({ folders }) => (
          <ul className="grid grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-2 empty:hidden">
            {folders.map(cardOf)}
            {edit?.kind === "create" && <FolderNameField onSave={create} onCancel={stopEditing} />}
          </ul>
        )}
      </DataView>
      {edit?.kind === "delete" && (
        <ConfirmDeleteModal
          title={t("folderNav.deleteTitle")}
          message={t("folderNav.deleteText")}
          itemName={edit.folder.name}
          showReason={false}
          onConfirm={() => remove(edit.folder._id)}
          onClose={stopEditing}
        />
      )}
    </div>
  );
}
