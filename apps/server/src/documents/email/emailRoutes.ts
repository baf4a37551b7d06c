/** `/emails`: the outbox, sending a saved draft to oneself, and the six shares. */
import { emailsApi } from "@quorvex/contracts/api/emails";
import { featureRouter } from "../../platform/routes.ts";
import { sendLimiter } from "./mailHandler.ts";
import { getEmail, listEmails, retryEmail, sendDraftToSelf } from "./outboxController.ts";

export const emailRoutes = featureRouter("/emails");
emailRoutes.serve(emailsApi.list, listEmails);
emailRoutes.serve(emailsApi.get, getEmail);
emailRoutes.serve(emailsApi.sendFromTemplate, sendLimiter, sendDraftToSelf);
emailRoutes.serve(emailsApi.retry, sendLimiter, retryEmail);
