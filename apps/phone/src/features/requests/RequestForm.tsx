/*
 * Renders the form for one kind of request and sends it. A single key, made from the link, the
 * kind and what the form was opened with, ties together the text draft, the files, the sender and
 * the discard guard. The guard owns every way out, so both the header arrow and the system back
 * action go through it before `onLeave`. Common fields stand here, while fields special to a kind
 * come from a table of components.
 */
import { REQUEST_LIMITS } from "@quorvex/contracts/serviceRequest";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { FormScreen } from "../../components/FormScreen";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useDraft } from "../../hooks/useDraft";
import { useT } from "../../i18n/language";
import { AttachmentChips, AttachmentPickers, filesNotice, useAttachments } from "./Attachments";
import {
  CorrectionFields,
  DetailsChangeFields,
  DocumentRequestFields,
  PayslipQueryFields,
  QuestionFields,
} from "./KindFields";
import {
  ERROR_FIELDS,
  isWritten,
  type OpenedWith,
  requestOf,
  type ShortKind,
  startDraft,
} from "./requestDraft";
import { kindLabel } from "./requestLook";
import { useDiscardGuard } from "./useDiscardGuard";
import { useSendRequest } from "./useSendRequest";

/**
 * Needs an entry for each `ShortKind`, since the form looks its kind up here. Null means that the
 * kind has only the common fields.
 */
const OWN_FIELDS = {
  payslip_query: PayslipQueryFields,
  details_change: DetailsChangeFields,
  document_request: DocumentRequestFields,
  correction: CorrectionFields,
  question: QuestionFields,
  support: null,
};

/**
 * `opened` holds the ids the screen was opened with. `onLeave` is handed to the discard guard and
 * is not called directly by the form.
 */
interface RequestFormProps {
  linkId: string;
  kind: ShortKind;
  opened: OpenedWith;
  onLeave: () => void;
}

export function RequestForm({ linkId, kind, opened, onLeave }: RequestFormProps) {
  const t = useT();
  const { canUpload } = useActiveLink();
  // The order of the fields in `opened` is part of the key. Link 7, kind question and only a batch
  // id of 12 give "form:7:question::12:", so the same kind opened from another pay run has a draft
  // of its own.
  const key = ["form", linkId, kind, ...Object.values(opened)].join(":");
  const draft = useDraft(key, startDraft(opened));
  // The suffix keeps the files apart from the text draft stored under the plain key.
  const upload = useAttachments(linkId, `${key}:files`);
  const sender = useSendRequest(key, ERROR_FIELDS[kind]);
  // Files count as unsaved work too: a form with an attachment and no typed text is still guarded.
  const guard = useDiscardGuard(key, draft.isDirty || upload.items.length > 0, onLeave);
  // Without this the system back action would bypass the guard that the header arrow uses.
  useBackAction(true, guard.leave);
  // The capital letter is needed, as JSX would read a lower-case name as a native tag.
  const OwnFields = OWN_FIELDS[kind];
  const notice = filesNotice(upload, t);

  // A notice about the files disables sending, so a request does not go out with `upload.ids`
  // still incomplete. `linkId` and `attachmentIds` come after the spread and so win over fields of
  // the same name from `requestOf`.
  const actions = (
    <>
      <ErrorLine text={sender.formError} />
      {notice && <Footnote>{notice}</Footnote>}
      <Button
        label={t("requests.send")}
        busy={sender.isBusy}
        disabled={notice !== undefined}
        onPress={() =>
          sender.send({ ...requestOf(kind, draft.values), linkId, attachmentIds: upload.ids })
        }
      />
    </>
  );
  return (
    <FormScreen title={kindLabel(kind, t)} onBack={guard.leave} actions={actions}>
      <Field
        testID="request.subject"
        label={t("requests.subject")}
        maxLength={REQUEST_LIMITS.subject}
        value={draft.values.subject}
        onChangeText={draft.set("subject")}
      />
      {OwnFields && <OwnFields linkId={linkId} opened={opened} draft={draft} sender={sender} />}
      {isWritten(kind) && (
        <Field
          multiline
          label={t("requests.message")}
          value={draft.values.message}
          onChangeText={draft.set("message")}
          {...sender.inputAt("message")}
        />
      )}
      {isWritten(kind) && canUpload && (
        <>
          <Footnote>{t("requests.attachHint")}</Footnote>
          <AttachmentPickers upload={upload} />
          <AttachmentChips upload={upload} />
        </>
      )}
      {guard.sheet}
      {sender.sheet}
    </FormScreen>
  );
}
