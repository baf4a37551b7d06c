/** Schema fields that documents, files and their folders have in common. */
import { Schema } from "mongoose";
import { subRecord } from "../subRecord.ts";

const { ObjectId } = Schema.Types;

/**
 * `ownerId` has no `ref`, because `ownerType` says what kind of owner it names. `files.ts` extends
 * the `enum` list, so a value added here is accepted there as well.
 */
export const ownerFields = {
  ownerId: { type: ObjectId, required: true },
  ownerType: { type: String, enum: ["agent", "employer", "team"], required: true },
  ownerName: { type: String, default: "" },
  agentId: { type: ObjectId, ref: "Users", required: true, index: true },
} as const;

export const userShare = subRecord({
  userId: { type: ObjectId, required: true },
  userType: { type: String, enum: ["agent", "team"], required: true },
  userName: { type: String, required: true },
  sharedAt: { type: Date, default: Date.now },
  sharedById: ObjectId,
  sharedByName: String,
});

/**
 * Spread into documents and files, but not into folders. Both flags default to false, so access
 * has to be granted; `employerScope` defaults to the wider "all".
 */
export const clientVisibilityFields = {
  clientVisibility: subRecord({
    employer: { type: Boolean, default: false },
    employee: { type: Boolean, default: false },
    employerScope: { type: String, enum: ["all", "owner"], default: "all" },
  }),
  clientVisibilitySetBy: ObjectId,
  clientVisibilitySetAt: Date,
};

export const copiedFrom = subRecord({ id: ObjectId, transferId: ObjectId });
