/**
 * The one writer of the phone's notifications: for each receiver one record, one live event and one push job.
 * Only the record is reliable; the app finds it in its list when the event or the push is lost.
 */
import {
  PHONE_QUEUES,
  type PhoneNotificationType,
  type PushJob,
} from "@quorvex/contracts/phoneEvents";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import { bestEffortQueue } from "../../platform/redis/bestEffortQueue.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { logFor, logged } from "../../platform/log.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { MobileAccounts } from "../../records/phone/mobileAccounts.ts";
import { MobileLinks } from "../../records/phone/mobileLinks.ts";
import {
  type MobileNotification,
  MobileNotifications,
} from "../../records/phone/mobileNotifications.ts";
import { toAccount } from "../realtime/mobileEmit.ts";
import { isClosable, isImportant, isNotificationType, TYPE_PERMISSION } from "./pushTexts.ts";

const log = logFor("mobile notify");

export interface PhoneNotice extends Pick<
  MobileNotification,
  "type" | "role" | "refKind" | "params"
> {
  accountIds?: readonly AnyId[];
  /** The accounts of these links receive it too. */
  linkIds?: readonly AnyId[];
  /** The link that it is about. For the employer side, its company decides which Viewers receive it. */
  linkId?: AnyId;
  refId?: AnyId;
  /** An account receives an event with this key only once. */
  dedupeKey?: string;
  /** Overrides the type's flag. */
  important?: boolean;
}

const addPushJob = bestEffortQueue<PushJob>({
  queue: PHONE_QUEUES.push,
  jobName: "push",
  // The consumer has the table of delays.
  options: { attempts: 6, backoff: { type: "custom" } },
  log,
  failure: "enqueue push failed:",
});

const wellFormed = (id: AnyId | undefined) => (isRecordId(String(id)) ? id : undefined);

/** False only for a Viewer of the company who lacks the key that this type needs. */
export async function viewerAllows(
  accountId: AnyId,
  companyId: AnyId | undefined,
  type: PhoneNotificationType,
): Promise<boolean> {
  const key = TYPE_PERMISSION[type];
  if (!key || !companyId) return true;
  const link = await MobileLinks.findOne({
    accountId,
    companyId,
    kind: "employer",
    status: "active",
  })
    .lean()
    .catch(logged("notifyMobile", "permission not read:", null));
  return !link || hasPermission(link, key);
}

async function receiversOf({ accountIds = [], linkIds = [] }: PhoneNotice): Promise<Set<string>> {
  const links =
    linkIds.length > 0
      ? await MobileLinks.find({ _id: { $in: linkIds } })
          .select("accountId")
          .lean()
      : [];
  return new Set([...accountIds, ...links.map(({ accountId }) => accountId)].map(String));
}

async function gateCompanyOf({ role, type, linkId }: PhoneNotice): Promise<AnyId | undefined> {
  if (role !== "employer" || !TYPE_PERMISSION[type] || !wellFormed(linkId)) return undefined;
  const link = await MobileLinks.findById(linkId)
    .select("companyId")
    .lean()
    .catch(logged("notifyMobile", "company not read:", null));
  return link?.companyId;
}

async function accountAccepts(accountId: string, type: PhoneNotificationType): Promise<boolean> {
  const account = await MobileAccounts.findById(accountId)
    .select("status notificationPrefs")
    .lean();
  const isMuted = isClosable(type) && account?.notificationPrefs?.[type] === false;
  return account?.status === "active" && !isMuted;
}

/** Returns the record that stands for the event: the new one, or the one that has the same key. */
async function deliver(accountId: string, notice: PhoneNotice): Promise<string | undefined> {
  const { type, role, refKind, params, important = isImportant(type) } = notice;
  const dedupeKey = notice.dedupeKey ? `${accountId}:${notice.dedupeKey}` : undefined;
  const ids = { accountId, linkId: wellFormed(notice.linkId), refId: wellFormed(notice.refId) };
  try {
    const { id } = await MobileNotifications.create({
      ...ids,
      type,
      role,
      refKind,
      params,
      important,
      dedupeKey,
    });
    toAccount(accountId, "notification:new", { id });
    await addPushJob({ notificationId: id }, { jobId: `push-${id}` });
    return id;
  } catch (error) {
    if (isDuplicateKey(error))
      return (await MobileNotifications.exists({ dedupeKey }))?._id.toHexString();
    log.error("create failed:", error);
    return undefined;
  }
}

/** Skips locked accounts, muted types and Viewers without the key. Throws only when the database fails. */
export async function notifyMobile(notice: PhoneNotice): Promise<{ notificationIds: string[] }> {
  const { type } = notice;
  if (!isNotificationType(type)) {
    log.warn(`unknown type: ${String(type)}`);
    return { notificationIds: [] };
  }
  const receivers = await receiversOf(notice);
  const companyId = await gateCompanyOf(notice);
  const notificationIds: string[] = [];
  for (const accountId of receivers) {
    const receives =
      (await accountAccepts(accountId, type)) && (await viewerAllows(accountId, companyId, type));
    const id = receives && (await deliver(accountId, notice));
    if (id) notificationIds.push(id);
  }
  return { notificationIds };
}
