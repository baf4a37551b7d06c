/** The messages are in English only: the desktop shows its own text for each code. */
import { CUSTOMER_STATUSES, TICKET_LIMITS } from "@quorvex/contracts/supportTicket";
import { refusedByCode, refusedInWords } from "../../platform/requests/refused.ts";

export const REFUSALS = {
  unauthorized: refusedInWords(401, "Unauthorized"),
  subjectRequired: refusedByCode(400, "SUPPORT_SUBJECT_REQUIRED", { message: "Subject required" }),
  descriptionRequired: refusedByCode(400, "SUPPORT_DESCRIPTION_REQUIRED", {
    message: "Description required",
  }),
  descriptionTooLong: refusedByCode(400, "SUPPORT_TOO_LONG", {
    message: `Description: at most ${TICKET_LIMITS.description} characters`,
  }),
  messageRequired: refusedByCode(400, "SUPPORT_MESSAGE_REQUIRED", { message: "Message required" }),
  messageTooLong: refusedByCode(400, "SUPPORT_TOO_LONG", {
    message: `Message: at most ${TICKET_LIMITS.message} characters`,
  }),
  attachmentInvalid: refusedByCode(400, "SUPPORT_ATTACHMENT_INVALID", {
    message: "Attachment not found",
  }),
  statusInvalid: refusedByCode(400, "SUPPORT_STATUS_INVALID", {
    message: `Invalid status (${CUSTOMER_STATUSES.join(", ")})`,
  }),
  notFound: refusedByCode(404, "SUPPORT_TICKET_NOT_FOUND", { message: "Ticket not found" }),
  closed: refusedByCode(409, "SUPPORT_TICKET_CLOSED", { message: "Ticket is closed" }),
  tooManyReplies: refusedByCode(409, "SUPPORT_TICKET_FULL", {
    message: `A ticket can have at most ${TICKET_LIMITS.replies} replies`,
  }),
  rateLimited: refusedByCode(429, "SUPPORT_RATE_LIMITED", {
    message: "Too many support messages, try again later",
  }),
};
