/*
 * Edits one email template in a dialog, either a blank one or a stored one that is read in full
 * first. The form checks the draft, then useTextSave runs the save, which creates a template or
 * sends only the changed fields of an existing one. The body's digest goes along with an update,
 * so that a body changed elsewhere in the meantime can be noticed. Refs remember where the user
 * was typing, so a picked variable goes into the subject or the body.
 */
import { EMAIL_TEMPLATE_CATEGORIES, type EmailTemplate } from "@quorvex/contracts/mail";
import { digestOf } from "@quorvex/rules/editing/digest";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useRef } from "react";
import { emailTemplatesAPI } from "../../../shared/api/services/mail.ts";
import { useTextSave } from "../../../shared/editing/useTextSave.tsx";
import { ReadFirst } from "../../../shared/components/ReadFirst.tsx";
import { useT } from "../../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../../shared/state/hooks.ts";
import {
  createEmailTemplate,
  updateEmailTemplate,
} from "../../../shared/state/slices/emailTemplates.ts";
import { MailBodyEditor } from "../../sharing/MailBodyEditor.tsx";
import { VariableMenu } from "../../sharing/VariableMenu.tsx";
import { texts } from "../texts.ts";

const KEY = "settings.emailTemplateModal";

type Draft = Pick<EmailTemplate, "title" | "category" | "subject" | "body">;

/**
 * Trims the one-line fields, so " Payslip " is saved as "Payslip". The body is passed on as
 * written.
 */
function inputOf({ title, category, subject, body }: Draft): Draft {
  return { title: title.trim(), category, subject: subject.trim(), body };
}

const BLANK: Draft = { title: "", category: "default", subject: "", body: "" };

/**
 * The form is mounted only once the template has arrived, because useForm takes its starting
 * values from it. A new template has nothing to read and opens at once.
 */
export function EmailTemplateModal({ id, onClose }: { id?: string; onClose: () => void }) {
  const t = useT(texts);
  if (!id) return <TemplateFormDialog onClose={onClose} />;
  return (
    <ReadFirst id={id} read={emailTemplatesAPI.get} title={t(`${KEY}.editTitle`)} onClose={onClose}>
      {(template) => <TemplateFormDialog template={template} onClose={onClose} />}
    </ReadFirst>
  );
}

function TemplateFormDialog({
  template,
  onClose,
}: {
  template?: EmailTemplate;
  onClose: () => void;
}) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // A rule gives false when the field is fine and the message when it isn't. Category needs no
  // rule, as it starts as "default" and is picked from a list.
  const form = useForm<Draft>(template ?? BLANK, ({ title, subject, body }) => ({
    title: !title.trim() && t(`${KEY}.titleRequired`),
    subject: !subject.trim() && t(`${KEY}.subjectRequired`),
    body: !body.trim() && t(`${KEY}.bodyRequired`),
  }));
  // If the save rejects, neither the toast nor onClose is reached, so the dialog keeps the draft.
  async function finish(saving: Promise<unknown>) {
    await saving;
    toast.success(t("settings.emailTab.saved"));
    onClose();
  }
  const create = (draft: Draft) => finish(dispatch(createEmailTemplate(inputOf(draft))).unwrap());
  // Both sides pass through inputOf, so spaces around a title don't count as a change: " Payslip "
  // against a stored "Payslip" sends no title. The digest is taken from the loaded body, not the
  // draft, and says which text the edit began from. With replacesAnyText it is left out; spreading
  // false adds nothing.
  function update({ _id: id, ...loaded }: EmailTemplate, draft: Draft, replacesAnyText: boolean) {
    const data = {
      ...changedValues(inputOf(draft), inputOf(loaded)),
      ...(!replacesAnyText && { loadedDigest: digestOf(loaded.body) }),
    };
    return finish(dispatch(updateEmailTemplate({ id, data })).unwrap());
  }
  const save = useTextSave<Draft>({
    save: (draft, replacesAnyText) =>
      template ? update(template, draft, replacesAnyText) : create(draft),
    // Saves the draft as a new template under a title of its own and leaves the stored one as it
    // is.
    copy: (draft) =>
      create({ ...draft, title: t("changedText.copyTitle", { title: draft.title.trim() }) }),
  });

  // The menu takes the focus, so the last active field is remembered. An input keeps its selection.
  const activeSubject = useRef<HTMLInputElement | null>(null);
  // Passed to the editor as insertRef to receive its insert function. It is null until then, hence
  // the optional call below.
  const insertInBody = useRef<(text: string) => void>(null);
  function insertVariable(placeholder: string) {
    // Null means that the body was used last, or that the subject hasn't been focused yet, so the
    // body is the default target.
    const input = activeSubject.current;
    if (!input) {
      insertInBody.current?.(placeholder);
      return;
    }
    const { value, selectionStart, selectionEnd } = input;
    // For "From XX today" with 5 to 7 selected, before becomes "From {{companyName}}", 20
    // characters long, and " today" follows it. With no known selection the placeholder goes at
    // the end.
    const before = value.slice(0, selectionStart ?? value.length) + placeholder;
    form.set("subject", before + value.slice(selectionEnd ?? value.length));
    // The new value reaches the input only when React renders, which would move the cursor to the
    // end. Waiting a frame lets the cursor be set after that, at 20 in the example, and brings the
    // focus back from the menu.
    requestAnimationFrame(() => {
      input.focus();
      input.setSelectionRange(before.length, before.length);
    });
  }

  const categories = EMAIL_TEMPLATE_CATEGORIES.map((value) => ({
    value,
    label: t(`${KEY}.categories.${value}`),
  }));
  // React's focus events bubble, so focus on any part of the editor clears the remembered subject.
  // Title and category don't touch it: after the subject and then the title, a variable still goes
  // into the subject.
  return (
    <Dialog
      size="lg"
      title={t(template ? `${KEY}.editTitle` : "settings.emailTab.add")}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(save.attempt)}
      submitLabel={t("common.save")}
    >
      <FormGrid>
        <TextInput label={t(`${KEY}.title`)} required {...form.field("title")} />
        <CustomSelect
          label={t(`${KEY}.category`)}
          options={categories}
          {...form.field("category")}
        />
      </FormGrid>
      <TextInput
        label={t(`${KEY}.subject`)}
        required
        onFocus={({ currentTarget }) => (activeSubject.current = currentTarget)}
        {...form.field("subject")}
      />
      <div onFocus={() => (activeSubject.current = null)}>
        <MailBodyEditor
          label={t(`${KEY}.body`)}
          required
          insertRef={insertInBody}
          {...form.field("body")}
        />
      </div>
      <div className="flex items-center gap-2">
        <VariableMenu variant="secondary" onPick={insertVariable} />
        <span className="text-sm text-muted">{t(`${KEY}.variableHint`)}</span>
      </div>
      {save.question}
    </Dialog>
  );
}
