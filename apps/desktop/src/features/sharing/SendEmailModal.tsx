/*
 * Composes and sends an email that carries a document as a link or an attachment. shareTargetOf
 * turns the given input into one target with a title, a first draft and a send function, so the
 * dialog need not know what is being shared. Form values, the protection choice and an optional
 * template meet in `send`. Submitting needs a valid form and a passed protection check, and a
 * successful send reports the result, calls onSuccess and closes the dialog.
 */
import type { ShareResponse } from "@quorvex/contracts/api/emails";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { Mail, Send } from "lucide-react";
import { useState } from "react";
import { emailTemplatesAPI } from "../../shared/api/services/mail.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { mailFailureText } from "./linkErrors.ts";
import { LinkProtectionFields } from "./LinkProtectionFields.tsx";
import { MailBodyEditor } from "./MailBodyEditor.tsx";
import { draftErrors, type MailDraft, mailRequestOf, usesWithheldVariable } from "./mailDraft.ts";
import { type ShareInput, shareTargetOf } from "./shareTarget.ts";
import { notifyEmailFailed, notifyEmailSent, remindOfCode } from "./shareToasts.ts";
import { texts } from "./texts.ts";
import { useProtection } from "./useProtection.ts";
import { VariableContext } from "./VariableContext.tsx";

type Props = ShareInput & { onClose: () => void; onSuccess?: (answer: ShareResponse) => void };

/**
 * Starting values for the fields that a target's draft may leave out; the draft is spread after
 * them and wins.
 */
const BLANK = {
  cc: "",
  bcc: "",
  delivery: "link",
  templateId: "",
  companyId: "",
  employeeId: "",
} as const;

export function SendEmailModal({ onClose, onSuccess, ...input }: Props) {
  const t = useT(texts);
  const target = shareTargetOf(input, t, fullName(useUser()));
  const form = useForm<MailDraft>({ ...BLANK, ...target.draft }, (draft) => draftErrors(draft, t));
  const { values } = form;
  // Gets the delivery from the form, so that the protection fields below follow a switch between
  // link and attachment.
  const protection = useProtection(target.kind, target.id, values.delivery);
  const confirm = useConfirm();
  // What the dialog itself wrote into the two fields.
  const [filledIn, setFilledIn] = useState<Pick<MailDraft, "subject" | "body">>(target.draft);
  // The list is empty while it loads and when loading fails. The template select is then hidden,
  // and the mail can still be written by hand.
  const templates = useLoad(() => emailTemplatesAPI.list({}), []).data?.data ?? [];
  const templateOf = (id: string) => templates.find(({ _id }) => _id === id);

  // The argument is "system" when the user chose to send again through the system's mail
  // transport, and is otherwise undefined.
  const send = useAction(
    async (transportOverride?: "system") => {
      const request = mailRequestOf(values, templateOf(values.templateId)?.title ?? "");
      // Renamed because `choice` is the template action further down.
      const { choice: code } = protection;
      const answer = await target.send({
        ...request,
        lang: t.language,
        passwordMethod: code.method,
        protection: code.protection,
        transportOverride,
      });
      // Sending can succeed for some addresses and not for others. An answer without this list
      // counts as none refused.
      const refused = answer.rejected ?? [];
      // With two addresses in To, one in Cc and the Cc address refused, `reached` holds two, so
      // the success toast reports two and a separate warning names the third. Addresses are
      // compared as exact text.
      const reached = [...request.to, ...request.cc, ...request.bcc].filter(
        ({ email }) => !refused.includes(email),
      );
      notifyEmailSent(t, reached.length, reached[0]?.email);
      if (refused.length > 0)
        toast.warning(t("emailToast.rejected", { addresses: refused.join(", ") }), {
          durationMs: 12_000,
        });
      // Comes after the await, so a failed send gives no reminder about a code.
      remindOfCode(t, code);
      onSuccess?.(answer);
      // A failure skips this line, so the dialog stays open with the draft intact and the error
      // shown above the fields.
      onClose();
    },
    { onError: (failure) => notifyEmailFailed(t, failure) },
  );
  // Returns a submit handler and sends nothing itself, which is why the markup calls submit()
  // while rendering. `check` runs before the attempt, and a false result stops the send.
  const submit = (override?: "system") =>
    form.submit(() => protection.check() && send.attempt(override));

  // Applies a template, or restores the target's own draft when "None" is picked and the id is "".
  const choice = useAction(async (id: string) => {
    // If the dialog filled in "Payslip May", then that text and an empty field both count as
    // untouched, while "Payslip May, corrected" counts as typed.
    const isTyped = (name: "subject" | "body") => ![filledIn[name], ""].includes(values[name]);
    const question = {
      title: t("documentsModule.sendEmail.replaceTitle"),
      message: t("documentsModule.sendEmail.replaceText"),
      confirmLabel: t("documentsModule.sendEmail.replace"),
    };
    // Asks once for both fields. If the user declines, nothing has changed yet, so the select
    // still shows the earlier template.
    if ((isTyped("subject") || isTyped("body")) && !(await confirm(question))) return;
    // Loaded before any field is set, so a failed request leaves the subject, the body and the
    // chosen template as they were.
    const { subject, body } = id ? (await emailTemplatesAPI.get(id)).data : target.draft;
    // Must record the same text that goes into the fields below. Otherwise the next choice would
    // take the template's words for the user's and ask needlessly.
    setFilledIn({ subject, body });
    form.set("templateId", id);
    form.set("subject", subject);
    form.set("body", body);
  });

  // The second send button appears only after a failure with the code TENANT_SMTP_FAILED and
  // repeats the send with the "system" override. The main button waits for the protection options
  // and for a template that is still loading, so a half-applied choice cannot go out. The context
  // section is for documents and files only; it passes both ids to the form in one call, together
  // with the other current values.
  return (
    <Dialog
      size="lg"
      icon={Mail}
      title={t("documentsModule.sendEmail.title")}
      description={target.title}
      busy={send.pending}
      onClose={onClose}
      isChanged={form.isChanged || protection.isChanged}
      onSubmit={submit()}
      footer={
        <>
          <DialogCancel />
          {send.error?.code === "TENANT_SMTP_FAILED" && (
            <Button onClick={submit("system")}>{t("documentsModule.sendEmail.viaSystem")}</Button>
          )}
          <Button
            type="submit"
            variant="primary"
            icon={Send}
            busy={send.pending}
            disabled={!protection.options.data || choice.pending}
          >
            {t("common.send")}
          </Button>
        </>
      }
    >
      <FormError>{send.error && mailFailureText(send.error, t)}</FormError>
      <FormGrid columns={3}>
        <TextInput label={t("documentsModule.sendEmail.to")} required {...form.field("to")} />
        <TextInput label={t("documentsModule.sendEmail.cc")} {...form.field("cc")} />
        <TextInput label={t("documentsModule.sendEmail.bcc")} {...form.field("bcc")} />
      </FormGrid>
      <div className="flex gap-4">
        <TextInput
          label={t("documentsModule.sendEmail.subject")}
          required
          className="flex-2"
          {...form.field("subject")}
        />
        {templates.length > 0 && (
          <CustomSelect
            label={t("documentsModule.sendEmail.template")}
            className="flex-1"
            value={values.templateId}
            disabled={choice.pending}
            onChange={choice.run}
            options={[
              { value: "", label: t("common.none") },
              ...templates.map(({ _id, title }) => ({ value: _id, label: title })),
            ]}
          />
        )}
      </div>
      <MailBodyEditor
        label={t("documentsModule.sendEmail.body")}
        required
        {...form.field("body")}
      />
      {usesWithheldVariable(values) && (
        <Banner tone="warning">{t("documentsModule.sendEmail.withheld")}</Banner>
      )}
      {(target.kind === "document" || target.kind === "file") && (
        <Disclosure title={t("documentsModule.sendEmail.context")}>
          <VariableContext
            companyId={values.companyId}
            employeeId={values.employeeId}
            onChange={(companyId, employeeId) => form.reset({ ...values, companyId, employeeId })}
          />
        </Disclosure>
      )}
      <RadioGroup
        label={t("documentsModule.sendEmail.delivery")}
        layout="row"
        {...form.field("delivery")}
        options={[
          { value: "link", label: t("documentsModule.sendEmail.link") },
          {
            value: "attachment",
            label: t("documentsModule.sendEmail.attachment"),
            disabled: !target.canAttach,
            description: target.canAttach ? undefined : t("documentsModule.sendEmail.onlyPdf"),
          },
        ]}
      />
      <LinkProtectionFields protection={protection} />
    </Dialog>
  );
}
