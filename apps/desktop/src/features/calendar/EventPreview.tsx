/*
 * Shows one event read-only, with its facts and notes, and leads on to the other dialogs. Editing,
 * adding a note and deleting the event are handed to the parent through onOpen with the kind of
 * dialog wanted. Deleting a note is the one change made here: it asks for confirmation and then
 * dispatches to the events slice. The notes shown come straight from the event prop, with no local
 * copy, so a removed note disappears when the parent passes the updated event.
 */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import { Button, IconButton } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog } from "@quorvex/ui/Dialog";
import { NotebookPen, Pencil, Trash2 } from "lucide-react";
import { formatDateTime, formatLongDate } from "../../shared/formats/dates.ts";
import { localDay, localTime } from "../../shared/formats/localTime.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useActiveUserId, useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { deleteEventNote } from "../../shared/state/slices/events.ts";
import type { EventDialogKind } from "./EventBlock.tsx";
import { reminderOf, reminderText } from "./eventForm.ts";
import { texts } from "./texts.ts";

interface EventPreviewProps {
  event: EventView;
  /**
   * Takes no event id, unlike the open action of the views, because the preview concerns a single
   * event that the parent already knows.
   */
  onOpen: (kind: EventDialogKind) => void;
  onClose: () => void;
}

export function EventPreview({ event, onOpen, onClose }: EventPreviewProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const confirm = useConfirm();
  // Both decide which notes get a delete button: a user of type team sees it on the notes they
  // wrote, and a user of another type sees it on all of them.
  const [userId, user] = [useActiveUserId(), useUser()];
  const { startDate, company, attendees, notes } = event;
  // Takes the note's id as its argument, so a single action serves the whole list of notes.
  const removeNote = useAction(async (noteId: string) => {
    const question = {
      title: t("calendar.modal.deleteNoteTitle"),
      message: t("common.confirmDeleteMessage"),
    };
    // Waits for the answer before anything is sent; a refusal ends the action with the note still
    // in place.
    if (!(await confirm({ ...question, confirmLabel: t("common.delete"), danger: true }))) return;
    // Unwrap turns a rejected thunk into a thrown error, so the failure reaches useAction instead
    // of being lost in the dispatch result.
    await dispatch(deleteEventNote({ eventId: event._id, noteId })).unwrap();
  });
  // Type, priority and reminder are present for any event. The company and the attendees become
  // false when there is nothing to show, which keeps an empty label out of the list. The attendees
  // are joined into one line by name.
  const facts = [
    { label: t("calendar.modal.type"), value: t(`calendar.type.${event.type}`) },
    { label: t("calendar.modal.priority"), value: t(`calendar.priority.${event.priority}`) },
    { label: t("calendar.modal.reminder"), value: reminderText(reminderOf(event), t) },
    company !== null && { label: t("subject.companyLabel"), value: company.companyName },
    attendees.length > 0 && {
      label: t("calendar.modal.attendees"),
      value: attendees.map(({ userName }) => userName).join(", "),
    },
  ];

  // The description under the title is the local day and time of the start, so it follows the
  // reader's clock and not the stored UTC text.
  return (
    <Dialog
      title={event.title}
      description={`${formatLongDate(localDay(startDate), t.language)}, ${localTime(startDate)}`}
      onClose={onClose}
      footer={
        <>
          <Button
            className="mr-auto"
            variant="ghost"
            icon={Trash2}
            onClick={() => onOpen("delete")}
          >
            {t("common.delete")}
          </Button>
          <Button icon={NotebookPen} onClick={() => onOpen("note")}>
            {t("calendar.addNote")}
          </Button>
          <Button variant="primary" icon={Pencil} onClick={() => onOpen("edit")}>
            {t("common.edit")}
          </Button>
        </>
      }
    >
      {event.description && (
        <p className="whitespace-pre-line wrap-break-word">{event.description}</p>
      )}
      <DescriptionList columns={3} items={facts} />
      {notes.length > 0 && (
        <ul aria-label={t("calendar.modal.notes")} className="flex flex-col gap-2">
          {notes.map(({ _id, note, authorId, authorName, createdAt }) => (
            <li key={_id} className="flex items-start gap-2 rounded-lg bg-sunken px-4 py-3">
              <p className="min-w-0 grow whitespace-pre-line wrap-break-word">
                {note}
                <span className="block text-xs text-muted">
                  {authorName} · {formatDateTime(createdAt)}
                </span>
              </p>
              {(authorId === userId || user?.type !== "team") && (
                <IconButton
                  size="sm"
                  variant="ghost"
                  icon={Trash2}
                  label={t("calendar.modal.deleteNote")}
                  onClick={() => removeNote.attempt(_id)}
                />
              )}
            </li>
          ))}
        </ul>
      )}
    </Dialog>
  );
}
