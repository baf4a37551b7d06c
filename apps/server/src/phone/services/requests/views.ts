/** A request as the phone and as the desktop see it. Both see the same thread: the staff keep no private notes. */
import {
  type ClientRequestDetail,
  type ClientRequestRow,
  REOPEN_WINDOW_MS,
  type RequestAttachment,
  type RequestContent,
  type RequestMessage,
  type StaffRequestDetail,
  type StaffRequestRow,
} from "@quorvex/contracts/serviceRequest";
import { needsResolution } from "@quorvex/rules/phone/mobilePolicy";
import { requestPayload } from "@quorvex/rules/phone/permissionFilter";
import type { Types } from "mongoose";
import { isoOrNull } from "../../../platform/isoTime.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import type {
  ServiceRequest,
  StoredAttachment,
  ThreadEntry,
} from "../../../records/phone/serviceRequests.ts";

/** For `select`: what a list row doesn't need. */
export const WITHOUT_CONTENT = "-payload -attachments -thread.text -thread.attachments";

const idOrNull = (id: Types.ObjectId | undefined) => id?.toHexString() ?? null;

/** For the staff, the opening counts as the client's first entry. */
function isUnread(request: ServiceRequest, reader: "client" | "staff"): boolean {
  // Without a read mark, whatever the other side wrote counts as unread.
  const readAt = reader === "client" ? request.clientReadAt : request.staffReadAt;
  // The search runs from the end, so it relies on the thread being kept oldest first.
  const newest = request.thread.findLast(({ authorKind }) => authorKind !== reader)?.at;
  // Without an entry from others, the staff's time is that of the request's creation, while the
  // client has nothing to read.
  const writtenAt = newest ?? (reader === "staff" ? request.createdAt : undefined);
  // Reading in the same millisecond is enough: an entry of 10:05 is unread after a reading at
  // 10:00, but not after one at 10:05.
  return writtenAt !== undefined && (!readAt || readAt < writtenAt);
}

/**
 * The window runs from the closing, else from the resolution, else from the last update. In that
 * last case the deadline moves whenever `updatedAt` does.
 */
export function reopenDeadline({ closedAt, resolution, updatedAt }: ServiceRequest): Date {
  return new Date((closedAt ?? resolution?.at ?? updatedAt).getTime() + REOPEN_WINDOW_MS);
}

/**
 * Only the file's id is converted. The other stored keys pass through, so a key added to a stored
 * attachment reaches both the phone and the desktop.
 */
function attachmentViews(attachments: readonly StoredAttachment[] = []): RequestAttachment[] {
  return attachments.map((attachment) => ({ ...attachment, fileId: String(attachment.fileId) }));
}

/**
 * Leaves out the entry's `prevTeam` and `clientId`, which `contentOf` and `clientView` add where
 * they are wanted.
 */
export function messageView({
  _id,
  authorKind,
  authorName,
  text,
  attachments,
  at,
}: ThreadEntry): RequestMessage {
  return {
    id: String(_id),
    authorKind,
    authorName: authorName ?? null,
    text,
    attachments: attachmentViews(attachments),
    at: at.toISOString(),
  };
}

/**
 * Works on a request read with `WITHOUT_CONTENT`: from the thread it needs only each entry's
 * author kind and time. An empty subject becomes null, hence `||` there and not `??`.
 */
function rowOf(request: ServiceRequest, reader: "client" | "staff"): ClientRequestRow {
  const { ref, kind, source, status } = request;
  return {
    id: String(request._id),
    ref,
    kind,
    source,
    subject: request.subject || null,
    status,
    category: request.category ?? null,
    updatedAt: request.updatedAt.toISOString(),
    createdAt: request.createdAt.toISOString(),
    unread: isUnread(request, reader),
    employeeId: idOrNull(request.employeeId),
  };
}

/**
 * Needs a request read in full, since `WITHOUT_CONTENT` drops what it copies. The thread keeps its
 * length and order, on which `clientView` relies.
 */
function contentOf({ payload, attachments, thread, batchId }: ServiceRequest): RequestContent {
  return {
    payload: payload ?? null,
    attachments: attachmentViews(attachments),
    thread: thread.map((entry) => ({
      ...messageView(entry),
      prevTeam: entry.prevTeam === true,
    })),
    batchId: idOrNull(batchId),
  };
}

export function clientRow(request: ServiceRequest): ClientRequestRow {
  return rowOf(request, "client");
}

export function clientView(request: ServiceRequest, link: MobileLink): ClientRequestDetail {
  const { resolution, status, reopenedAt } = request;
  const content = contentOf(request);
  const deadline = reopenDeadline(request);
  // A request that has `reopenedAt` can't be reopened again. The deadline itself is still in time.
  const reopenable = needsResolution(status) && !reopenedAt && new Date() <= deadline;
  // `thread` and `payload` must stay below the spread of `content`, which would otherwise put back
  // the thread without `clientId` and the unfiltered payload.
  return {
    ...clientRow(request),
    ...content,
    thread: content.thread.map((entry, index) => {
      // The index finds the stored entry because `contentOf` maps one to one.
      const clientId = request.thread[index]?.clientId;
      return clientId && entry.authorKind === "client" ? { ...entry, clientId } : entry;
    }),
    payload: link.kind === "employer" ? requestPayload(link, content.payload) : content.payload,
    resolution: resolution
      ? { type: resolution.type, note: resolution.note ?? null, at: isoOrNull(resolution.at) }
      : null,
    publicationId: idOrNull(request.publicationId),
    reopenable,
    reopenUntil: reopenable ? deadline.toISOString() : null,
  };
}

export function staffRow(request: ServiceRequest): StaffRequestRow {
  return {
    ...rowOf(request, "staff"),
    companyId: String(request.companyId),
    assignedTo: idOrNull(request.assignedTo),
    payrollId: idOrNull(request.payrollId),
    publicationId: idOrNull(request.publicationId),
    firstResponseAt: isoOrNull(request.firstResponseAt),
  };
}

/** A company's new office doesn't learn who worked on it at the previous one. */
export function staffView(request: ServiceRequest): StaffRequestDetail {
  // Missing fields of the resolution stay undefined here, so JSON drops their keys, where
  // `clientView` sends null.
  const { resolution } = request;
  const content = contentOf(request);
  return {
    ...staffRow(request),
    ...content,
    thread: content.thread.map((entry) =>
      entry.prevTeam ? { ...entry, authorName: null } : entry,
    ),
    resolution: resolution
      ? {
          type: resolution.type,
          note: resolution.note,
          employeeId: resolution.employeeId?.toHexString(),
          payrollId: resolution.payrollId?.toHexString(),
          at: resolution.at?.toISOString(),
          by: resolution.by?.toHexString(),
        }
      : null,
    accountId: idOrNull(request.accountId),
  };
}
