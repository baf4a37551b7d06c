/** Collection `filefolders`: nested folders of the file store. A folder's parent never changes. */
import { type FileFolder, FOLDER_POOLS, FILE_LIMITS } from "@quorvex/contracts/file";
import mongoose, { Schema, type Types } from "mongoose";
import { ownerFields, userShare } from "./sharedFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type FileFolderRow = FileFolder<Types.ObjectId, Date>;

const { ObjectId } = Schema.Types;

/**
 * `maxlength` applies to the trimmed name. A folder created without a `pool` goes to "pool", while
 * an explicit null gets no default and fails `required`. A null `parentId` marks a folder at the
 * top level.
 */
const schema = recordSchema<FileFolderRow>(
  {
    ...ownerFields,
    name: { type: String, required: true, trim: true, maxlength: FILE_LIMITS.folderName },
    color: { type: String, default: "blue" },
    pool: { type: String, enum: FOLDER_POOLS, required: true, default: "pool", index: true },
    company: { type: ObjectId, ref: "Companies", default: null, index: true },
    parentId: { type: ObjectId, ref: "FileFolder", default: null },
    fileCount: { type: Number, default: 0 },
    sharedWith: [userShare],
  },
  { timestamps: true, collection: "filefolders" },
);

schema.index({ agentId: 1, pool: 1, updatedAt: -1 });
schema.index({ ownerId: 1, pool: 1, updatedAt: -1 });
schema.index({ "sharedWith.userId": 1 }, { sparse: true });
schema.index({ parentId: 1 }, { sparse: true });
// Serves the listing of one level: the tenant, the company and the parent are all matched by
// equality. Null is a value like the others here, so `{ company: null, parentId: null }` finds the
// top-level folders that belong to no company.
schema.index({ agentId: 1, company: 1, parentId: 1 });

export const FileFolders = mongoose.model("FileFolder", schema);
