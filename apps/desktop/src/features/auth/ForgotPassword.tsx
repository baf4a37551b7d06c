/*
 * Asks for an address and requests a reset mail for it. The field starts with what was typed on
 * the sign-in page. The dialog stays open after sending, shows the outcome above the field, and
 * can send again.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { authAPI } from "../../shared/api/services/account.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { useMailRequest } from "./useMailRequest.ts";

export function ForgotPassword({ email, onClose }: { email: string; onClose: () => void }) {
  const t = useT(texts);
  const { outcome, send } = useMailRequest(authAPI.forgotPassword);
  // Yields false for a filled field and the message for a blank one; spaces alone count as blank.
  // Whether the address is well formed isn't checked here.
  const form = useForm({ email }, (values) => ({
    email: !values.email.trim() && t("login.emailRequired"),
  }));

  // Once the mail is sent there is nothing left to cancel, so the button reads as done; until then
  // undefined leaves DialogCancel its own label. The address is trimmed on sending, which matches
  // the check above.
  return (
    <Dialog
      title={t("login.forgot.title")}
      description={t("login.forgot.text")}
      size="sm"
      onClose={onClose}
      isChanged="never"
      onSubmit={form.submit((values) => send(values.email.trim()))}
      footer={
        <>
          <DialogCancel>{outcome === "sent" ? t("common.done") : undefined}</DialogCancel>
          <Button type="submit" variant="primary">
            {t("login.forgot.submit")}
          </Button>
        </>
      }
    >
      {outcome === "sent" && <Banner tone="success">{t("login.forgot.sent")}</Banner>}
      {outcome === "limited" && <FormError>{t("login.forgot.limited")}</FormError>}
      {outcome === "failed" && <FormError>{t("login.forgot.error")}</FormError>}
      <TextInput
        label={t("login.email")}
        type="email"
        autoComplete="username"
        {...form.field("email")}
      />
    </Dialog>
  );
}
