import type { StoredFile } from "@quorvex/contracts/file";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { COMPANY_DOCUMENTS, filesAPI } from "../../shared/api/services/files.ts";
import { downloadFile } from "../../shared/downloadFile.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { clearCompletedUploads, deleteFile, uploadFile } from "../../shared/state/slices/files.ts";
import { parentOf, ROOT } from "./FolderPath.tsx";
import { texts } from "./texts.ts";

export const FILES_PER_PAGE = 50;
const CLEAR_UPLOADS_AFTER_MS = 1500;

export type CompanyFiles = ReturnType<typeof useCompanyFiles>;

/** One page of the files in one of a company's folders, and everything that changes it. */
export function useCompanyFiles(companyId: string) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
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
  if (page > 1 && !list.isFetching && list.data?.items.length === 0)
    setPlace({ folderId, page: page - 1 });

  const upload = useAction(
    async (file: File) => {
      setError("");
      await dispatch(
        uploadFile({ file, pool: "documents", companyId, folderId: parentOf(folderId) }),
      ).unwrap();
      refresh();
      setTimeout(() => dispatch(clearCompletedUploads()), CLEAR_UPLOADS_AFTER_MS);
    },
    {
      onError: (failure) =>
        setError(serverErrorText(failure, t, t("companyFilesModal.uploadFailed"))),
    },
  );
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
    refresh,
    move: move.attempt,
    open: (id: string, takes = true) => {
      setPlace({ folderId: id, page: 1 });
      setTakesFiles(takes);
    },
    turnTo: (number: number) => setPlace({ folderId, page: number }),
    patch: (id: string, fields: Partial<StoredFile>) =>
      list.setData((data) => ({
        ...data,
        items: data.items.map((file) => (file._id === id ? { ...file, ...fields } : file)),
      })),
    remove: (id: string, reason: string) =>
      dispatch(deleteFile({ id, reason })).unwrap().then(refresh, showFailure),
    async download(file: StoredFile) {
      setDownloadingId(file._id);
      await downloadFile(file).catch(showFailure);
      setDownloadingId(undefined);
    },
  };
}
