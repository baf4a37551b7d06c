/**
 * Turns one stored notification into a push for each of the account's devices. A device is claimed in the push
 * log before it is sent to, so a retried or overlapping job never pushes to it twice.
 */
import type { PushChannel } from "@quorvex/contracts/mobileLive";
import type { Types } from "mongoose";
import { isImportant, SECURITY_TYPES, textFor } from "../../core/notifications/pushTexts.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { logged, messageOf } from "../../platform/log.ts";
import { readField } from "../../platform/secretBox.ts";
import { type MobileDevice, MobileDevices } from "../../records/phone/mobileDevices.ts";
import {
  type MobileNotification,
  MobileNotifications,
} from "../../records/phone/mobileNotifications.ts";
import { MobilePushLogs } from "../../records/phone/mobilePushLogs.ts";
import * as apns from "./apns.ts";
import * as fcm from "./fcm.ts";
import { languageOf } from "./language.ts";
import type { PushMessage, PushOutcome } from "./message.ts";
import { type Skip, skipOf } from "./skipRules.ts";

/**
 * Waits of 5 seconds, 30 seconds, 2 minutes, 10 minutes and 30 minutes. `backoffFor` names the
 * last entry by its index, so a change in length has to be made there too.
 */
export const BACKOFF_MS = [5_000, 30_000, 120_000, 600_000, 1_800_000] as const;

/**
 * Looked up by a device's `pushProvider`, so the keys must equal its values, and both modules must
 * export a `send` that takes the token and the message.
 */
const SENDERS = { apns, fcm };
const MAX_ERROR_LENGTH = 80;

/** The counts are devices. Each failed one makes the queue retry the job. */
export interface Delivery {
  /**
   * Includes devices that an earlier run has already reached, so a retry's count covers more than
   * its own pushes.
   */
  sent: number;
  invalid: number;
  failed: number;
  /**
   * Set only when no device was tried. "missing" means that the id matched no notification, and
   * leaves no row in the push log.
   */
  skipped?: Skip | "missing";
}

/**
 * Identifies one push log row. `claim` works only while the log accepts a single row for each such
 * pair.
 */
interface Row {
  notificationId: Types.ObjectId;
  deviceId: Types.ObjectId;
}

/** The wait before the next retry; `retriesMade` is 0 before the first. */
export function backoffFor(retriesMade: number): number {
  // 0 gives 5 seconds and 4 gives 30 minutes; from 5 on the lookup is undefined, and the wait
  // stays at 30 minutes.
  return BACKOFF_MS[retriesMade] ?? BACKOFF_MS[4];
}

export function channelFor(type: string): PushChannel {
  // Tested first, so a security type keeps its own channel even if it also counts as important.
  if (SECURITY_TYPES.has(type)) return "security";
  if (type === "chat_message") return "chat";
  return isImportant(type) ? "important" : "general";
}

function messageFor(
  { _id, type, role, linkId, refKind, refId, params, important }: MobileNotification,
  { locale }: MobileDevice,
): PushMessage {
  // The data values are all strings, as FCM accepts nothing else there; a missing id becomes "".
  // The collapse id is the type plus what the notification refers to, so two chat messages with
  // the same `refId` share one. Without a `refId` the notification's own id makes it unique.
  return {
    ...(textFor(type, languageOf(locale), params) ?? { title: "Quorvex", body: "" }),
    data: {
      notificationId: String(_id),
      type,
      role: role ?? "",
      linkId: String(linkId ?? ""),
      refKind: refKind ?? "",
      refId: String(refId ?? ""),
      important: important ? "1" : "0",
    },
    important,
    collapseId: `${type}:${String(refId ?? _id)}`,
    channel: channelFor(type),
  };
}

async function sendToDevice(
  { _id, pushProvider, pushTokenSealed }: MobileDevice,
  message: PushMessage,
): Promise<PushOutcome> {
  if (!pushProvider) return { result: "failed", error: "no_provider" };
  // A token that comes back empty counts as invalid rather than failed: trying again wouldn't
  // help, and `deliverTo` then clears it.
  const token = readField("mobile_devices", "pushTokenSealed", _id, pushTokenSealed);
  return token
    ? SENDERS[pushProvider].send(token, message)
    : { result: "invalid_token", error: "no_token" };
}

/** A row that is still pending is never claimed again: its attempt may have reached the provider. */
async function claim(row: Row): Promise<boolean> {
  try {
    // One atomic step with three outcomes. A failed or invalid row turns pending; with no row, the
    // upsert inserts one; with a pending or sent row the filter misses, the upsert tries to insert
    // a second and hits the duplicate key. An invalid row may be claimed because the phone can
    // have registered a new token since.
    await MobilePushLogs.updateOne(
      { ...row, result: { $in: ["failed", "invalid_token"] } },
      {
        $set: { result: "pending", attempts: 1, at: new Date() },
        $unset: { lastError: 1, provider: 1 },
      },
      { upsert: true },
    );
    return true;
  } catch (error) {
    if (isDuplicateKey(error)) return false;
    // Without a claim nothing may be sent, so any other database error ends the run before this
    // device's push.
    throw new Error(
      `[push] pending kaydı yazılamadı (çift-push riski) dev=${String(row.deviceId)}: ${messageOf(error)}`,
      { cause: error },
    );
  }
}

async function record(
  row: Row,
  { pushProvider: provider }: MobileDevice,
  { result, error }: PushOutcome,
): Promise<void> {
  try {
    // Matches by the pair alone, since the row is pending by now. If this write fails, the error
    // also ends the run for the devices that follow.
    await MobilePushLogs.updateOne(row, {
      result,
      provider,
      lastError: error?.slice(0, MAX_ERROR_LENGTH),
    });
  } catch (cause) {
    throw new Error(
      `[push] sonuç kaydı yazılamadı dev=${String(row.deviceId)}: ${messageOf(cause)}`,
      { cause },
    );
  }
}

/** Leaves a token alone that the phone has registered meanwhile. */
async function clearToken({ _id, pushTokenSealed }: MobileDevice): Promise<void> {
  // The sealed value read at the start of the run is part of the filter, so a newer token doesn't
  // match. A failure is only logged, as the push's outcome is already recorded.
  await MobileDevices.updateOne(
    { _id, pushTokenSealed },
    { $set: { pushTokenInvalidAt: new Date() }, $unset: { pushTokenSealed: 1, pushProvider: 1 } },
  ).catch(logged("push", "invalid token not cleared:"));
}

/** Null while another run of the job has the device. */
async function deliverTo(
  device: MobileDevice,
  notification: MobileNotification,
): Promise<PushOutcome["result"] | null> {
  const row = { notificationId: notification._id, deviceId: device._id };
  // Either an earlier run has sent the push, which counts as sent, or the row is still pending,
  // which counts as nothing.
  if (!(await claim(row)))
    return (await MobilePushLogs.exists({ ...row, result: "sent" })) ? "sent" : null;
  const outcome = await sendToDevice(device, messageFor(notification, device));
  await record(row, device, outcome);
  if (outcome.result === "invalid_token") await clearToken(device);
  return outcome.result;
}

export async function deliverNotification(notificationId: string): Promise<Delivery> {
  const delivery = { sent: 0, invalid: 0, failed: 0 };
  const notification = await MobileNotifications.findById(notificationId).lean();
  if (!notification) return { ...delivery, skipped: "missing" };
  const skipped = await skipOf(notification);
  if (skipped) {
    // This row names no device. Failing to write it doesn't change the result.
    await MobilePushLogs.create({ notificationId, result: skipped }).catch(
      logged("push", "skipped notification not noted:"),
    );
    return { ...delivery, skipped };
  }
  // A device whose token was cleared drops out here, so a retry doesn't count it as invalid again.
  // The plus sign asks for a field that the schema leaves out by default.
  const devices = await MobileDevices.find({
    accountId: notification.accountId,
    revokedAt: null,
    pushTokenSealed: { $ne: null },
  })
    .select("+pushTokenSealed")
    .lean();
  for (const device of devices) {
    const result = await deliverTo(device, notification);
    if (result) delivery[result === "invalid_token" ? "invalid" : result] += 1;
  }
  return delivery;
}
