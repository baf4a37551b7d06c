import { fileFoldersApi, filesApi } from "@quorvex/contracts/api/files";
import { service, withField, withReason } from "../service.ts";
import { uploadToR2 } from "../uploadToR2.ts";

/** Asks for the documents of companies: the office's own, and what the companies' people sent from the phone app. */
export const COMPANY_DOCUMENTS = { pool: "documents", phoneUploads: "true" } as const;

export const filesAPI = {
  ...service({
    list: filesApi.list,
    get: filesApi.get,
    presignUpload: filesApi.presignUpload,
    confirmUpload: filesApi.confirmUpload,
    download: filesApi.download,
    share: filesApi.share,
    unshare: filesApi.unshare,
    stats: filesApi.storageStats,
    setClientVisibility: filesApi.setClientVisibility,
  }),
  uploadToR2,
  delete: withReason(filesApi.remove),
  move: withField(filesApi.move, "folderId"),
  rename: withField(filesApi.rename, "originalName"),
};

export const fileFoldersAPI = {
  ...service({
    list: fileFoldersApi.list,
    create: fileFoldersApi.create,
    update: fileFoldersApi.update,
  }),
  delete: withReason(fileFoldersApi.remove),
};
