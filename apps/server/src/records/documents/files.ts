/** Collection `files`: one record for each object in the object store. */
import {
  FILE_SHARE_TARGET_TYPES,
  FILE_STATUSES,
  POOLS,
  type StoredFile,
} from "@quorvex/contracts/file";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import { clientVisibilityFields, copiedFrom, ownerFields } from "./sharedFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type FileRow = StoredFile<Types.ObjectId, Date>;

/** The filter for files that can be listed, downloaded and shared. */
export const AVAILABLE = { status: "uploaded", deletedAt: null } as const;

const { ObjectId, Mixed } = Schema.Types;
const emptyText = { type: String, default: "" };
/**
 * Makes an indexed reference that is stored as null when there is none, so a filter on null finds
 * the files without a company, employee or folder.
 */
const optionalRef = (ref: string) => ({ type: ObjectId, ref, default: null, index: true });

/**
 * `targetId` has no `ref`, because `targetType` decides what it points to.
 */
const fileShare = subRecord({
  targetType: { type: String, enum: FILE_SHARE_TARGET_TYPES, required: true },
  targetId: { type: ObjectId, required: true },
  targetName: emptyText,
  sharedAt: { type: Date, default: Date.now },
  sharedById: ObjectId,
  sharedByName: emptyText,
});

/**
 * `ownerType` must stay below `...ownerFields`: the later key wins, which adds "client" to
 * "agent", "employer" and "team". Above the spread it would be overwritten and a client's file
 * refused. A new record is "pending" with a null `deletedAt`, so it doesn't match `AVAILABLE`
 * until its status becomes "uploaded". `key` is unique over the whole collection, whatever the
 * `bucket`.
 */
const schema = recordSchema<FileRow>(
  {
    pool: { type: String, enum: [...POOLS, "mobile"], required: true, index: true },
    ...ownerFields,
    ownerType: { type: String, enum: [...ownerFields.ownerType.enum, "client"], required: true },
    company: optionalRef("Companies"),
    companyName: emptyText,
    employee: optionalRef("Employee"),
    employeeName: emptyText,
    folderId: optionalRef("FileFolder"),
    originalName: { type: String, required: true },
    extension: emptyText,
    mime: { type: String, default: "application/octet-stream" },
    size: { type: Number, default: 0 },
    sha256: emptyText,
    bucket: { type: String, default: "quorvex" },
    key: { type: String, required: true, unique: true },
    status: { type: String, enum: FILE_STATUSES, default: "pending", index: true },
    uploadedAt: Date,
    failedReason: emptyText,
    sharedWith: [fileShare],
    ...clientVisibilityFields,
    downloadCount: { type: Number, default: 0 },
    lastDownloadAt: Date,
    lastDownloadIp: emptyText,
    deletedAt: { type: Date, default: null, index: true },
    copiedFrom,
    statsCounted: Boolean,
    deletedBy: ObjectId,
    tags: [String],
    metadata: { type: Mixed, default: () => ({}) },
  },
  { timestamps: true, collection: "files", minimize: false },
);

schema.index({ agentId: 1, pool: 1, deletedAt: 1, createdAt: -1 });
// Fits a list filtered by `AVAILABLE` within one pool: four equality fields, then the sort. `_id`
// settles the order of files created in the same millisecond, so pages neither repeat nor skip a
// row.
schema.index({ agentId: 1, pool: 1, status: 1, deletedAt: 1, createdAt: -1, _id: -1 });
schema.index({ agentId: 1, company: 1, deletedAt: 1 });
schema.index({ agentId: 1, employee: 1, deletedAt: 1 });
schema.index({ agentId: 1, ownerId: 1, deletedAt: 1 });
schema.index({ agentId: 1, folderId: 1, deletedAt: 1 });
// Has no tenant field, so it can serve a search over all tenants, such as for the oldest "pending"
// records.
schema.index({ status: 1, createdAt: 1 });
schema.index({ "sharedWith.targetId": 1 }, { sparse: true });

export const Files = mongoose.model("File", schema);
