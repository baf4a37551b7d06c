/** Collection `notificationprefs`: which inbox items pop up as alerts, one record a person. */
import type { PersonType } from "@quorvex/contracts/account";
import {
  type NotificationPreferences,
  PREFERENCE_CATEGORIES,
} from "@quorvex/contracts/api/notifications";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

/**
 * The record is unique by `userId` alone. `userType` is stored beside it and is not part of the
 * key.
 */
export interface StoredPreferences extends NotificationPreferences {
  userId: Types.ObjectId;
  userType: PersonType;
}

/**
 * Used for desktop, sound and each category, so alerts are on until a person switches them off. A
 * category added to the contract gets its field here by itself, and Mongoose fills in true when it
 * loads an older record; a lean read shows no such default.
 */
const on = { type: Boolean, default: true };

const schema = recordSchema<StoredPreferences>(
  {
    userId: { type: Schema.Types.ObjectId, required: true, unique: true },
    userType: { type: String, enum: ["agent", "employer", "team"], required: true },
    desktop: on,
    sound: on,
    categories: Object.fromEntries(PREFERENCE_CATEGORIES.map((category) => [category, on])),
  },
  { timestamps: true, collection: "notificationprefs" },
);

export const NotificationPrefs = mongoose.model("NotificationPrefs", schema);
