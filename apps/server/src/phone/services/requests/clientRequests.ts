/** What the phone does with existing requests: list, read, withdraw and reopen. */
import type { WrittenRequest } from "@quorvex/contracts/api/mobile/requests";
import {
  type ClientRequestDetail,
  type ClientRequestRow,
  CLOSED_STATUSES,
  OPEN_STATUSES,
  type RequestLabels,
} from "@quorvex/contracts/serviceRequest";
import { canTransition, needsResolution, reminderTime } from "@quorvex/rules/phone/mobilePolicy";
import { sendIdOf } from "../../../office/shared/sentOnce.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { PhoneError } from "../phoneError.ts";
import { findSentEntry, messageText } from "./messages.ts";
import { namesIn } from "./names.ts";
import { tellDesktop } from "./notices.ts";
import { BAD_TRANSITION, REOPEN_ALREADY, REOPEN_EXPIRED, REOPEN_NOT_CLOSED } from "./refusals.ts";
import { scheduleReminder } from "./reminders.ts";
import {
  assertMayAct,
  assertNotLongGone,
  changeRequest,
  findRequest,
  markRead,
  type RequestScope,
  scopeFor,
} from "./scope.ts";
import { clientRow, clientView, reopenDeadline, WITHOUT_CONTENT } from "./views.ts";
import { logged } from "../../../platform/log.ts";

/**
 * The list is cut after sorting, so a client with more requests sees those updated last.
 */
const MAX_LISTED = 500;

interface OwnRequest {
  link: MobileLink;
  requestId: unknown;
}

/** "open" and "closed" each stand for a group of statuses; any other value filters nothing. */
export function statusGroupFilter(group: unknown): RequestScope {
  // The result is spread into a query beside the link's scope, so an empty object leaves just that
  // scope.
  if (group === "open") return { status: { $in: OPEN_STATUSES } };
  return group === "closed" ? { status: { $in: CLOSED_STATUSES } } : {};
}

export async function listForClient({
  link,
  status,
}: {
  link: MobileLink;
  status?: unknown;
}): Promise<ClientRequestRow[]> {
  // `_id` settles the order of requests updated at the same moment, so that the list and its
  // cut-off stay stable.
  const requests = await ServiceRequests.find({
    ...scopeFor({ link }),
    ...statusGroupFilter(status),
  })
    .select(WITHOUT_CONTENT)
    .sort({ updatedAt: -1, _id: -1 })
    .limit(MAX_LISTED)
    .lean();
  // The names for the whole list are fetched in one call, not one for each row.
  const nameOf = await namesIn(requests);
  return requests.map((request) => ({ ...clientRow(request), employeeName: nameOf(request) }));
}

/** Only from records of the request's own company. A failed lookup leaves its label out. */
export async function labelsOf(request: ServiceRequest): Promise<RequestLabels> {
  const { companyId, publicationId, batchId } = request;
  // A request without the id passes undefined here, which resolves at once. A failure is logged
  // and becomes null, so that it can't reject the `Promise.all` below and lose the other labels.
  const orNull = <T>(lookup: Promise<T> | undefined) =>
    Promise.resolve(lookup).catch(logged("requests", "a label was not read:", null));
  const [payslip, run, nameOf] = await Promise.all([
    orNull(
      publicationId &&
        PayslipPublications.findOne({ _id: publicationId, companyId })
          .select("period")
          .lean()
          .exec(),
    ),
    orNull(
      batchId &&
        PayrollBatches.findOne({ _id: batchId, company: companyId })
          .select("payDate")
          .lean()
          .exec(),
    ),
    orNull(namesIn([request])),
  ]);
  const employeeName = nameOf?.(request);
  return {
    ...(payslip?.period.label && { payslipShort: payslip.period.label }),
    ...(run?.payDate && { batchPaidOn: run.payDate }),
    ...(employeeName && { employeeName }),
  };
}

/** Also marks the request as read by the client. */
export async function getForClient({ link, requestId }: OwnRequest): Promise<ClientRequestDetail> {
  const request = await findRequest(requestId, scopeFor({ link }));
  // The labels depend only on the request as found, so they needn't wait for the mark. The view is
  // built from the marked request.
  const [read, labels] = await Promise.all([markRead(request, "clientReadAt"), labelsOf(request)]);
  return { ...clientView(read, link), ...labels };
}

export async function withdraw({ link, requestId }: OwnRequest): Promise<ClientRequestDetail> {
  const request = await findRequest(requestId, scopeFor({ link }));
  // This comes before the check for a repeat, so a link that may not act on this kind is refused
  // even when the request is already withdrawn.
  assertMayAct(link, request.kind);
  // The phone withdraws again if the answer was lost.
  if (request.status === "withdrawn") return clientView(request, link);
  // A status that can't lead to "withdrawn" and a change that comes back empty both end in the
  // same refusal.
  const withdrawn =
    canTransition(request.status, "withdrawn") &&
    (await changeRequest(request, { $set: { status: "withdrawn" } }));
  if (!withdrawn) throw new PhoneError(BAD_TRANSITION);
  // Not awaited, so the phone's answer doesn't wait for the desktop's notice.
  void tellDesktop(withdrawn, "request.withdrawn");
  return clientView(withdrawn, link);
}

/** Once, within 14 days of the closing, and with a message. The request can then be reminded again. */
export async function reopen({
  link,
  requestId,
  ...message
}: OwnRequest & {
  text: unknown;
  authorName?: string;
  clientId?: unknown;
}): Promise<WrittenRequest> {
  const text = messageText(message.text);
  // The id is stored with the thread entry, which is how a later send of the same message is
  // recognised.
  const clientId = sendIdOf(message.clientId);
  const read = () => findRequest(requestId, scopeFor({ link }));
  const request = await read();
  // This must come before the refusals. After a successful reopening the request is open and has
  // `reopenedAt`, so a phone that lost the answer and sent again would be told that it can't
  // reopen.
  if (findSentEntry(request, clientId))
    return { request: clientView(request, link), isRepeat: true };
  assertMayAct(link, request.kind);
  await assertNotLongGone(link);
  const now = new Date();
  if (!needsResolution(request.status)) throw new PhoneError(REOPEN_NOT_CLOSED);
  // The update below sets `reopenedAt` and doesn't clear it on a later closing, which limits a
  // request to one reopening.
  if (request.reopenedAt) throw new PhoneError(REOPEN_ALREADY);
  // A reopening at the exact moment of the deadline is still accepted.
  if (now > reopenDeadline(request)) throw new PhoneError(REOPEN_EXPIRED);

  // Status, message and times change in one update, so the request is never open without its
  // message. The old resolution, first response and reminder are cleared, and the next reminder is
  // reckoned from now. The client has just written, so the request counts as read.
  const reopened = await changeRequest(request, {
    $set: { status: "open", reopenedAt: now, remindAt: reminderTime(now), clientReadAt: now },
    $unset: { resolution: 1, closedAt: 1, firstResponseAt: 1, remindedAt: 1 },
    $push: {
      thread: { authorKind: "client", authorName: message.authorName, text, at: now, clientId },
    },
  });
  // The request changed after it was read. A fresh read tells whether this same message got in
  // first, which is a success, or something else changed it.
  if (!reopened) {
    const current = await read();
    // Two sends of one reopening can arrive at the same moment.
    if (findSentEntry(current, clientId))
      return { request: clientView(current, link), isRepeat: true };
    throw new PhoneError(REOPEN_NOT_CLOSED);
  }
  // Only the send that made the change gets here, so a repeat neither tells the desktop again nor
  // schedules a second reminder.
  void tellDesktop(reopened, "request.reopened");
  scheduleReminder(reopened);
  return { request: clientView(reopened, link) };
}
