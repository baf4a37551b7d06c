/**
 * Collection `modules`: the catalogue of the desktop's optional work areas.
 * Written by operators and the seed; the API only reads it.
 */
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

export interface WorkModule {
  _id: Types.ObjectId;
  /** The desktop looks up the module's page and texts by this key. */
  key: string;
  name: string;
  description: string;
  icon: string;
  color: string;
  textColor: string;
  bgColor: string;
  /** The desktop path of the module's page. */
  route: string;
  sidebarOrder: number;
  features: string[];
  /** False hides the module from everyone. */
  adminVisible: boolean;
  defaultActiveForNewUsers: boolean;
  createdBy?: Types.ObjectId;
  createdAt: Date;
  updatedAt: Date;
}

const requiredText = { type: String, required: true, trim: true } as const;

const schema = recordSchema<WorkModule>(
  {
    key: { ...requiredText, unique: true, lowercase: true },
    name: requiredText,
    description: { type: String, trim: true, default: "" },
    icon: { type: String, default: "cube" },
    color: { type: String, default: "from-blue-500 to-indigo-500" },
    textColor: { type: String, default: "text-blue-500" },
    bgColor: { type: String, default: "bg-blue-50" },
    route: requiredText,
    sidebarOrder: { type: Number, default: 100 },
    features: [{ type: String, trim: true }],
    adminVisible: { type: Boolean, default: true },
    defaultActiveForNewUsers: { type: Boolean, default: false },
    createdBy: Schema.Types.ObjectId,
  },
  { timestamps: true, collection: "modules" },
);

schema.index({ adminVisible: 1, sidebarOrder: 1 });

export const Modules = mongoose.model("Module", schema);
