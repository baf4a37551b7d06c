/** The messages are in English only: the desktop shows its own text for each code. */
import { CUSTOMER_STATUSES, TICKET_LIMITS } from "@quorvex/contracts/supportTicket";
import { withCode, withMessage } from "../../platform/requests/refused.ts";

export const REFUSALS = {
  unauthorized: withMessage(401, "Unauthorized"),
  subjectRequired: withCode(400, "SUPPORT_SUBJECT_REQUIRED", "Subject required"),
  descriptionRequired: withCode(400, "SUPPORT_DESCRIPTION_REQUIRED", "Description required"),
  descriptionTooLong: withCode(
    400,
    "SUPPORT_TOO_LONG",
    `Description: at most ${TICKET_LIMITS.description} characters`,
  ),
  messageRequired: withCode(400, "SUPPORT_MESSAGE_REQUIRED", "Message required"),
  messageTooLong: withCode(
    400,
    "SUPPORT_TOO_LONG",
    `Message: at most ${TICKET_LIMITS.message} characters`,
  ),
  attachmentInvalid: withCode(400, "SUPPORT_ATTACHMENT_INVALID", "Attachment not found"),
  statusInvalid: withCode(
    400,
    "SUPPORT_STATUS_INVALID",
    `Invalid status (${CUSTOMER_STATUSES.join(", ")})`,
  ),
  notFound: withCode(404, "SUPPORT_TICKET_NOT_FOUND", "Ticket not found"),
  closed: withCode(409, "SUPPORT_TICKET_CLOSED", "Ticket is closed"),
  tooManyReplies: withCode(
    409,
    "SUPPORT_TICKET_FULL",
    `A ticket can have at most ${TICKET_LIMITS.replies} replies`,
  ),
  rateLimited: withCode(429, "SUPPORT_RATE_LIMITED", "Too many support messages, try again later"),
};
