/** Moving companies between agents. */
import { optional } from "./fields.ts";

export const transfersSettings = {
  /** "on": a company's director takes part in its transfer from the phone app. */
  TRANSFER_DIRECTOR_APPROVAL: optional,
  /** Gets a mail when a transfer needs an administrator's decision. Empty: no mail. */
  ADMIN_ALERT_EMAIL: optional,
  /** The HMAC key of one-time transfer codes. Empty: `SECRETS_ENCRYPTION_KEY`. */
  TRANSFER_CODE_KEY: optional,
};
