/*
 * Draws one status column of the board: a heading with a count, an add button, the cards and a
 * button for older tasks. The parent passes in tasks already picked for this status, and the
 * column keeps no list of its own. The whole section is a drop zone, so a card dropped anywhere on
 * it is handed to `actions.move` with this column's status.
 */
import type { TaskStatus, TaskView } from "@quorvex/contracts/task";
import { CountBadge, Dot } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { useVisibleItems } from "@quorvex/ui/useVisibleItems.ts";
import { Plus } from "lucide-react";
import { useDropZone } from "../../shared/hooks/useDropZone.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { DRAGGED_TASK, type TaskActions, TaskCard } from "./TaskCard.tsx";
import { texts } from "./texts.ts";

const TONES = { todo: "neutral", inProgress: "info", done: "success", canceled: "danger" } as const;

/**
 * `gapPx` repeats the `gap-2` class of the list below, which is 8px at the default root size, so
 * the two have to change together.
 */
const CARD = { itemHeightPx: 150, gapPx: 8 };

/** A large office has thousands of tasks, so only the visible cards are rendered. */
function TaskCards({ tasks, actions }: Pick<TaskColumnProps, "tasks" | "actions">) {
  const keyOf = (index: number) => tasks[index]?._id ?? "";
  const { listProps, items } = useVisibleItems({ count: tasks.length, itemKey: keyOf, ...CARD });
  return (
    <ul {...listProps} className="flex flex-col gap-2">
      {items.flatMap(({ index, props }) => {
        // An index with no task behind it yields an empty array, which `flatMap` drops, so the
        // list may briefly ask for more rows than there are.
        const task = tasks[index];
        return task ? [<TaskCard key={task._id} task={task} actions={actions} item={props} />] : [];
      })}
    </ul>
  );
}

interface TaskColumnProps {
  status: TaskStatus;
  tasks: readonly TaskView[];
  /** How many older tasks of this status haven't been read. */
  unread: number;
  actions: TaskActions;
  onAdd: () => void;
  onShowOlder: () => void;
}

/**
 * The badge adds loaded and unread tasks: 50 cards with 150 unread show 200.
 */
export function TaskColumn({
  status,
  tasks,
  unread,
  actions,
  onAdd,
  onShowOlder,
}: TaskColumnProps) {
  const t = useT(texts);
  // A card dropped back on its own column comes through here too; `move` in TasksPage ignores it.
  const zone = useDropZone(DRAGGED_TASK, (taskId) => actions.move(taskId, status));
  const column = t(`tasks.status.${status}`);
  return (
    <section
      aria-label={column}
      {...zone.props}
      className={cn(
        "flex min-h-40 min-w-0 flex-col gap-2 rounded-xl border bg-sunken p-2",
        zone.isOver && "border-accent bg-accent-soft",
      )}
    >
      <div className="flex items-center gap-2 pl-2">
        <Dot tone={TONES[status]} />
        <h2 className="text-sm font-semibold">{column}</h2>
        <CountBadge tone="neutral" count={tasks.length + unread} />
        <IconButton
          className="ml-auto"
          size="sm"
          variant="ghost"
          icon={Plus}
          label={t("tasks.column.add", { column })}
          onClick={onAdd}
        />
      </div>
      {tasks.length === 0 ? (
        <p className="py-8 text-center text-sm text-muted">{t("tasks.column.empty")}</p>
      ) : (
        <TaskCards tasks={tasks} actions={actions} />
      )}
      {unread > 0 && (
        <Button size="sm" variant="ghost" onClick={onShowOlder}>
          {t("tasks.column.older", { count: unread })}
        </Button>
      )}
    </section>
  );
}
