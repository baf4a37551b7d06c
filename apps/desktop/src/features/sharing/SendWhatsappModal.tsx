/*
 * Prepares a WhatsApp message with a link to a document and hands it to the desktop client or the
 * web client. The link comes from one of two places: the caller supplies it as `shareUrl`, or the
 * dialog creates it for `doc` when the user submits. In the second case the user also chooses the
 * link's protection here. The app does not send the message itself; it opens an address that holds
 * the number and the text.
 */
import type { ManagedLinkKind } from "@quorvex/contracts/api/publicLinks";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { MessageCircle } from "lucide-react";
import { publicLinksAPI } from "../../shared/api/services/documents.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { openExternal } from "../../shared/shell/bridge.ts";
import { whatsappAddress, type WhatsappClient, whatsappNumber } from "./addresses.ts";
import { linkFailureText, urlOf } from "./linkErrors.ts";
import { LinkProtectionFields } from "./LinkProtectionFields.tsx";
import { remindOfCode } from "./shareToasts.ts";
import { texts } from "./texts.ts";
import { useProtection } from "./useProtection.ts";

/**
 * A caller gives either `shareUrl` or `doc`. If both are present, `shareUrl` decides, even when it
 * is "".
 */
type Props = {
  onClose: () => void;
  /** Names the document; `doc`'s title by default. */
  title?: string;
  /**
   * A starting value for the field, which the user can change.
   */
  phone?: string;
  /** A link that the caller has made; "" while it is still being made. */
  shareUrl?: string;
  /** Without `shareUrl`, the dialog makes a link to this resource. */
  doc?: { _id: string; title: string };
  /**
   * Matters only when the dialog makes the link itself; it defaults to "document".
   */
  linkKind?: ManagedLinkKind;
};

/** WhatsApp shows plain text, so "&amp;" in a stored title must become "&". */
function decodeReferences(text: string): string {
  // Each reference is parsed on its own, so "Tom &amp; Co" becomes "Tom & Co" while a tag such as
  // <b> in the title stays as it is. Parsing the whole title would drop such tags.
  return text.replaceAll(
    /&#?\w+;/gu,
    (reference) => new DOMParser().parseFromString(reference, "text/html").body.textContent,
  );
}

export function SendWhatsappModal({
  onClose,
  phone = "",
  shareUrl,
  doc,
  linkKind = "document",
  ...props
}: Props) {
  const t = useT(texts);
  const title = props.title ?? doc?.title ?? "";
  // The test is for undefined, not for an empty string: "" means that the caller's link is on its
  // way, and the dialog must not make a second one. An empty id here stands for "the caller
  // provides the link" in the code below.
  const resourceId = shareUrl === undefined ? (doc?._id ?? "") : "";
  const protection = useProtection(linkKind, resourceId);
  // The starting values are filled in once for editing. The message holds the decoded title but
  // not the link, which is added on sending. The phone is valid when whatsappNumber can make a
  // number of it.
  const form = useForm<{ phone: string; client: WhatsappClient; message: string }>(
    {
      phone,
      client: "desktop",
      message: t("documentsModule.sendWhatsapp.message", { title: decodeReferences(title) }),
    },
    (values) => ({
      phone: !whatsappNumber(values.phone) && t("documentsModule.sendWhatsapp.errors.invalidPhone"),
    }),
  );

  // Runs at submit time, so that closing the dialog without sending leaves no link behind.
  async function createLink(): Promise<string> {
    const { choice } = protection;
    const url = urlOf(
      await publicLinksAPI.create({
        kind: linkKind,
        resourceId,
        channel: "whatsapp",
        protection: choice.protection,
      }),
    );
    // After the await, so the reminder about a code appears only once the link exists.
    remindOfCode(t, choice);
    return url;
  }

  const send = useAction(
    async () => {
      const { client, message, phone: typed } = form.values;
      // A caller's link is used as it is; an empty or missing one leads to createLink.
      const url = shareUrl || (await createLink());
      // The link goes on a line of its own after the text. If the user cleared the message, trim
      // removes the leading line break and the link stands alone.
      openExternal(whatsappAddress(client, whatsappNumber(typed), `${message}\n${url}`.trim()));
      onClose();
    },
    { onError: "inline" },
  );
  // With `doc`, the button waits until the protection options have loaded. With a caller's link,
  // it waits while `shareUrl` is "" and is enabled as soon as the link arrives.
  const isWaiting = resourceId ? !protection.options.data : !shareUrl;

  // On submit, a ready `shareUrl` skips the protection check, since that link already exists and
  // its fields are not shown. For a link still to be made, the check must pass before the attempt
  // starts.
  return (
    <Dialog
      icon={MessageCircle}
      title={t("documentsModule.sendWhatsapp.title")}
      description={title}
      onClose={onClose}
      isChanged={form.isChanged || protection.isChanged}
      onSubmit={form.submit(() => (Boolean(shareUrl) || protection.check()) && send.attempt())}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={isWaiting}>
            {t(
              shareUrl === ""
                ? "documentsModule.sendWhatsapp.preparing"
                : "documentsModule.sendWhatsapp.open",
            )}
          </Button>
        </>
      }
    >
      <FormError>{send.error && linkFailureText(send.error, t)}</FormError>
      <TextInput
        type="tel"
        required
        label={t("documentsModule.sendWhatsapp.phone")}
        hint={t("documentsModule.sendWhatsapp.phoneHint")}
        {...form.field("phone")}
      />
      <Textarea
        rows={3}
        label={t("documentsModule.sendEmail.body")}
        hint={t("documentsModule.sendWhatsapp.linkFollows")}
        {...form.field("message")}
      />
      {resourceId && <LinkProtectionFields protection={protection} />}
      <RadioGroup
        label={t("documentsModule.sendWhatsapp.client")}
        layout="row"
        {...form.field("client")}
        options={[
          { value: "desktop", label: t("documentsModule.sendWhatsapp.desktop") },
          { value: "web", label: t("documentsModule.sendWhatsapp.web") },
        ]}
      />
    </Dialog>
  );
}
