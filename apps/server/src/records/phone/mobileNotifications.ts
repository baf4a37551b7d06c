/** Collection `mobile_notifications`: a phone user's inbox. Only `notifyMobile` inserts into it. */
import { LINK_KINDS, type LinkKind } from "@quorvex/contracts/phoneAccess";
import {
  type NotificationRefKind,
  PHONE_NOTIFICATION_TYPES,
  type PhoneNotificationType,
} from "@quorvex/contracts/phoneEvents";
import mongoose, { Schema, type Types } from "mongoose";
import { DAY_S, optionalId, requiredId } from "./fields.ts";
import { recordSchema } from "../recordSchema.ts";

export interface MobileNotification {
  _id: Types.ObjectId;
  accountId: Types.ObjectId;
  type: PhoneNotificationType;
  /** The side of the app; absent when the notification is about the account itself. */
  role?: LinkKind;
  linkId?: Types.ObjectId;
  refKind?: NotificationRefKind;
  refId?: Types.ObjectId;
  /** Ids, counts and days only: never an amount or a name. */
  params?: Record<string, string | number>;
  important: boolean;
  /** The account's id and the caller's key, joined by ":". */
  dedupeKey?: string;
  readAt?: Date | null;
  createdAt: Date;
  updatedAt: Date;
}

const schema = recordSchema<MobileNotification>(
  {
    accountId: requiredId,
    type: { type: String, enum: PHONE_NOTIFICATION_TYPES, required: true },
    role: { type: String, enum: LINK_KINDS },
    linkId: optionalId,
    refKind: String,
    refId: optionalId,
    params: Schema.Types.Mixed,
    important: { type: Boolean, default: false },
    dedupeKey: String,
    readAt: Date,
  },
  { timestamps: true, collection: "mobile_notifications" },
);

schema.index({ accountId: 1, createdAt: -1 });
schema.index({ dedupeKey: 1 }, { unique: true, sparse: true });
schema.index({ createdAt: 1 }, { expireAfterSeconds: 365 * DAY_S });

export const MobileNotifications = mongoose.model("MobileNotification", schema);
