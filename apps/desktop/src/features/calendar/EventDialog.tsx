/*
 * Creates a calendar event or edits a stored one in the same form. The target decides which: a
 * Date starts a new event, an event view is edited. A submit first goes through askAndSave, which
 * may ask about a lost alert, and then through useTextSave, which runs either save or copy. An
 * edit sends the values that changed, with a digest of the description it started from, so that a
 * colleague's newer text isn't replaced unasked. When the server refuses, the dialog stays open
 * with what was typed.
 */
import { EVENT_LIMITS, EVENT_TYPES, type EventView } from "@quorvex/contracts/calendarEvent";
import type { Day } from "@quorvex/contracts/payPeriod";
import { PRIORITIES } from "@quorvex/contracts/workspace";
import { digestOf } from "@quorvex/rules/editing/digest";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { SubjectFields } from "../../shared/components/SubjectFields.tsx";
import { TimeSelect } from "../../shared/components/TimeSelect.tsx";
import { saveNames } from "../../shared/editing/saveNames.ts";
import { useTextSave } from "../../shared/editing/useTextSave.tsx";
import { useAlertQuestion } from "../../shared/hooks/useAlertQuestion.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { createEvent, fetchEvent, updateEvent } from "../../shared/state/slices/events.ts";
import {
  type EventForm,
  formOf,
  hasNoAlertLeft,
  payloadOf,
  REMINDER_CHOICES,
  reminderText,
} from "./eventForm.ts";
import { texts } from "./texts.ts";

interface EventDialogProps {
  /** The event to edit, or the start of a new one. */
  target: EventView | Date;
  onClose: () => void;
  /**
   * Gets the day the event was saved on, which may differ from the day it had before.
   */
  onSaved: (day: Day) => void;
}

export function EventDialog({ target, onClose, onSaved }: EventDialogProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const mayLoseAlert = useAlertQuestion();
  // Undefined means a new event; the title, the save path and the current company all follow from
  // it.
  const event = target instanceof Date ? undefined : target;
  // Fixed at the first render. The patch and the description's digest compare with these values,
  // so a target that is refreshed while the dialog is open must not move them.
  const [initial] = useState(() => formOf(target));
  // Kept in state so that a second attempt after a failed save sends the same id as the first,
  // instead of a new one on each render.
  const [clientId] = useState(() => crypto.randomUUID());
  // The copy needs its own id because it is a different event from the one a plain save creates.
  const [copyId] = useState(() => crypto.randomUUID());
  const form = useForm(initial, (values) => ({
    title: !values.title.trim() && t("calendar.modal.titleRequired"),
    day: !values.day && t("calendar.modal.dateRequired"),
    company: values.template === "company" && !values.company && t("subject.companyRequired"),
  }));
  // Adds the event's present reminder to the standard choices, so a value outside them can still
  // be shown and kept. The Set drops it again when it is already among the choices.
  const reminders = [...new Set([...REMINDER_CHOICES, initial.reminder])].map((value) => ({
    value,
    label: reminderText(value, t),
  }));

  // Both payloads are built against the same stored event, so the patch holds what the user
  // changed and leaves a colleague's edits to other fields alone.
  async function update(stored: EventView, values: EventForm, replacesAnyText: boolean) {
    const patch = changedValues(payloadOf(values, stored), payloadOf(initial, stored), [
      ["template", "company"],
    ]);
    // Without a digest the description is sent with no statement of which text it replaces. That
    // happens once replacesAnyText is set; otherwise the digest stands for the text the form
    // opened with.
    const descriptionDigest = replacesAnyText ? undefined : digestOf(initial.description);
    const { _id: id, attendees: loaded } = stored;
    // Attendees go through saveNames, which gets the loaded list, the user's list and a way to
    // fetch the present one. The attendees it hands back come after the spread, so they override
    // those in the patch.
    await saveNames(
      { loaded, mine: patch.attendees, nameOf: ({ userName }) => userName },
      (attendees, loadedDigest) =>
        dispatch(
          updateEvent({ id, patch: { ...patch, attendees, loadedDigest, descriptionDigest } }),
        ).unwrap(),
      async () => (await dispatch(fetchEvent(id)).unwrap()).attendees,
    );
  }

  // Runs after unwrap has let the save through. A rejected request throws before this point, so
  // the dialog doesn't close on a failure.
  function finish({ day }: EventForm) {
    onSaved(day);
    onClose();
  }

  const save = useTextSave<EventForm>(
    {
      async save(values, replacesAnyText) {
        if (event) await update(event, values, replacesAnyText);
        else await dispatch(createEvent({ ...payloadOf(values), clientId })).unwrap();
        finish(values);
      },
      // Leaves the stored event untouched and creates a second one from the form. The title and
      // the id stand after the spread so that they replace the payload's own; "Audit" becomes
      // "Audit (copy)" in English.
      async copy(values) {
        const title = t("changedText.copyTitle", { title: values.title.trim() });
        const input = { ...payloadOf(values, event), title, clientId: copyId };
        await dispatch(createEvent(input)).unwrap();
        finish(values);
      },
    },
    { isInline: true },
  );

  // The question is put just when the values leave no alert, as the && stops before it otherwise.
  // Declining returns false and nothing is sent, so the user can go back to the reminder.
  async function askAndSave(values: EventForm): Promise<boolean> {
    if (hasNoAlertLeft(values, initial, event) && !(await mayLoseAlert())) return false;
    return save.attempt(values);
  }

  return (
    <Dialog
      title={t(event ? "calendar.modal.editEvent" : "calendar.modal.newEvent")}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(askAndSave)}
      submitLabel={t("common.save")}
    >
      <FormError>{serverErrorText(save.error, t)}</FormError>
      <TextInput
        label={t("calendar.modal.title")}
        required
        maxLength={EVENT_LIMITS.title}
        {...form.field("title")}
      />
      <FormGrid>
        <DateInput label={t("calendar.modal.date")} required {...form.field("day")} />
        <TimeSelect {...form.field("time")} />
        <CustomSelect
          label={t("calendar.modal.type")}
          options={EVENT_TYPES.map((value) => ({ value, label: t(`calendar.type.${value}`) }))}
          {...form.field("type")}
        />
        <CustomSelect
          label={t("calendar.modal.priority")}
          options={PRIORITIES.map((value) => ({ value, label: t(`calendar.priority.${value}`) }))}
          {...form.field("priority")}
        />
        <CustomSelect
          label={t("calendar.modal.reminder")}
          options={reminders}
          {...form.field("reminder")}
        />
        <TextInput
          label={t("calendar.modal.attendees")}
          hint={t("calendar.modal.attendeesHint")}
          {...form.field("attendees")}
        />
      </FormGrid>
      <Textarea
        label={t("calendar.modal.description")}
        rows={3}
        maxLength={EVENT_LIMITS.description}
        {...form.field("description")}
      />
      <SubjectFields
        template={form.field("template")}
        company={form.field("company")}
        current={event?.company}
      />
      {save.question}
    </Dialog>
  );
}
