/*
 * Keeps the state behind a company's file list: the open folder and page, the loaded files and the
 * actions on them. Uploads, moves and deletions that succeed end in refresh, which raises a
 * counter that the list loader is given. Uploads run through the shared store under a temporary
 * id, so one can finish after the view has closed. Its failure is then told in a toast instead of
 * in the view.
 */
import type { ListedFile } from "@quorvex/contracts/file";
import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useRef, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { COMPANY_DOCUMENTS, filesAPI } from "../../shared/api/services/files.ts";
import { downloadFile } from "../../shared/downloadFile.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppStore } from "../../shared/state/hooks.ts";
import {
  clearUpload,
  deleteFile,
  newUploadId,
  uploadFile,
} from "../../shared/state/slices/files.ts";
import { parentOf, ROOT } from "./FolderPath.tsx";
import { texts } from "./texts.ts";

export const FILES_PER_PAGE = 50;
const CLEAR_UPLOAD_AFTER_MS = 1500;
/** Whoever has switched the Files module off reads it only here. */
const UNSEEN_FAILURE_MS = 15_000;

export type CompanyFiles = ReturnType<typeof useCompanyFiles>;

/** One page of the files in one of a company's folders, and everything that changes it. */
export function useCompanyFiles(companyId: string) {
  const t = useT(texts);
  const store = useAppStore();
  const { dispatch } = store;
  // Folder and page are one state, so opening a folder from page 3 can't ask for page 3 of the new
  // folder.
  const [{ folderId, page }, setPlace] = useState({ folderId: ROOT, page: 1 });
  const [takesFiles, setTakesFiles] = useState(true);
  const [changes, setChanges] = useState(0);
  const [error, setError] = useState("");
  const [downloadingId, setDownloadingId] = useState<string>();
  const list = useLoad(
    () => filesAPI.list({ ...COMPANY_DOCUMENTS, companyId, folderId, page, limit: FILES_PER_PAGE }),
    [companyId, folderId],
    { view: { page, changes } },
  );
  const refresh = () => setChanges((count) => count + 1);
  // Deleting the only file on page 2 leaves an empty list, and this goes back to page 1. A list
  // that is still being fetched isn't judged, and page 1 is the floor, so an empty folder stays
  // where it is.
  if (page > 1 && !list.isFetching && list.data?.items.length === 0)
    setPlace({ folderId, page: page - 1 });

  // A ref, because an upload that ends later must read the value of that moment, not the one from
  // the render that started it.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);
  const [uploadId, setUploadId] = useState("");
  const upload = useAction(async (file: File) => {
    const tempId = newUploadId();
    // Fixed when the upload starts, so opening another folder meanwhile doesn't redirect the file.
    const place = { pool: "documents", companyId, folderId: parentOf(folderId) } as const;
    setError("");
    setUploadId(tempId);
    try {
      await dispatch(uploadFile({ ...place, file, tempId })).unwrap();
      refresh();
      // The finished row stays for 1.5 seconds before it is cleared.
      setTimeout(() => dispatch(clearUpload(tempId)), CLEAR_UPLOAD_AFTER_MS);
    } catch (failure) {
      const text = serverErrorText(failure, t, t("companyFilesModal.uploadFailed"));
      if (isOpen.current) {
        setError(text);
        dispatch(clearUpload(tempId));
      }
      // The Files page goes on naming the file. A sign-out has removed the row: then it is nobody's any more.
      else if (store.getState().files.uploads[tempId])
        toast.error(`${file.name}: ${text}`, { durationMs: UNSEEN_FAILURE_MS });
    }
  });
  const move = useAction(async (fileId: string, target: string | null) => {
    await filesAPI.move(fileId, target);
    toast.success(t("filesModule.move.done"));
    refresh();
  });
  const showFailure = (failure: unknown) => setError(serverErrorText(failure, t));

  return {
    list,
    folderId,
    takesFiles,
    page,
    /** Rises with every change that alters a folder's file count. */
    changes,
    error,
    downloadingId,
    upload,
    /** The progress row of the newest upload. */
    uploadId,
    refresh,
    move: move.attempt,
    open: (id: string, takes = true) => {
      setPlace({ folderId: id, page: 1 });
      setTakesFiles(takes);
    },
    turnTo: (number: number) => setPlace({ folderId, page: number }),
    // Changes the row in the loaded list only; it sends no request and doesn't raise the change
    // count.
    patch: (id: string, fields: Partial<ListedFile>) =>
      list.setData((data) => ({
        ...data,
        items: data.items.map((file) => (file._id === id ? { ...file, ...fields } : file)),
      })),
    // A failed deletion ends up in error and the promise still resolves, so a caller can't tell
    // the outcome from it.
    remove: (id: string, reason: string) =>
      dispatch(deleteFile({ id, reason })).unwrap().then(refresh, showFailure),
    async download(file: ListedFile) {
      setDownloadingId(file._id);
      // The failure is caught here, so the line after it runs either way and the file doesn't stay
      // marked as downloading.
      await downloadFile(file).catch(showFailure);
      setDownloadingId(undefined);
    },
  };
}
