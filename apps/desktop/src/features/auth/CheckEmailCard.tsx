/*
 * Tells a person to confirm their address and lets them ask for the mail again. The request and
 * its outcome live in the mail request hook, and the outcome picks the banner from a table. The
 * resend part stands on its own because the sign-in page shows it too, for an address that isn't
 * confirmed.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { IconTile } from "@quorvex/ui/IconTile";
import { MailCheck } from "lucide-react";
import { authAPI } from "../../shared/api/services/account.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AuthHeading } from "./AuthLayout.tsx";
import { texts } from "./texts.ts";
import { useMailRequest } from "./useMailRequest.ts";

/**
 * Keyed by the outcomes that the mail request hook reports, so a new outcome needs an entry here.
 * The text keys stay literal, as t needs them.
 */
const OUTCOMES = {
  sent: { tone: "success", text: "register.verify.sent" },
  limited: { tone: "warning", text: "register.verify.tooMany" },
  failed: { tone: "danger", text: "register.verify.failed" },
} as const;

/** Asks for a new confirmation link. */
export function ResendLink({ email }: { email: string }) {
  const t = useT(texts);
  const { outcome, send } = useMailRequest(authAPI.resendVerification);
  return (
    <>
      <Button onClick={() => send(email)}>{t("register.verify.resend")}</Button>
      {outcome && <Banner tone={OUTCOMES[outcome].tone}>{t(OUTCOMES[outcome].text)}</Banner>}
    </>
  );
}

/**
 * The address is only displayed and passed on to the resend button. What onBack returns is
 * ignored, so a caller may hand over a function that returns the promise of a navigation.
 */
export function CheckEmailCard({ email, onBack }: { email: string; onBack: () => unknown }) {
  const t = useT(texts);
  return (
    <>
      <IconTile icon={MailCheck} className="size-12" />
      <AuthHeading title={t("register.verify.title")}>
        {t("register.verify.text")}
        <strong className="block font-semibold wrap-anywhere text-ink">{email}</strong>
      </AuthHeading>
      <p className="text-sm text-muted">{t("register.verify.hint")}</p>
      <div className="flex flex-col gap-2">
        <ResendLink email={email} />
        <Button variant="primary" onClick={() => onBack()}>
          {t("register.verify.backToLogin")}
        </Button>
      </div>
    </>
  );
}
