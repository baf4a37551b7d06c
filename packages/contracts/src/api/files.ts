/** The file store. An upload has three steps: presign, PUT the bytes to `uploadUrl`, confirm. */
import type {
  FileFolder,
  FileShare,
  FileShareTargetType,
  FolderColor,
  FolderPool,
  ListedFile,
  StorageStatsRow,
  StorageTotals,
  StoredFile,
  UploadPool,
} from "../file.ts";
import type { ClientVisibility } from "../sharing.ts";
import { route, type Success } from "./route.ts";

export interface UploadRequest {
  pool: UploadPool;
  originalName: string;
  /** The PUT must send exactly this Content-Type. */
  mime: string;
  size: number;
  companyId?: string | null;
  employeeId?: string | null;
  folderId?: string | null;
}

export interface FileQuery {
  pool?: UploadPool;
  /** Beside `pool`: "true" adds what the companies' people have uploaded in the phone app. */
  phoneUploads?: "true";
  companyId?: string;
  employeeId?: string;
  ownerId?: string;
  /** A prefix: "image/" finds all images. */
  mime?: string;
  search?: string;
  /** A folder's id, or "root" for files in no folder. */
  folderId?: string;
  /** Field names separated by spaces, each with "-" for descending. The default is "-createdAt". */
  sortBy?: string;
  page?: number;
  limit?: number;
}

export interface StorageReport {
  success: true;
  agent: StorageTotals;
  /** Empty for a team member. */
  managers: StorageStatsRow[];
  quota: { bytes: number; tier: "free" | "starter" | "pro" | "enterprise"; used: number };
}

export interface OneFile {
  success: true;
  file: StoredFile;
}

export interface Shares {
  success: true;
  sharedWith: FileShare[];
}

export const filesApi = {
  presignUpload: route("POST", "/files/presign-upload").reading<{
    body: UploadRequest;
    response: { success: true; fileId: string; uploadUrl: string; expiresAt: string };
  }>(),
  confirmUpload: route("POST", "/files/confirm-upload").typed<{
    body: { fileId: string; sha256?: string };
    response: OneFile;
  }>(),
  storageStats: route("GET", "/files/storage-stats").typed<{ response: StorageReport }>(),
  list: route("GET", "/files").typed<{
    query: FileQuery;
    response: { success: true; items: ListedFile[]; total: number; page: number; limit: number };
  }>(),
  get: route("GET", "/files/:id").typed<{ response: OneFile }>(),
  download: route("GET", "/files/:id/download").typed<{
    response: { success: true; downloadUrl: string; filename: string; expiresAt: string };
  }>(),
  rename: route("PATCH", "/files/:id/rename").typed<{
    body: { originalName: string };
    response: OneFile & { unchanged?: true };
  }>(),
  remove: route("DELETE", "/files/:id").typed<{
    body: { reason?: string };
    response: { success: true };
  }>(),
  share: route("POST", "/files/:id/share").typed<{
    body: { targets: { targetType: FileShareTargetType; targetId: string }[] };
    response: Shares;
  }>(),
  unshare: route("DELETE", "/files/:id/share/:targetId").typed<{ response: Shares }>(),
  setClientVisibility: route("PUT", "/files/:id/client-visibility").typed<{
    body: Partial<ClientVisibility>;
    response: { success: true; file: { _id: string; clientVisibility: ClientVisibility } };
  }>(),
  move: route("PATCH", "/files/:id/move").typed<{
    body: { folderId: string | null };
    response: Success<{ fileId: string; folderId: string | null }>;
  }>(),
};

export interface FolderLevel {
  folders: (FileFolder & { subfolderCount: number })[];
  /** From the outermost folder to the one that is shown; empty at the root. */
  breadcrumb: { _id: string; name: string }[];
  count: number;
}

export const fileFoldersApi = {
  list: route("GET", "/file-folders").typed<{
    query: { pool?: FolderPool; company?: string; parentId?: string };
    response: Success<FolderLevel>;
  }>(),
  create: route("POST", "/file-folders").typed<{
    body: {
      name: string;
      color?: FolderColor;
      pool?: FolderPool;
      parentId?: string | null;
      company?: string | null;
    };
    response: Success<FileFolder>;
  }>(),
  update: route("PUT", "/file-folders/:id").typed<{
    body: { name?: string; color?: FolderColor };
    response: Success<FileFolder>;
  }>(),
  remove: route("DELETE", "/file-folders/:id").typed<{
    body: { reason?: string };
    response: Success<{ deletedId: string; deletedFolderCount: number; filesFreed: number }>;
  }>(),
};
