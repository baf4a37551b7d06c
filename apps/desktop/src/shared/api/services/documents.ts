import { documentsApi, libraryFoldersApi, pdfApi } from "@quorvex/contracts/api/documents";
import { type ManagedLinkKind, publicLinksApi } from "@quorvex/contracts/api/publicLinks";
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import { call, LONG_CALL } from "../client.ts";
import { operation, service, withField, withReason } from "../service.ts";

export const documentsAPI = {
  ...service({
    sender: documentsApi.sender,
    list: documentsApi.list,
    get: documentsApi.get,
    create: documentsApi.create,
    update: documentsApi.update,
    unshare: documentsApi.unshare,
    clone: documentsApi.clone,
    setClientVisibility: documentsApi.setClientVisibility,
  }),
  delete: withReason(documentsApi.remove),
  share: withField(documentsApi.share, "targets"),
  moveToFolder: withField(documentsApi.moveToFolder, "folderId"),
  downloadPdf: withField(pdfApi.download, "html", LONG_CALL),
};

export const foldersAPI = {
  ...service({
    list: libraryFoldersApi.list,
    get: libraryFoldersApi.get,
    create: libraryFoldersApi.create,
    update: libraryFoldersApi.update,
    unshare: libraryFoldersApi.unshare,
  }),
  delete: withReason(libraryFoldersApi.remove),
  share: withField(libraryFoldersApi.share, "targets"),
};

export const publicLinksAPI = {
  options: (kind: PublicLinkKind, resourceId: string) =>
    call(publicLinksApi.options, { query: { kind, resourceId } }),
  create: operation(publicLinksApi.create),
  /** For "p45" and "p60" the resource is the employee. */
  revoke: (kind: ManagedLinkKind | "p45" | "p60", resourceId: string) =>
    call(publicLinksApi.revoke, { params: { kind, resourceId } }),
};
