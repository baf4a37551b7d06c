import { EVENT_LIMITS, type EventView } from "@quorvex/contracts/calendarEvent";
import { Dialog } from "@quorvex/ui/Dialog";
import { Textarea } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { addEventNote } from "../../shared/state/slices/events.ts";
import { texts } from "./texts.ts";

export function AddNoteModal({ event, onClose }: { event: EventView; onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const form = useForm({ note: "" }, ({ note }) => ({
    note: !note.trim() && t("calendar.modal.noteRequired"),
  }));
  const save = useAction(async ({ note }: { note: string }) => {
    await dispatch(addEventNote({ eventId: event._id, note })).unwrap();
    onClose();
  });
  return (
    <Dialog
      size="sm"
      title={t("calendar.modal.addNoteTitle")}
      description={t("calendar.modal.addNoteSubtitle", { eventTitle: event.title })}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(save.attempt)}
      submitLabel={t("common.save")}
    >
      <Textarea
        hideLabel
        label={t("calendar.modal.note")}
        placeholder={t("calendar.modal.notePlaceholder")}
        rows={5}
        maxLength={EVENT_LIMITS.note}
        {...form.field("note")}
      />
    </Dialog>
  );
}
