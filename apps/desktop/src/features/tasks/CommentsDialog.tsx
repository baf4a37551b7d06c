/*
 * Shows all comments of a task and lets the user add one that mentions colleagues, or delete one.
 * The comments are read from the server for this dialog, while adding and deleting go through the
 * store. The text being written and the list of mentioned people are separate states that must
 * agree: picking a person changes both, and typing removes people whose tag has gone from the
 * text. A sent comment closes the dialog; a failed one stays with its error.
 */
import type { AssignablePerson, TaskCommentView, TaskView } from "@quorvex/contracts/task";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Button, IconButton } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { tasksAPI } from "../../shared/api/services/workspace.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSendId } from "../../shared/hooks/useSendId.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useActiveUserId, useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { addTaskComment, deleteTaskComment } from "../../shared/state/slices/tasks.ts";
import { commentMention, hasTag, insertTag } from "./mentions.ts";
import { texts } from "./texts.ts";
import { usePeopleList } from "./usePeopleList.tsx";

/**
 * One comment with its mentions. The delete button is offered to the comment's author and to users
 * whose type is not team.
 */
function Comment({ taskId, comment }: { taskId: string; comment: TaskCommentView }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const confirm = useConfirm();
  const [userId, user] = [useActiveUserId(), useUser()];
  const remove = useAction(async () => {
    const question = {
      title: t("tasks.comments.deleteTitle"),
      message: t("common.confirmDeleteMessage"),
    };
    // A declined question ends here without a request.
    if (!(await confirm({ ...question, confirmLabel: t("common.delete"), danger: true }))) return;
    // unwrap turns a refused deletion into a thrown error, which useAction then gets to handle.
    await dispatch(deleteTaskComment({ id: taskId, commentId: comment._id })).unwrap();
  });
  return (
    <li className="flex flex-col gap-1 rounded-lg bg-sunken px-4 py-3">
      <div className="flex items-start gap-2">
        <p className="min-w-0 grow whitespace-pre-line wrap-break-word">{comment.text}</p>
        <div className="flex flex-wrap justify-end gap-1">
          {comment.mentions.map(({ _id, userName }) => (
            <Badge key={_id} tone="info">
              {userName}
            </Badge>
          ))}
        </div>
      </div>
      <div className="flex min-h-7 items-center justify-between text-xs text-muted">
        {comment.authorName ?? "—"} · {formatDateTime(comment.createdAt)}
        {(comment.authorId === userId || user?.type !== "team") && (
          <IconButton
            size="sm"
            variant="ghost"
            icon={Trash2}
            label={t("tasks.comments.delete")}
            onClick={() => remove.attempt()}
          />
        )}
      </div>
    </li>
  );
}

interface CommentsDialogProps {
  task: TaskView;
  /** A colleague has deleted the task while the dialog was open. */
  isGone: boolean;
  /**
   * Called when the user closes the dialog and also after a comment has been accepted.
   */
  onClose: () => void;
}

export function CommentsDialog({ task, isGone, onClose }: CommentsDialogProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const people = useAppSelector((state) => state.tasks.assignableUsers);
  // The board has only the latest comments. A change of the task reads them again.
  const whole = useLoad(() => tasksAPI.get(task._id), [task._id], { view: task.updatedAt });
  // A count of 0 shows the empty text at once, without waiting for the load. Otherwise this is
  // undefined until the load has data, which is different from an empty list.
  const comments = task.commentCount === 0 ? [] : whole.data?.data.comments;
  // The people picked so far. The text holds only their names as tags, so the ids and types that
  // are sent must be kept here.
  const [mentioned, setMentioned] = useState<AssignablePerson[]>([]);
  const form = useForm({ text: "" }, ({ text }) => ({
    text: !text.trim() && t("tasks.comments.required"),
  }));

  // Runs when a person is picked from the suggestions: the tag goes into the text in place of the
  // mention being typed, and the person joins the list.
  const picker = usePeopleList(people, (person, mention) => {
    form.set("text", insertTag(form.values.text, mention, person.userName));
    // The person is taken out before being added, so picking the same one twice leaves a single
    // entry, now at the end.
    setMentioned([...mentioned.filter(({ userId }) => userId !== person.userId), person]);
  });
  // Handles typing in place of the form's own handler. Someone whose tag is deleted or broken by
  // an edit is no longer mentioned; typing a name by hand adds nobody, since only the picker adds
  // people.
  function type(text: string): void {
    form.set("text", text);
    setMentioned(mentioned.filter(({ userName }) => hasTag(text, userName, people)));
  }

  const clientId = useSendId(form.values.text);
  const send = useAction(
    async ({ text }: { text: string }) => {
      // Copies just the three fields a mention consists of, so nothing else known about a person
      // goes with the comment.
      const mentions = mentioned.map(({ userId, userType, userName }) => ({
        userId,
        userType,
        userName,
      }));
      await dispatch(addTaskComment({ taskId: task._id, text, mentions, clientId })).unwrap();
      // Not reached when the send fails: unwrap throws, the dialog stays open with the text, and
      // the error appears above the field.
      onClose();
    },
    { onError: "inline" },
  );

  // The order of the props on the text area matters: onChange and onInput come after the two
  // spreads and so win over handlers of the same name in them. onChange stores the text, while
  // onInput also needs the caret position, to tell whether a mention is being typed there and
  // which suggestions to show.
  return (
    <Dialog
      title={t("tasks.comments.title")}
      description={task.title}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(send.attempt)}
      footer={
        <>
          <DialogCancel>{t("common.close")}</DialogCancel>
          <Button type="submit" variant="primary">
            {t("tasks.comments.send")}
          </Button>
        </>
      }
    >
      {isGone && <Banner tone="warning">{t("tasks.gone")}</Banner>}
      <DataView
        data={comments}
        error={serverErrorText(whole.error, t)}
        onRetry={whole.reload}
        empty={<p className="text-muted">{t("tasks.comments.none")}</p>}
      >
        {(items) => (
          <ul className="flex flex-col gap-2">
            {items.map((comment) => (
              <Comment key={comment._id} taskId={task._id} comment={comment} />
            ))}
          </ul>
        )}
      </DataView>
      <FormError>{serverErrorText(send.error, t)}</FormError>
      <Textarea
        label={t("tasks.comments.label")}
        hint={t("tasks.comments.hint")}
        rows={3}
        {...form.field("text")}
        {...picker.fieldProps}
        onChange={type}
        onInput={({ currentTarget: { value, selectionStart } }) =>
          picker.show(commentMention(value, selectionStart, people))
        }
      />
      {picker.list}
    </Dialog>
  );
}
