/** Collection `admin_settings`: the operators' free key/value store. */
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * `value` can hold anything, so a reader must check its type before use.
 */
export interface Setting {
  key: string;
  value: unknown;
  description: string;
  updatedBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

/**
 * With `minimize: false` a value of `{}` is stored as it is. A change inside a loaded `value`
 * needs `markModified`, because Mongoose doesn't track Mixed contents.
 */
const schema = recordSchema<Setting>(
  {
    key: { type: String, required: true, unique: true, trim: true },
    value: { type: Schema.Types.Mixed, default: null },
    description: { type: String, default: "" },
    updatedBy: { type: Schema.Types.ObjectId, ref: "AdminUser", default: null },
  },
  { timestamps: true, minimize: false, collection: "admin_settings" },
);

export const AdminSettings = mongoose.model("AdminSetting", schema);
