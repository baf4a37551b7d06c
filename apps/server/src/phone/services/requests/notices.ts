/** Tells the desktop and the phone what happened to a request. A failed notice never fails the change. */
import type { PhoneNotificationType } from "@quorvex/contracts/phoneEvents";
import {
  type NotificationRaise,
  raise,
  type RaiseResult,
} from "../../../core/notifications/notify.ts";
import { notifyMobile } from "../../../core/notifications/notifyMobile.ts";
import { codeOf, logFor } from "../../../platform/log.ts";
import type { ServiceRequest } from "../../../records/phone/serviceRequests.ts";

export const log = logFor("requests");

const DESKTOP_NOTICES = {
  "request.new": { channel: "request.new", withKind: true },
  "request.reply": { channel: "request.reply", withKind: false },
  "request.withdrawn": { channel: "request.reply", withKind: false },
  "request.reopened": { channel: "request.reply", withKind: false },
  "request.reminder": { channel: "request.reminder", withKind: true },
} as const;

interface DesktopOptions extends Pick<NotificationRaise, "severity" | "stage"> {
  /** Makes the notice one of its own, beside those of the request's other messages. */
  messageId?: string;
}

export function tellDesktop(
  { _id, companyId, ref, kind }: ServiceRequest,
  code: keyof typeof DESKTOP_NOTICES,
  { messageId, ...urgency }: DesktopOptions = {},
): Promise<RaiseResult> {
  const { channel, withKind } = DESKTOP_NOTICES[code];
  const id = String(_id);
  return raise({
    companyId,
    code,
    channel,
    dedupeKey: messageId ? `${code}:${id}:${messageId}` : `${code}:${id}`,
    params: withKind ? { ref, kind } : { ref },
    link: `/requests?id=${id}`,
    ...urgency,
  });
}

/**
 * Notifies only the account that opened the request. The caller doesn't wait for it. A key that can come twice,
 * such as that of a status, names the moment of the change: an account is told of each key only once.
 */
export function tellClient(
  { _id, accountId, linkId, source }: ServiceRequest,
  type: PhoneNotificationType,
  dedupeKey: string,
): void {
  if (!accountId) return;
  notifyMobile({
    type,
    accountIds: [accountId],
    role: source,
    linkId,
    refKind: "request",
    refId: _id,
    dedupeKey,
  }).catch((error: unknown) => log.error(`notify failed: ${codeOf(error)}`));
}
