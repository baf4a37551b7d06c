/** Collection `documents`: HTML business documents. */
import {
  type BusinessDocument,
  DOCUMENT_STATUSES,
  DOCUMENT_TYPES,
} from "@quorvex/contracts/document";
import mongoose, { Schema, type Types } from "mongoose";
import { clientVisibilityFields, copiedFrom, ownerFields, userShare } from "./sharedFields.ts";
import { holdsPage } from "../holdsPage.ts";
import { recordSchema } from "../recordSchema.ts";

export type DocumentRow = BusinessDocument<Types.ObjectId, Date>;

const { ObjectId, Mixed } = Schema.Types;

/**
 * `editorMeta` gets its default from a function, so each document has its own object. With
 * `minimize: false` an empty `editorMeta` is stored as `{}`; by default Mongoose would drop it on
 * save.
 */
const schema = recordSchema<DocumentRow>(
  {
    ...ownerFields,
    title: { type: String, required: true, trim: true },
    type: { type: String, enum: DOCUMENT_TYPES, default: "offer", index: true },
    status: { type: String, enum: DOCUMENT_STATUSES, default: "draft", index: true },
    html: { type: String, default: "" },
    preview: { type: String, default: "" },
    company: { type: ObjectId, ref: "Companies", index: true },
    companyName: String,
    employee: { type: ObjectId, ref: "Employee" },
    employeeName: String,
    sharedWith: [userShare],
    folderId: { type: ObjectId, ref: "DocumentFolder", index: true },
    viewCount: { type: Number, default: 0 },
    ...clientVisibilityFields,
    inPhoneApp: Boolean,
    editorMeta: { type: Mixed, default: () => ({}) },
    copiedFrom,
  },
  { timestamps: true, collection: "documents", minimize: false },
);

schema.index({ agentId: 1, updatedAt: -1 });
// The order of the fields matters: a filter on `agentId` and `type` can use this index without
// `status`, but one on `agentId` and `status` alone is narrowed by `agentId` only.
schema.index({ agentId: 1, type: 1, status: 1 });
schema.index({ ownerId: 1, updatedAt: -1 });
schema.index({ folderId: 1, updatedAt: -1 });
schema.index({ "sharedWith.userId": 1 }, { sparse: true });

// Must come before `mongoose.model`, which ignores hooks added later. A `findOne` with `{ title: 1
// }` or `{ html: 0 }` doesn't wait for memory; one with `{ title: 0 }` does, because it still
// reads `html`. A plain `find` isn't hooked.
schema.plugin(holdsPage, { path: "html" });

export const Documents = mongoose.model("Document", schema);
