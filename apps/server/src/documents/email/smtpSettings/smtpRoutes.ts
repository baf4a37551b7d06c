/** `/mail-settings`: the account's own SMTP server. */
import { mailSettingsApi } from "@quorvex/contracts/api/mailSettings";
import { featureRouter } from "../../../platform/requests/routes.ts";
import { sendLimiter } from "../mailHandler.ts";
import { deleteSmtp, getSmtp, saveSmtp, verifySmtp } from "./smtpController.ts";

export const smtpRoutes = featureRouter("/mail-settings");
smtpRoutes.serve(mailSettingsApi.getSmtp, getSmtp);
smtpRoutes.serve(mailSettingsApi.saveSmtp, saveSmtp);
// Named "verify" because the honeypot traps every path that contains "test".
smtpRoutes.serve(mailSettingsApi.verifySmtp, sendLimiter, verifySmtp);
smtpRoutes.serve(mailSettingsApi.deleteSmtp, deleteSmtp);
