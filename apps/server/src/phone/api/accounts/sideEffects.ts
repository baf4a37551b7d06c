/** The audit entries and mails of a phone account. Their failure never fails a request. */
import type { PhoneAccountAction } from "@quorvex/contracts/auditActions";
import type { Fields } from "@quorvex/contracts/auditLog";
import { auditLog } from "../../../core/audit/auditLog.ts";
import {
  sendSystem,
  type SystemMailVars,
  type SystemTemplate,
} from "../../../core/mail/mailService.ts";
import { afterAnswer } from "../../../platform/afterAnswer.ts";
import { codeOf, logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";

export { PHONE_ACCOUNT_ACTIONS as AUDIT } from "@quorvex/contracts/auditActions";

/** Every audit row has an actor. This one stands for somebody without an account. */
const NOBODY = "0".repeat(24);

/** `accountId` is null if there is no such account. */
export function audit(
  action: PhoneAccountAction,
  accountId: AnyId | null,
  meta: Fields = {},
): void {
  const actorIdOverride = accountId ?? NOBODY;
  const entity = accountId ? { type: "MobileAccount", id: accountId } : undefined;
  afterAnswer(logFor("mobile auth"), `${action} not audited:`, () =>
    auditLog({ action, actorIdOverride, entity, meta }),
  );
}

/** Waits for the attempt. After a failure the person can ask again. */
export async function sendMail<Key extends SystemTemplate>(
  template: Key,
  to: string,
  vars: SystemMailVars[Key],
  accountId: AnyId,
): Promise<void> {
  try {
    await sendSystem({
      template,
      to,
      vars,
      account: { model: "MobileAccount", id: accountId },
      source: `mobile.${template}`,
    });
  } catch (error) {
    logFor("mobile auth").error(`${template} e-posta gönderilemedi: ${codeOf(error)}`);
  }
}
