/*
 * Creates a note or edits an existing one in a single form. For an edit, the note is read again
 * before the form mounts, and the form then keeps its opening values to work out what changed.
 * Submitting passes through askAndSave, which may first ask about a lost alert, and then through
 * save, which dispatches a create or an update. Success shows a toast and closes the dialog, while
 * an error stays visible inside it.
 */
import { NOTE_LIMITS, NOTE_STATUSES, type NoteView } from "@quorvex/contracts/note";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Combobox } from "@quorvex/ui/Combobox";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { notesAPI } from "../../shared/api/services/workspace.ts";
import { ReadFirst } from "../../shared/components/ReadFirst.tsx";
import { SubjectFields } from "../../shared/components/SubjectFields.tsx";
import { employeeOptions } from "../../shared/formats/employeeOptions.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useAlertQuestion } from "../../shared/hooks/useAlertQuestion.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { createNote, updateNote } from "../../shared/state/slices/notes.ts";
import { formOf, hasNoAlertLeft, type NoteForm, payloadOf } from "./noteForm.ts";
import { ReminderFields } from "./ReminderFields.tsx";
import { texts } from "./texts.ts";

interface NoteDialogProps {
  /** Without one the dialog creates a note. */
  note?: NoteView;
  onClose: () => void;
  /**
   * Called after a successful create and not after an update, before the dialog closes.
   */
  onCreated: () => void;
}

/**
 * The note passed in serves for its id. The form gets the copy that was just read, so an edit
 * doesn't start from an older one in the list. That order matters because NoteFormDialog takes its
 * opening values once, when it mounts.
 */
export function NoteDialog({ note, ...props }: NoteDialogProps) {
  const t = useT(texts);
  if (!note) return <NoteFormDialog {...props} />;
  return (
    <ReadFirst
      id={note._id}
      read={notesAPI.get}
      title={t("notesModule.createModal.editTitle")}
      onClose={props.onClose}
    >
      {(current) => <NoteFormDialog {...props} note={current} />}
    </ReadFirst>
  );
}

function NoteFormDialog({ note, onClose, onCreated }: NoteDialogProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const mayLoseAlert = useAlertQuestion();
  // The state initialiser runs once, so this stays the starting point for the whole life of the
  // dialog. Recomputing it from a changed note would shift the base that the patch and the alert
  // question compare with.
  const [opening] = useState(() => formOf(note));
  // One id per opened dialog: a second try after a failed save sends the same id as the first, not
  // a new one.
  const [clientId] = useState(() => crypto.randomUUID());
  // Each rule yields false when its field is fine and the message otherwise. A title of spaces
  // counts as empty, a company is required only for the type "company", and a day only while the
  // reminder is on.
  const form = useForm(opening, (values) => ({
    title: !values.title.trim() && t("notesModule.createModal.titleRequired"),
    company: values.type === "company" && !values.company && t("subject.companyRequired"),
    day: values.hasReminder && !values.day && t("notesModule.createModal.reminder.dateRequired"),
  }));
  const { company, hasReminder } = form.values;
  // Depends on the company, so choosing another loads that company's staff. Without a company
  // there is nothing to ask for and the load is disabled.
  const staff = useLoad(() => employeesAPI.getByCompany(company), [company], {
    enabled: Boolean(company),
  });
  // The empty value comes first, so a note can concern a company without naming an employee. Until
  // the staff arrive, staff.data is undefined.
  const employees = [
    { value: "", label: t("notesModule.createModal.noEmployee") },
    ...employeeOptions(staff.data?.data, form.values.employee),
  ];

  const save = useAction(
    async (values: NoteForm) => {
      const input = payloadOf(values);
      if (note) {
        // Both sides go through payloadOf, so the comparison is made between values in the shape
        // that is sent, not between raw form fields. Type, company and employee are named as one
        // group because together they describe the note's subject.
        const patch = changedValues(input, payloadOf(opening), [["type", "company", "employee"]]);
        await dispatch(updateNote({ id: note._id, patch })).unwrap();
      } else
        await dispatch(createNote({ ...input, clientId }))
          .unwrap()
          .then(onCreated);
      toast.success(t(note ? "common.saved" : "notesModule.added"));
      onClose();
    },
    { onError: "inline" },
  );

  // The question is asked only when hasNoAlertLeft holds for the new values against the opening
  // ones. Declining returns false before anything is sent.
  async function askAndSave(values: NoteForm): Promise<boolean> {
    if (hasNoAlertLeft(values, opening) && !(await mayLoseAlert())) return false;
    return save.attempt(values);
  }

  function chooseCompany(id: string): void {
    // An employee belongs to the company they were picked from, so another company clears the
    // choice. Picking the same company again keeps it.
    if (id !== company) form.set("employee", "");
    form.set("company", id);
  }

  return (
    <Dialog
      title={t(note ? "notesModule.createModal.editTitle" : "notesModule.createModal.newTitle")}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(askAndSave)}
      submitLabel={t("common.save")}
    >
      <FormError>{serverErrorText(save.error, t)}</FormError>
      <TextInput
        label={t("notesModule.createModal.title")}
        required
        maxLength={NOTE_LIMITS.title}
        {...form.field("title")}
      />
      <Textarea
        label={t("notesModule.createModal.description")}
        rows={4}
        maxLength={NOTE_LIMITS.description}
        {...form.field("description")}
      />
      <RadioGroup
        label={t("notesModule.createModal.status.label")}
        layout="row"
        options={NOTE_STATUSES.map((value) => ({
          value,
          label: t(`notesModule.createModal.status.${value}`),
        }))}
        {...form.field("status")}
      />
      <SubjectFields
        template={form.field("type")}
        company={{ ...form.field("company"), onChange: chooseCompany }}
        current={note?.company}
      >
        <Combobox
          label={t("notesModule.createModal.employee")}
          disabled={!company}
          options={employees}
          {...form.field("employee")}
        />
      </SubjectFields>
      <Checkbox
        label={t("notesModule.createModal.reminder.enable")}
        {...form.flag("hasReminder")}
      />
      {hasReminder && <ReminderFields form={form} />}
    </Dialog>
  );
}
