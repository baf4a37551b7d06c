/*
 * Walks the user through making a protected link in one dialog with two states, told apart by
 * whether `url` is empty. While it is empty, the protection fields show, and submitting checks
 * them before asking the server for a link. Once a link is there it shows in a read-only field,
 * and submitting only copies it again. A failed creation leaves `url` empty, so the fields stay
 * open for another try.
 */
import type { ManagedLinkKind } from "@quorvex/contracts/api/publicLinks";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { Copy, KeyRound, Link } from "lucide-react";
import { useState } from "react";
import { publicLinksAPI } from "../../shared/api/services/documents.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { linkFailureText, urlOf } from "./linkErrors.ts";
import { LinkProtectionFields } from "./LinkProtectionFields.tsx";
import { accessCodeOf } from "./protection.ts";
import { texts } from "./texts.ts";
import { useProtection } from "./useProtection.ts";

type Props = { kind: ManagedLinkKind; resourceId: string; title: string; onClose: () => void };

/** Makes a protected link and copies it. */
export function ShareLinkModal({ kind, resourceId, title, onClose }: Props) {
  const t = useT(texts);
  const protection = useProtection(kind, resourceId);
  const [url, setUrl] = useState("");
  // Worked out from the current choice on each render. It is "" unless the protection is an access
  // code, which keeps the code reminder hidden for the other kinds.
  const code = accessCodeOf(protection.choice);

  // Both outcomes of the write are handled here, so a refused clipboard gives a warning and
  // doesn't make `create` fail: the link exists by then and can be copied from the field.
  const copy = (text: string) =>
    navigator.clipboard.writeText(text).then(
      () => toast.success(t("employeeProfile.toasts.publicLinkCopied")),
      () => toast.warning(t("linkProtection.copyByHand")),
    );

  const create = useAction(
    async () => {
      // `urlOf` throws when the answer has no link, so that case takes the same path as a failed
      // request.
      const made = urlOf(
        await publicLinksAPI.create({
          kind,
          resourceId,
          channel: "copyLink",
          protection: protection.choice.protection,
        }),
      );
      // Set before copying, so the link is already on screen if the clipboard refuses, and the
      // next submit copies it instead of creating a second one.
      setUrl(made);
      await copy(made);
    },
    { onError: "inline" },
  );

  return (
    <Dialog
      icon={Link}
      title={t("linkProtection.linkTitle")}
      description={title}
      onClose={onClose}
      isChanged={protection.isChanged && !url}
      onSubmit={() => (url ? copy(url) : protection.check() && create.attempt())}
      footer={
        <>
          <DialogCancel>{url ? t("common.done") : undefined}</DialogCancel>
          <Button type="submit" variant="primary" icon={Copy} disabled={!protection.options.data}>
            {t(url ? "sharing.copyLink" : "linkProtection.create")}
          </Button>
        </>
      }
    >
      <FormError>{create.error && linkFailureText(create.error, t)}</FormError>
      {url ? (
        <TextInput
          readOnly
          label={t("linkProtection.linkTitle")}
          value={url}
          onChange={setUrl}
          onFocus={(event) => event.target.select()}
        />
      ) : (
        <LinkProtectionFields protection={protection} />
      )}
      {url && code && <Banner icon={KeyRound}>{t("linkProtection.codeReminder", { code })}</Banner>}
    </Dialog>
  );
}
