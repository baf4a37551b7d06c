/** Collection `documentfolders`: the library folders of a tenant's documents. */
import type { LibraryFolder } from "@quorvex/contracts/document";
import mongoose, { type Types } from "mongoose";
import { ownerFields, userShare } from "./sharedFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type DocumentFolderRow = LibraryFolder<Types.ObjectId, Date>;

const schema = recordSchema<DocumentFolderRow>(
  {
    ...ownerFields,
    name: { type: String, required: true, trim: true },
    color: { type: String, default: "blue" },
    sharedWith: [userShare],
  },
  { timestamps: true, collection: "documentfolders" },
);

// Serves a tenant's folders, last changed first. The equality field precedes the sort field, so
// MongoDB reads the rows in order and needn't sort them.
schema.index({ agentId: 1, updatedAt: -1 });
schema.index({ ownerId: 1, updatedAt: -1 });
// Finds the folders shared with a given user. Sparse, so documents without this path take no
// entry.
schema.index({ "sharedWith.userId": 1 }, { sparse: true });

export const DocumentFolders = mongoose.model("DocumentFolder", schema);
