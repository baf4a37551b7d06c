/*
 * Collects a support ticket in two steps, topic first and then details with files, and sends it.
 * Each step has its own form state, and both live in this component, so going back loses nothing.
 * Files are uploaded as soon as they are chosen, before the ticket exists; the ticket then refers
 * to them by id. The dialog closes only after the server has accepted the ticket.
 */
import {
  MAX_ATTACHMENTS,
  TICKET_LIMITS,
  TICKET_CATEGORIES,
  type TicketCategory,
} from "@quorvex/contracts/supportTicket";
import { Button, IconButton } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FileDrop } from "@quorvex/ui/FileDrop";
import { Progress } from "@quorvex/ui/Progress";
import { Stepper } from "@quorvex/ui/Stepper";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { LifeBuoy, X } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useSendId } from "../../shared/hooks/useSendId.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { clearUpload, newUploadId, uploadFile } from "../../shared/state/slices/files.ts";
import { createTicket } from "../../shared/state/slices/support.ts";
import { type T, texts } from "./texts.ts";

/**
 * Gives the required message for blank text, the length message for text over the limit, and false
 * when there is no problem. The length is taken after trimming, because the trimmed text is what
 * gets sent: with a max of 5, five letters with spaces around them pass and six letters fail.
 */
function textProblem(text: string, max: number, required: string, t: T) {
  return text.trim()
    ? text.trim().length > max && t("support.validation.tooLong", { max })
    : required;
}

export function CreateTicketModal({ onClose }: { onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const [step, setStep] = useState(0);
  // Uploaded files only. One that is still on its way or has failed is not here, so it can't be
  // sent with the ticket.
  const [files, setFiles] = useState<{ fileId: string; name: string }[]>([]);
  const topic = useForm(
    { subject: "", category: "" as TicketCategory | "" },
    ({ subject, category }) => ({
      subject: textProblem(
        subject,
        TICKET_LIMITS.subject,
        t("support.validation.subjectRequired"),
        t,
      ),
      category: !category && t("support.validation.categoryRequired"),
    }),
  );
  const details = useForm({ description: "" }, ({ description }) => ({
    description: textProblem(
      description,
      TICKET_LIMITS.description,
      t("support.validation.descriptionRequired"),
      t,
    ),
  }));

  // Uploads one file and handles its own failure. It doesn't throw for a refused upload, so the
  // loop in upload goes on with the next file.
  async function uploadOne(file: File): Promise<void> {
    const tempId = newUploadId();
    try {
      const { _id: fileId, originalName: name } = await dispatch(
        uploadFile({ file, pool: "support", tempId }),
      ).unwrap();
      // The updater form is needed: the loop runs within one render's closure, where files keeps
      // its old value, and a second upload would otherwise drop the first from the list.
      setFiles((held) => [...held, { fileId, name }]);
    } catch (error) {
      toast.error(`${file.name}: ${serverErrorText(error, t)}`);
    } finally {
      // Runs after success and failure alike, so no upload entry is left waiting under this
      // temporary id.
      dispatch(clearUpload(tempId));
    }
  }
  const upload = useAction(async (chosen: File[]) => {
    // Counted once, before the loop. If the limit were 5 with 3 files held, choosing 4 would show
    // the hint and upload the first 2; with no room left the slice is empty and nothing is
    // uploaded.
    const room = MAX_ATTACHMENTS - files.length;
    if (chosen.length > room) toast.error(t("support.filesHint", { max: MAX_ATTACHMENTS }));
    // One at a time, in the order chosen.
    for (const file of chosen.slice(0, room)) await uploadOne(file);
  });
  // The key is text because the arrays and objects may be new on each render; equal content still
  // gives an equal key. It covers both steps and the files, so a change to any of them changes the
  // key.
  const clientId = useSendId(JSON.stringify([topic.values, details.values, files]));
  const create = useAction(
    async () => {
      // The first step's check refuses an empty category. The fallback below also takes the empty
      // string out of the type.
      const { subject, category } = topic.values;
      const attachments = files.map(({ fileId }) => ({ fileId }));
      await dispatch(
        createTicket({
          subject: subject.trim(),
          category: category || "other",
          description: details.values.description.trim(),
          attachments,
          clientId,
        }),
      ).unwrap();
      // Reached only when unwrap has not thrown. A refused ticket leaves the dialog open with
      // everything that was typed and uploaded.
      toast.success(t("support.toasts.created"));
      onClose();
    },
    { t },
  );

  // One submit button serves both steps: the first checks the topic and moves on, the second
  // checks the details and sends. It is disabled during an upload, since a ticket sent then would
  // go without that file. Uploaded files count as a change even when no text was typed.
  return (
    <Dialog
      icon={LifeBuoy}
      title={t("support.new")}
      step={step}
      onClose={onClose}
      isChanged={topic.isChanged || details.isChanged || files.length > 0}
      onSubmit={
        step === 0 ? topic.submit(() => setStep(1)) : details.submit(() => create.attempt())
      }
      toolbar={<Stepper label={t("support.new")} steps={t("support.steps")} current={step} />}
      footer={
        <>
          {step > 0 ? <BackButton onClick={() => setStep(0)} /> : <DialogCancel />}
          <Button type="submit" variant="primary" disabled={upload.pending}>
            {t(step === 0 ? "common.next" : "common.send")}
          </Button>
        </>
      }
    >
      {step === 0 ? (
        <>
          <TextInput label={t("support.subject")} required {...topic.field("subject")} />
          <CustomSelect
            label={t("support.category")}
            required
            options={TICKET_CATEGORIES.map((value) => ({
              value,
              label: t(`support.categories.${value}`),
            }))}
            {...topic.field("category")}
          />
        </>
      ) : (
        <>
          <Textarea
            label={t("support.details")}
            hint={t("support.detailsHint")}
            required
            rows={6}
            {...details.field("description")}
          />
          <FileDrop
            label={t("support.files")}
            multiple
            disabled={upload.pending}
            onFiles={upload.attempt}
          >
            {t("support.filesHint", { max: MAX_ATTACHMENTS })}
          </FileDrop>
          {upload.pending && <Progress label={t("support.uploading")} value={null} />}
          {files.map((file) => (
            <p key={file.fileId} className="flex items-center justify-between gap-2 text-sm">
              {file.name}
              <IconButton
                size="sm"
                icon={X}
                label={`${t("common.remove")}: ${file.name}`}
                onClick={() => setFiles(files.filter((other) => other !== file))}
              />
            </p>
          ))}
        </>
      )}
    </Dialog>
  );
}
