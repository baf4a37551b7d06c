/** Field definitions that tasks, calendar events, notes and support tickets share. */
import { PRIORITIES, TEMPLATES } from "@quorvex/contracts/workspace";
import { Schema } from "mongoose";

const { ObjectId } = Schema.Types;

export const PERSON_TYPES = ["agent", "employer", "team"] as const;

export const requiredId = { type: ObjectId, required: true };
export const requiredText = { type: String, required: true, trim: true };
export const noDate = { type: Date, default: null };
export const personType = { type: String, enum: PERSON_TYPES, required: true };
export const priority = { type: String, enum: PRIORITIES, default: "medium" } as const;
export const template = {
  type: String,
  enum: TEMPLATES,
  required: true,
  default: "default",
} as const;

export const subject = {
  company: { type: ObjectId, ref: "Companies", default: null },
  employee: { type: ObjectId, ref: "Employee", default: null },
};

export const author = {
  authorId: requiredId,
  authorType: personType,
  authorName: String,
  authorEmail: String,
};

/**
 * No version key: lists that several people change at once are written with `$push` and `$pull`,
 * and for every other field the later write wins.
 */
export const WORKSPACE_OPTIONS = { timestamps: true, versionKey: false } as const;
