/** Collection `mobile_push_log`: what became of each push. It holds no text and no token. */
import mongoose, { type Types } from "mongoose";
import { DAY_S, optionalId } from "./fields.ts";
import { PUSH_PROVIDERS, type PushProvider } from "./mobileDevices.ts";
import { recordSchema } from "../recordSchema.ts";

const RESULTS = [
  "pending",
  "sent",
  "invalid_token",
  "failed",
  "skipped_rate",
  "skipped_online",
  "skipped_collapse",
  "skipped_pref",
] as const;

export type PushResult = (typeof RESULTS)[number];

export interface MobilePushLog {
  _id: Types.ObjectId;
  notificationId: Types.ObjectId;
  /** Absent on the row that records a skip of the whole notification. */
  deviceId?: Types.ObjectId;
  provider?: PushProvider;
  result: PushResult;
  attempts: number;
  /** An error code, never a message. */
  lastError?: string;
  at: Date;
}

const schema = recordSchema<MobilePushLog>(
  {
    notificationId: { type: optionalId, index: true },
    deviceId: optionalId,
    provider: { type: String, enum: PUSH_PROVIDERS },
    result: { type: String, enum: RESULTS },
    attempts: { type: Number, default: 0 },
    lastError: String,
    at: { type: Date, default: Date.now },
  },
  { collection: "mobile_push_log" },
);

schema.index({ at: 1 }, { expireAfterSeconds: 30 * DAY_S });
// A sender claims a device by inserting its row, so two senders can't both push to it.
schema.index(
  { notificationId: 1, deviceId: 1 },
  {
    name: "push_once_per_device",
    unique: true,
    partialFilterExpression: { deviceId: { $exists: true } },
  },
);

export const MobilePushLogs = mongoose.model("MobilePushLog", schema);
