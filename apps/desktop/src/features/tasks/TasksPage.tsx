/*
 * Shows the task board and owns everything its parts share: the search text, how many finished
 * tasks to load, and which dialog is open. The cards come from the store, narrowed by the search
 * and split by status, while the unread counts come from the result of loading the board. Cards
 * and columns report back through one `actions` object, which opens a dialog or changes a status
 * on the server. Live updates reload the board, and an open dialog follows its task even when that
 * leaves the board.
 */
import { TASK_STATUSES, type TaskStatus, type TaskView } from "@quorvex/contracts/task";
import { Button } from "@quorvex/ui/Button";
import { DataView } from "@quorvex/ui/DataView";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { SearchInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { tasksAPI } from "../../shared/api/services/workspace.ts";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useOpenNew } from "../../shared/hooks/useOpenNew.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useLiveReload } from "../../shared/realtime/useLive.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  changeTaskStatus,
  deleteTask,
  fetchAssignableUsers,
  fetchBoard,
} from "../../shared/state/slices/tasks.ts";
import { CommentsDialog } from "./CommentsDialog.tsx";
import type { TaskActions } from "./TaskCard.tsx";
import { TaskColumn } from "./TaskColumn.tsx";
import { TaskDialog } from "./TaskDialog.tsx";
import { texts } from "./texts.ts";
import { useTaskSearch } from "./useTaskSearch.ts";

/**
 * Both the first limit and the amount added by "show older". With 200 finished tasks, 50 are
 * loaded and 150 are unread; one click raises the limit to 100 and leaves 100.
 */
const FINISHED_TASKS_STEP = 50;

type OpenDialog = {
  kind: "edit" | "comments" | "delete" | "cancel";
  /** As it was when the dialog opened: a colleague can delete it meanwhile. */
  task: TaskView;
};

function TaskDialogs({
  kind,
  task,
  isGone,
  onClose,
}: OpenDialog & { isGone: boolean; onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const id = task._id;
  // `finally` closes the dialog whether or not the deletion succeeds, and still passes a failure
  // on to `useAction`.
  const remove = useAction((reason: string) =>
    dispatch(deleteTask({ id, reason })).unwrap().finally(onClose),
  );
  // Closes only after success, so the dialog and the reason typed in it stay when the request
  // fails.
  const cancel = useAction(async (cancelReason: string) => {
    await dispatch(changeTaskStatus({ id, status: "canceled", cancelReason })).unwrap();
    onClose();
  });
  // Has a case for each kind in `OpenDialog`; a new kind needs one here too, or nothing is drawn
  // for it.
  switch (kind) {
    case "edit":
      return <TaskDialog target={task} isGone={isGone} onClose={onClose} />;
    case "comments":
      return <CommentsDialog task={task} isGone={isGone} onClose={onClose} />;
    case "delete":
      return (
        <ConfirmDeleteModal
          title={t("tasks.deleteConfirm.title")}
          message={t("tasks.deleteConfirm.message")}
          itemName={task.title}
          onClose={onClose}
          onConfirm={remove.attempt}
        />
      );
    case "cancel":
      // Borrows the delete modal because it hands over a reason on confirming. Nothing is deleted:
      // the task's status becomes "canceled".
      return (
        <ConfirmDeleteModal
          title={t("tasks.cancelModal.title")}
          message={t("tasks.cancelModal.message")}
          reasonPlaceholder={t("tasks.cancelModal.placeholder")}
          confirmLabel={t("tasks.cancelModal.confirm")}
          cancelLabel={t("tasks.cancelModal.keep")}
          itemName={task.title}
          onClose={onClose}
          onConfirm={cancel.attempt}
        />
      );
  }
}

export default function TasksPage() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const tasks = useAppSelector((state) => state.tasks.items);
  const [search, setSearch] = useState("");
  const [finishedLimit, setFinishedLimit] = useState(FINISHED_TASKS_STEP);
  // `useOpenNew` runs on each render, as hooks must, but `useState` takes only the first value.
  // Closing the dialog is therefore not undone by the next render.
  const [addingTo, setAddingTo] = useState<TaskStatus | null>(useOpenNew() ? "todo" : null);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);

  // The dependency list is empty, so a new limit reaches the hook through `view`. The result is
  // used for the columns' unread counts; the tasks are read from the store.
  const board = useLoad(() => dispatch(fetchBoard(finishedLimit)).unwrap(), [], {
    view: finishedLimit,
  });
  useLiveReload("task:update", board.reload);
  // `void` discards the promise, since React would otherwise take the effect's return value for a
  // cleanup function.
  useEffect(() => void dispatch(fetchAssignableUsers()), [dispatch]);

  // Looks through all loaded tasks rather than the search results, so typing a search can't make
  // the task of an open dialog seem to be missing.
  const taskOf = (id: string | undefined) => tasks.find(({ _id }) => _id === id);
  function open(kind: OpenDialog["kind"], taskId: string) {
    const task = taskOf(taskId);
    // Keeps the task itself, not just its id, so the dialog still has something to show after the
    // task has left the board.
    if (task) setDialog({ kind, task });
  }
  const actions: TaskActions = {
    open,
    // Not through `useAction`: a second card may be moved while the first is still on its way.
    move(taskId, status) {
      // Dropping a card on the column it came from sends no request.
      if (taskOf(taskId)?.status === status) return;
      // Cancelling asks for a reason first. The card stays where it is until the dialog is
      // confirmed.
      if (status === "canceled") return open("cancel", taskId);
      dispatch(changeTaskStatus({ id: taskId, status }))
        .unwrap()
        .catch((error: unknown) => toast.error(serverErrorText(error, t)));
    },
  };
  const shown = useTaskSearch(tasks, search);
  // An open dialog has three cases. If its task is still on the board, the current version is
  // passed on. If it isn't and the server answers 404, the dialog gets the copy from when it
  // opened and `isGone` is set. If the server still has the task, or hasn't answered yet, the copy
  // is used without a warning.
  const dialogTask = taskOf(dialog?.task._id);
  // An old task that a colleague finishes leaves the board too, so the server is asked.
  const missing = useLoad(() => tasksAPI.get(dialog?.task._id ?? ""), [dialog?.task._id], {
    enabled: dialog !== null && !dialogTask,
  });

  return (
    <Page width="full">
      <PageHeader
        title={t("tasks.header.title")}
        description={t("tasks.header.description")}
        actions={
          <Button variant="primary" icon={Plus} onClick={() => setAddingTo("todo")}>
            {t("tasks.header.add")}
          </Button>
        }
      />
      <SearchInput
        className="w-72"
        label={t("tasks.header.search")}
        value={search}
        onChange={setSearch}
      />
      <DataView data={board.data} error={serverErrorText(board.error, t)} onRetry={board.reload}>
        {(columns) => (
          <div className="grid gap-3 @md:grid-cols-2 @4xl:grid-cols-4">
            {TASK_STATUSES.map((status) => (
              <TaskColumn
                key={status}
                status={status}
                tasks={shown.filter((task) => task.status === status)}
                unread={columns.find((column) => column.status === status)?.unread ?? 0}
                actions={actions}
                onAdd={() => setAddingTo(status)}
                onShowOlder={() => setFinishedLimit(finishedLimit + FINISHED_TASKS_STEP)}
              />
            ))}
          </div>
        )}
      </DataView>
      {addingTo && <TaskDialog target={addingTo} onClose={() => setAddingTo(null)} />}
      {dialog && (
        <TaskDialogs
          kind={dialog.kind}
          task={dialogTask ?? dialog.task}
          isGone={!dialogTask && missing.error?.statusCode === 404}
          onClose={() => setDialog(null)}
        />
      )}
    </Page>
  );
}
