/** Files in the object store, their folders and the storage statistics. */
import type { PersonType } from "./account.ts";
import type { CopiedFrom, MarkedForClients, Owned, UserShare } from "./sharing.ts";

/** The pools that have folders, and totals of their own in the statistics. */
export const FOLDER_POOLS = ["pool", "documents", "payslips"] as const;
export type FolderPool = (typeof FOLDER_POOLS)[number];

/** The pools that the file routes accept. */
export const POOLS = [...FOLDER_POOLS, "support"] as const;
export type UploadPool = (typeof POOLS)[number];

/** "mobile" holds uploads from the phone app. */
export type FilePool = UploadPool | "mobile";

export const FILE_STATUSES = ["pending", "uploaded", "failed", "deleted"] as const;
export type FileStatus = (typeof FILE_STATUSES)[number];

export const FILE_SHARE_TARGET_TYPES = ["company", "employee", "team", "user"] as const;
export type FileShareTargetType = (typeof FILE_SHARE_TARGET_TYPES)[number];

export const VALID_COLORS = [
  "blue",
  "emerald",
  "amber",
  "purple",
  "rose",
  "gray",
  "cyan",
  "orange",
] as const;
export type FolderColor = (typeof VALID_COLORS)[number];

/** The size limit of one file. */
export const DEFAULT_MAX_UPLOAD_BYTES = 100 * 1024 ** 2;
/** The quota of a tenant whose account names none. */
export const DEFAULT_FREE_QUOTA_BYTES = 5 * 1024 ** 3;
export const FILE_LIMITS = { name: 255, folderName: 100 } as const;

/** Only a team member's entry grants access; the other entries are shown with the file. */
export interface FileShare<Id = string, Time = string> {
  targetType: FileShareTargetType;
  targetId: Id;
  targetName: string;
  sharedAt: Time;
  sharedById?: Id;
  sharedByName: string;
}

export interface StoredFile<Id = string, Time = string>
  extends Owned<Id, Time, PersonType | "client">, MarkedForClients<Id, Time> {
  pool: FilePool;
  company: Id | null;
  companyName: string;
  employee: Id | null;
  employeeName: string;
  /** Null or absent at the root. */
  folderId?: Id | null;
  /** The name that users see. It is never part of `key`. */
  originalName: string;
  /** In lower case, without the dot. */
  extension: string;
  mime: string;
  /** In bytes: as declared while pending, the object's real size afterwards. */
  size: number;
  sha256: string;
  bucket: string;
  key: string;
  status: FileStatus;
  uploadedAt?: Time;
  failedReason: string;
  sharedWith: FileShare<Id, Time>[];
  downloadCount: number;
  lastDownloadAt?: Time;
  lastDownloadIp: string;
  deletedAt: Time | null;
  deletedBy?: Id;
  copiedFrom?: CopiedFrom<Id>;
  /** On a company transfer's copy: true once it is in the new tenant's statistics. */
  statsCounted?: boolean;
  tags: string[];
  metadata: object;
}

/** A row of the file list. */
export interface ListedFile<Id = string, Time = string> extends StoredFile<Id, Time> {
  /** Whether a team member has it by a share. `sharedWith` can't tell: it has only the first entries here. */
  colleaguesHaveIt: boolean;
}

export interface FileFolder<Id = string, Time = string> extends Owned<Id, Time> {
  name: string;
  color: FolderColor;
  pool: FolderPool;
  /** Null for a folder of the pool in general. */
  company: Id | null;
  parentId: Id | null;
  /** The uploaded files directly in this folder. */
  fileCount: number;
  /** Reserved: nothing writes or reads it. */
  sharedWith: UserShare<Id, Time>[];
}

export interface Usage {
  bytes: number;
  count: number;
}

export interface StorageTotals {
  totalBytes: number;
  totalCount: number;
  byPool: Partial<Record<FolderPool, Usage>>;
  byMime: (Usage & { mime: string })[];
}

/** The running totals of a whole tenant ("agent") or of one team member's uploads ("manager"). */
export interface StorageStatsRow<Id = string, Time = string> extends StorageTotals {
  _id: Id;
  agentId: Id;
  scope: "agent" | "manager";
  scopeId: Id;
  lastUpdatedAt: Time;
  totalDownloads: number;
  downloadsLast30d: number;
  createdAt: Time;
  updatedAt: Time;
}
