/*
 * Creates a task or edits an existing one in a single form. A status as target opens an empty form
 * at once, while a task is first read again from the server and the form is filled from that
 * answer. On saving, the form values become a payload: a new task sends all of it, an edit sends
 * what differs from the values the form opened with. If the stored text has changed meanwhile, the
 * user is asked, and may save a copy instead. The dialog closes after a successful save, so a
 * failure leaves the typed text in place.
 */
import type { TaskChanges } from "@quorvex/contracts/api/tasks";
import type { TaskStatus, TaskView } from "@quorvex/contracts/task";
import { PRIORITIES } from "@quorvex/contracts/workspace";
import { digestOf } from "@quorvex/rules/editing/digest";
import { Banner } from "@quorvex/ui/Banner";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { tasksAPI } from "../../shared/api/services/workspace.ts";
import { ReadFirst } from "../../shared/components/ReadFirst.tsx";
import { SubjectFields } from "../../shared/components/SubjectFields.tsx";
import { saveNames } from "../../shared/editing/saveNames.ts";
import { useTextSave } from "../../shared/editing/useTextSave.tsx";
import { splitAtCommas } from "../../shared/formats/lists.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { createTask, updateTask } from "../../shared/state/slices/tasks.ts";
import { assigneeMention, hasTag, insertTag } from "./mentions.ts";
import { texts } from "./texts.ts";
import { usePeopleList } from "./usePeopleList.tsx";

/**
 * Fields hold plain strings, so nulls become "" and lists become text: the tags tax and phone read
 * "tax, phone", and a due date of "2030-05-01T00:00:00Z" is cut to "2030-05-01". The space after
 * the assignee's name matters: it ends the mention, so `assigneeMention` finds nothing open in the
 * initial text.
 */
function formOf(task?: TaskView) {
  return {
    template: task?.template ?? "default",
    title: task?.title ?? "",
    description: task?.description ?? "",
    priority: task?.priority ?? "medium",
    dueDate: task?.dueDate?.slice(0, 10) ?? "",
    tags: task?.tags.join(", ") ?? "",
    company: task?.company?._id ?? "",
    assignee: task?.assignee ?? null,
    assigneeText: task?.assignee ? `@${task.assignee.userName} ` : "",
  };
}

type TaskForm = ReturnType<typeof formOf>;

/**
 * Runs on both the current and the opening values against the same task, so the two results can be
 * compared key by key. An employee survives only while the company stays the same; another
 * company, or none, resets it to null.
 */
function payloadOf(form: TaskForm, task: TaskView | undefined) {
  const { template, title, description, priority, assignee } = form;
  // A company picked before the template was switched away stays in the form but is not sent.
  const company = template === "company" ? form.company : null;
  return {
    template,
    title,
    description,
    priority,
    company,
    dueDate: form.dueDate || null,
    tags: splitAtCommas(form.tags),
    // An unchanged assignee is left out: they may have left the team since, and could no longer be assigned.
    ...((!task || assignee?.userId !== task.assignee?.userId) && { assignee }),
    employee: task?.company?._id === company ? (task.employee?._id ?? null) : null,
  } satisfies TaskChanges;
}

interface TaskDialogProps {
  /** The task to edit, or the column to create one in. */
  target: TaskView | TaskStatus;
  /** A colleague has deleted the task while the dialog was open. */
  isGone?: boolean;
  /**
   * Called after a successful save or copy as well as when the user dismisses the dialog.
   */
  onClose: () => void;
}

export function TaskDialog(props: TaskDialogProps) {
  const t = useT(texts);
  const { target, onClose } = props;
  // A string is a status, so there is no stored task to read. Past this line `target` is a task.
  if (typeof target === "string") return <TaskFormDialog {...props} />;
  return (
    <ReadFirst
      id={target._id}
      read={tasksAPI.get}
      title={t("tasks.addModal.editTitle")}
      onClose={onClose}
    >
      {(task) => <TaskFormDialog {...props} target={task} />}
    </ReadFirst>
  );
}

function TaskFormDialog({ target, isGone = false, onClose }: TaskDialogProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const people = useAppSelector((state) => state.tasks.assignableUsers);
  const task = typeof target === "string" ? undefined : target;
  // The initializer runs once per mount. These values are the baseline for finding changes, so
  // they must not follow a later `task` prop, or a colleague's edit would look like the user's
  // own.
  const [opening] = useState(() => formOf(task));
  // Kept in state so that a second attempt after a failed save sends the same id instead of a new
  // one.
  const [clientId] = useState(() => crypto.randomUUID());
  // The copy is a different task from the one being edited or created, so it has an id of its own.
  const [copyId] = useState(() => crypto.randomUUID());
  const form = useForm(opening, (values) => ({
    title: !values.title.trim() && t("tasks.addModal.titleRequired"),
    company: values.template === "company" && !values.company && t("subject.companyRequired"),
    assigneeText:
      Boolean(values.assigneeText.trim()) &&
      !values.assignee &&
      t("tasks.addModal.assigneeUnknown"),
  }));
  const { assignee, assigneeText } = form.values;

  const picker = usePeopleList(people, ({ userId, userType, userName }, mention) => {
    form.set("assignee", { userId, userType, userName });
    form.set("assigneeText", insertTag(assigneeText, mention, userName));
  });
  function typeAssignee(text: string): void {
    form.set("assigneeText", text);
    if (!hasTag(text, assignee?.userName ?? "", people)) form.set("assignee", null);
    picker.show(assigneeMention(text));
  }

  // Sends the changed values of an edit. Template, company and employee are compared as one group
  // because they depend on one another: the company is null unless the template is "company", and
  // the employee belongs to the company.
  async function update(stored: TaskView, values: TaskForm, replacesAnyText: boolean) {
    const patch = changedValues(payloadOf(values, stored), payloadOf(opening, stored), [
      ["template", "company", "employee"],
    ]);
    // The digest stands for the description as it was loaded, which lets a change made by someone
    // else since then be noticed. It is left undefined once the user has agreed to replace
    // whatever is there.
    const descriptionDigest = replacesAnyText ? undefined : digestOf(opening.description);
    // Tags are saved through `saveNames`, which supplies the final `tags` and `loadedDigest`;
    // spread after `patch`, they override its own tags. The last callback reads the stored tags
    // afresh.
    await saveNames(
      { loaded: stored.tags, mine: patch.tags, nameOf: String },
      (tags, loadedDigest) =>
        dispatch(
          updateTask({
            id: stored._id,
            patch: { ...patch, tags, loadedDigest, descriptionDigest },
          }),
        ).unwrap(),
      async () => (await tasksAPI.get(stored._id)).data.tags,
    );
  }

  const save = useTextSave<TaskForm>(
    {
      // A dispatched thunk resolves even when it fails. `unwrap` turns the failure into a
      // rejection, so `onClose` isn't reached and the error can be shown.
      async save(values, replacesAnyText) {
        if (typeof target === "string") {
          const input = { ...payloadOf(values, task), status: target, clientId };
          await dispatch(createTask(input)).unwrap();
        } else await update(target, values, replacesAnyText);
        onClose();
      },
      // Saves the user's version as a separate task and leaves the stored one alone. `payloadOf`
      // omits an unchanged assignee, so it is added here explicitly; otherwise the copy would lose
      // it. The original's status is carried over.
      async copy(values) {
        const title = t("changedText.copyTitle", { title: values.title.trim() });
        const input = { ...payloadOf(values, task), title, assignee: values.assignee };
        await dispatch(createTask({ ...input, status: task?.status, clientId: copyId })).unwrap();
        onClose();
      },
    },
    { isInline: true },
  );

  // In the assignee field the order of the props matters: `onChange` comes last, so typing goes
  // through `typeAssignee` and not straight into the form value. `isGone` adds a warning but
  // leaves the fields as they are.
  return (
    <Dialog
      title={t(task ? "tasks.addModal.editTitle" : "tasks.addModal.newTitle")}
      description={t(`tasks.status.${typeof target === "string" ? target : target.status}`)}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(save.attempt)}
      submitLabel={t("common.save")}
    >
      {isGone && <Banner tone="warning">{t("tasks.gone")}</Banner>}
      <FormError>{serverErrorText(save.error, t)}</FormError>
      <TextInput label={t("tasks.addModal.title")} required {...form.field("title")} />
      <Textarea label={t("tasks.addModal.description")} rows={3} {...form.field("description")} />
      <TextInput
        label={t("tasks.addModal.assignee")}
        hint={t("tasks.addModal.assigneeHint")}
        autoComplete="off"
        {...form.field("assigneeText")}
        {...picker.fieldProps}
        onChange={typeAssignee}
      />
      {picker.list}
      <FormGrid>
        <CustomSelect
          label={t("tasks.addModal.priority")}
          options={PRIORITIES.map((value) => ({ value, label: t(`tasks.priority.${value}`) }))}
          {...form.field("priority")}
        />
        <DateInput label={t("tasks.addModal.dueDate")} {...form.field("dueDate")} />
      </FormGrid>
      <TextInput
        label={t("tasks.addModal.tags")}
        hint={t("tasks.addModal.tagsHint")}
        {...form.field("tags")}
      />
      <SubjectFields
        template={form.field("template")}
        company={form.field("company")}
        current={task?.company}
      />
      {save.question}
    </Dialog>
  );
}
