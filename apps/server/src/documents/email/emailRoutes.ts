/** `/emails`: the outbox, sending a saved draft to oneself, and the six shares. */
import { emailsApi } from "@quorvex/contracts/api/emails";
import { featureRouter } from "../../platform/requests/routes.ts";
import { sendLimiter } from "./mailHandler.ts";
import { getEmail, listEmails, retryEmail, sendDraftToSelf } from "./outboxController.ts";
import { shareDocument, shareFile } from "./shares/libraryShares.ts";
import { sharePayRun, sharePayslip } from "./shares/payrollShares.ts";
import { shareP45, shareP60 } from "./shares/taxFormShares.ts";

export const emailRoutes = featureRouter("/emails");
emailRoutes.serve(emailsApi.list, listEmails);
emailRoutes.serve(emailsApi.get, getEmail);
// The limiter stands before the handler, so a request over the limit is turned away before any
// mail work starts. The two reads above send nothing and have no limit.
emailRoutes.serve(emailsApi.sendFromTemplate, sendLimiter, sendDraftToSelf);
// Retries and shares use the same limiter instance as sends, so they all draw on one count per
// user. A separate limiter here would give the user a second allowance.
emailRoutes.serve(emailsApi.retry, sendLimiter, retryEmail);
emailRoutes.serve(emailsApi.sendDocumentShare, sendLimiter, shareDocument);
emailRoutes.serve(emailsApi.sendPayRunShare, sendLimiter, sharePayRun);
emailRoutes.serve(emailsApi.sendPayslipShare, sendLimiter, sharePayslip);
emailRoutes.serve(emailsApi.sendP45Share, sendLimiter, shareP45);
emailRoutes.serve(emailsApi.sendP60Share, sendLimiter, shareP60);
emailRoutes.serve(emailsApi.sendFileShare, sendLimiter, shareFile);
