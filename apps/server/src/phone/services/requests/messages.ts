/** Adds a message to a request's thread, from either side. */
import type { MaybeRepeated } from "@quorvex/contracts/api/route";
import { type AddedMessage, REQUEST_LIMITS } from "@quorvex/contracts/serviceRequest";
import { isOpenStatus, statusAfterMessage } from "@quorvex/rules/phone/mobilePolicy";
import { Types } from "mongoose";
import { sendIdOf } from "../../../office/shared/sentOnce.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import type { ServiceRequest, ThreadEntry } from "../../../records/phone/serviceRequests.ts";
import { PhoneError } from "../phoneError.ts";
import { resolveAttachments } from "./attachments.ts";
import { tellClient, tellDesktop } from "./notices.ts";
import { BAD_TRANSITION, invalidFields, REQUEST_CLOSED, REQUEST_FULL } from "./refusals.ts";
import {
  assertMayAct,
  assertNotLongGone,
  changeRequest,
  findRequest,
  type RequestScope,
} from "./scope.ts";
import { messageView } from "./views.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

/** A message is tried again when the status changed after it was read, so that two sent at once both land. */
const MAX_ATTEMPTS = 5;

/**
 * `authorKind` decides what comes along: a client brings the link that permissions and attachments
 * are checked against, a staff member the id and name that are copied into the entry.
 */
type Author =
  | {
      authorKind: "client";
      actorLink: MobileLink;
      attachmentIds?: unknown;
    }
  | { authorKind: "staff"; authorId: Types.ObjectId; authorName: string };

export type NewMessage = Author & {
  requestId: unknown;
  scope: RequestScope;
  text: unknown;
  /** The sender's own id of this send. */
  clientId?: unknown;
};

/** The trimmed text; throws when it is empty or too long. */
export function messageText(value: unknown): string {
  // Length is measured after trimming, so surrounding spaces don't count, and a text of exactly
  // the limit passes. It counts UTF-16 units, so most emoji count as two or more.
  const text = trimmed(value);
  if (!text) throw invalidFields({ text: "required" });
  if (text.length > REQUEST_LIMITS.message) throw invalidFields({ text: "too_long" });
  return text;
}

/** The entry that an earlier send with the same `clientId` has stored. */
export function findSentEntry(
  { thread }: ServiceRequest,
  clientId: string | undefined,
): ThreadEntry | undefined {
  // Without the test for undefined, a message sent without an id would match the first entry that
  // has none either, and would be taken for a repeat.
  return thread.find((entry) => clientId !== undefined && entry.clientId === clientId);
}

/** The staff may write in any status; a client only while the request is open. */
async function authorFields(
  request: ServiceRequest,
  author: Author,
): Promise<Omit<ThreadEntry, "_id" | "text" | "at" | "clientId">> {
  if (author.authorKind === "staff")
    return { authorKind: "staff", authorId: author.authorId, authorName: author.authorName };
  // The attachments are resolved last, once permission, status and leaving date have all been
  // accepted.
  assertMayAct(author.actorLink, request.kind);
  if (!isOpenStatus(request.status)) throw new PhoneError(REQUEST_CLOSED);
  await assertNotLongGone(author.actorLink);
  return {
    authorKind: "client",
    attachments: await resolveAttachments(author.actorLink, author.attachmentIds),
  };
}

/**
 * Makes one attempt. Null means that the request changed between the read and the write, and
 * `addMessage` starts over with a fresh read; a refusal throws and so ends the attempts.
 */
async function append(
  message: NewMessage,
  text: string,
): Promise<(AddedMessage & MaybeRepeated) | null> {
  const request = await findRequest(message.requestId, message.scope);
  const clientId = sendIdOf(message.clientId);
  // Looked up before the checks for a full thread and a closed request, so that resending a stored
  // message still succeeds after the thread has filled up or the request was closed.
  const sent = findSentEntry(request, clientId);
  if (sent) return { message: messageView(sent), status: request.status, isRepeat: true };
  if (request.thread.length >= REQUEST_LIMITS.messages) throw new PhoneError(REQUEST_FULL);
  const entry = {
    _id: new Types.ObjectId(),
    ...(await authorFields(request, message)),
    text,
    at: new Date(),
    clientId,
  };
  const isStaff = message.authorKind === "staff";
  const status = statusAfterMessage(request.status, message.authorKind);
  // Only the first staff reply sets `firstResponseAt`: after replies at 10:00 and 11:00 it still
  // says 10:00, while `staffReadAt` says 11:00. Reminders look for requests where it is null, so a
  // reply also ends those.
  const marks = isStaff
    ? { staffReadAt: entry.at, firstResponseAt: request.firstResponseAt ?? entry.at }
    : { clientReadAt: entry.at };
  const change = { $push: { thread: entry }, $set: { status, ...marks } };
  // The new status was worked out from the one that was read, so the write must fail if that has
  // changed. Passing `clientId` also stops a simultaneous copy: its write gives null, and the next
  // attempt finds the stored entry and returns it as a repeat.
  if (!(await changeRequest(request, change, clientId))) return null;

  const messageId = String(entry._id);
  if (isStaff) tellClient(request, "request_reply", `reply:${messageId}`);
  else void tellDesktop(request, "request.reply", { messageId });
  return { message: messageView(entry), status };
}

/**
 * The text is checked once, outside the loop, as no reread can change it. After five lost attempts
 * the sender gets a 409.
 */
export async function addMessage(message: NewMessage): Promise<AddedMessage & MaybeRepeated> {
  const text = messageText(message.text);
  for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt += 1) {
    const added = await append(message, text);
    if (added) return added;
  }
  throw new PhoneError(BAD_TRANSITION);
}
