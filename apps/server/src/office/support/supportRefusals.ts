/** The messages are in English only: the desktop shows its own text for each code. */
import { CUSTOMER_STATUSES, MAX_DESCRIPTION, MAX_MESSAGE } from "@quorvex/contracts/supportTicket";
import { Refused } from "../shared/refused.ts";

export const REFUSALS = {
  unauthorized: new Refused(401, "Unauthorized"),
  subjectRequired: new Refused(400, "Subject required", "SUPPORT_SUBJECT_REQUIRED"),
  descriptionRequired: new Refused(400, "Description required", "SUPPORT_DESCRIPTION_REQUIRED"),
  descriptionTooLong: new Refused(
    400,
    `Description: at most ${MAX_DESCRIPTION} characters`,
    "SUPPORT_TOO_LONG",
  ),
  messageRequired: new Refused(400, "Message required", "SUPPORT_MESSAGE_REQUIRED"),
  messageTooLong: new Refused(
    400,
    `Message: at most ${MAX_MESSAGE} characters`,
    "SUPPORT_TOO_LONG",
  ),
  attachmentInvalid: new Refused(400, "Attachment not found", "SUPPORT_ATTACHMENT_INVALID"),
  statusInvalid: new Refused(
    400,
    `Invalid status (${CUSTOMER_STATUSES.join(", ")})`,
    "SUPPORT_STATUS_INVALID",
  ),
  notFound: new Refused(404, "Ticket not found", "SUPPORT_TICKET_NOT_FOUND"),
  closed: new Refused(409, "Ticket is closed", "SUPPORT_TICKET_CLOSED"),
  rateLimited: new Refused(
    429,
    "Too many support messages, try again later",
    "SUPPORT_RATE_LIMITED",
  ),
};
