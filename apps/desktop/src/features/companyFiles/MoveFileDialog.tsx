/*
 * Lets the user choose a folder and move one file into it. A read-only `FolderNavigator` reports
 * each folder that is opened, and that folder becomes the target. Nothing is written until the
 * button calls `onMove`.
 */
import type { FolderPool, StoredFile } from "@quorvex/contracts/file";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { FolderNavigator } from "./FolderNavigator.tsx";
import { parentOf, ROOT } from "./FolderPath.tsx";
import { texts } from "./texts.ts";

type Props = {
  file: StoredFile;
  pool: FolderPool;
  /** Resolves with whether the file was moved. Null is the top level. */
  onMove: (folderId: string | null) => Promise<boolean>;
  onClose: () => void;
};

/** The keyboard's way to do what dragging does. */
export function MoveFileDialog({ file, pool, onMove, onClose }: Props) {
  const t = useT(texts);
  // A file at the top level has no folder id, so `ROOT` stands for it and can be compared with the
  // ids from the navigator.
  const current = file.folderId ?? ROOT;
  // Both values come from the same `onOpen` call and must change together. The start value true
  // only keeps the banner away, since the button is disabled in the file's present folder anyway.
  const [{ folderId, takesFiles }, setTarget] = useState({ folderId: current, takesFiles: true });
  // `parentOf` turns `ROOT` back into null for the write. If `onMove` resolves with false, the
  // dialog stays open with the chosen folder.
  async function move() {
    if (await onMove(parentOf(folderId))) onClose();
  }
  return (
    <Dialog
      title={t("filesModule.move.title")}
      description={t("filesModule.move.hint", { name: file.originalName })}
      onClose={onClose}
      footer={
        <>
          <DialogCancel />
          <Button variant="primary" disabled={folderId === current || !takesFiles} onClick={move}>
            {t("filesModule.move.here")}
          </Button>
        </>
      }
    >
      <div className="min-h-40">
        <FolderNavigator
          readOnly
          pool={pool}
          company={file.company ?? undefined}
          folderId={folderId}
          onOpen={(id, takes) => setTarget({ folderId: id, takesFiles: takes })}
        />
      </div>
      {!takesFiles && <Banner>{t("serverErrors.FOLDER_NOT_YOURS")}</Banner>}
    </Dialog>
  );
}
