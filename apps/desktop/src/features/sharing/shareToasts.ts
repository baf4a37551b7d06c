import { toast } from "@quorvex/ui/toast.ts";
import type { Failure } from "../../shared/api/failure.ts";
import { mailFailureText } from "./linkErrors.ts";
import { accessCodeOf, type ProtectionChoice } from "./protection.ts";
import type { T } from "./texts.ts";

export function notifyEmailSent(t: T, count = 1, recipient = ""): void {
  const detail = count > 1 ? t("emailToast.sentMulti", { count }) : recipient;
  toast.success([t("emailToast.sent"), detail].filter(Boolean).join("\n"));
}

export function notifyEmailFailed(t: T, failure: Failure): void {
  const title = !failure.unconfirmed && t("emailToast.failed");
  const text = [title, mailFailureText(failure, t)].filter(Boolean).join("\n");
  toast.error(text, { durationMs: 5000 });
}

/** The server keeps only a hash of an access code, so this is the sender's last chance to note it. */
export function remindOfCode(t: T, choice: ProtectionChoice): void {
  const code = accessCodeOf(choice);
  if (code) toast.info(t("linkProtection.codeReminder", { code }), { durationMs: 12_000 });
}
