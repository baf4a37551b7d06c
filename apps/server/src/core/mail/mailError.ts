import type { SmtpErrorCode } from "@quorvex/contracts/mail";
import { CodedError } from "../../platform/codedError.ts";
import { SMTP_MESSAGES } from "./transports/smtpErrors.ts";

function describe(smtpCode: SmtpErrorCode | undefined): [code: string, message: string] {
  if (!smtpCode)
    return ["EMAIL_SEND_FAILED", "E-posta gönderilemedi / The e-mail could not be sent"];
  const { tr, en } = SMTP_MESSAGES[smtpCode];
  return [
    "TENANT_SMTP_FAILED",
    `E-posta sunucunuz iletiyi göndermedi: ${tr} / Your e-mail server did not send the message: ${en}`,
  ];
}

/** A mail server didn't accept the mail. Its outbox row is "failed". */
export class DeliveryError extends CodedError {
  readonly outboxId: string;
  /** Only when the account's own server failed. */
  readonly smtpCode: SmtpErrorCode | undefined;

  constructor(outboxId: string, smtpCode?: SmtpErrorCode) {
    super(...describe(smtpCode), 502);
    this.outboxId = outboxId;
    this.smtpCode = smtpCode;
  }
}
