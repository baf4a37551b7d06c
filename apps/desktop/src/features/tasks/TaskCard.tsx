/*
 * Draws one task as a card that can be dragged, with a menu, badges and a comment button. The card
 * changes nothing itself: it reports to its parent through TaskActions, passing the task's id. A
 * drag carries that same id in its data, for whatever the card is dropped on. The due date badge
 * works out on each render whether the task is overdue.
 */
import { TASK_STATUSES, type TaskStatus, type TaskView } from "@quorvex/contracts/task";
import { ukToday } from "@quorvex/rules/calendar/days";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Menu, MenuGroup, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import type { VisibleItem } from "@quorvex/ui/useVisibleItems.ts";
import { Building2, MessageSquare, Pencil, Trash2 } from "lucide-react";
import { PersonAvatar } from "../../shared/components/PersonAvatar.tsx";
import { formatDate } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** The drag data's type. Browsers lower-case it. */
export const DRAGGED_TASK = "taskid";

/**
 * What a card asks of its parent. Ids are passed and not tasks, so the parent can look up the
 * current task when it acts.
 */
export interface TaskActions {
  /**
   * One callback for the three dialogs: edit and delete come from the menu, comments from the
   * button at the foot.
   */
  open: (dialog: "edit" | "comments" | "delete", taskId: string) => void;
  /**
   * Called with a status other than the task's present one, as the menu leaves that one out.
   */
  move: (taskId: string, status: TaskStatus) => void;
}

const PRIORITY_TONES = { low: "neutral", medium: "info", high: "danger" } as const;

/**
 * Renders nothing for a task without a due date.
 */
function DueDate({ task: { dueDate, status } }: { task: TaskView }) {
  const t = useT(texts);
  if (!dueDate) return null;
  // Only unfinished work, to do or in progress, can be overdue. The first ten characters are the
  // year, month and day, which sort as text in date order. A task due on 2030-05-10 is not overdue
  // on that day, as the two are equal, but is on 2030-05-11.
  const isOverdue =
    (status === "todo" || status === "inProgress") && dueDate.slice(0, 10) < ukToday();
  return (
    <Badge tone={isOverdue ? "warning" : "neutral"}>
      {t(isOverdue ? "tasks.card.overdue" : "tasks.card.due", { date: formatDate(dueDate) })}
    </Badge>
  );
}

interface TaskCardProps {
  task: TaskView;
  actions: TaskActions;
  /** For its place in the list. */
  item: VisibleItem["props"];
}

/**
 * The props in item are spread first, so the card's own draggable, label, drag handler and class
 * win over any of the same name. Repeated tags are shown once, which also keeps their React keys
 * unique. A task without an assignee has no avatar, and an assignee without a name gets one made
 * from an empty name.
 */
export function TaskCard({ task, actions, item }: TaskCardProps) {
  const t = useT(texts);
  const { _id, title, description, company, assignee, cancelReason } = task;
  // The count is used when the task has one, even 0; otherwise the comments held in the task are
  // counted. The held ones can be fewer than the total: with a count of 12 and 3 held, the card
  // shows 12.
  const commentCount = task.commentCount ?? task.comments.length;
  // The button shows a bare number, so this text tells screen readers what is being counted.
  const commentsLabel = t("tasks.card.comments", { count: commentCount });
  return (
    // eslint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the menu's "Move to" is the keyboard's way
    <li
      {...item}
      draggable
      aria-label={title}
      onDragStart={({ dataTransfer }) => dataTransfer.setData(DRAGGED_TASK, _id)}
      className="flex cursor-grab flex-col gap-2 rounded-lg border bg-surface p-3 shadow-card"
    >
      <div className="flex items-start gap-1">
        <h3 className="min-w-0 grow pt-1 text-sm font-semibold wrap-break-word">{title}</h3>
        <Menu label={t("tasks.card.actions", { title })}>
          <MenuItem icon={Pencil} onClick={() => actions.open("edit", _id)}>
            {t("common.edit")}
          </MenuItem>
          <MenuGroup label={t("tasks.card.moveTo")}>
            {TASK_STATUSES.filter((status) => status !== task.status).map((status) => (
              <MenuItem key={status} onClick={() => actions.move(_id, status)}>
                {t(`tasks.status.${status}`)}
              </MenuItem>
            ))}
          </MenuGroup>
          <MenuSeparator />
          <MenuItem danger icon={Trash2} onClick={() => actions.open("delete", _id)}>
            {t("common.delete")}
          </MenuItem>
        </Menu>
      </div>
      {description && (
        <p className="line-clamp-3 text-xs text-muted wrap-break-word">{description}</p>
      )}
      {company && (
        <p className="flex items-center gap-1.5 text-xs">
          <Building2 className="size-3.5 shrink-0 text-subtle" />
          <span className="truncate">{company.companyName}</span>
        </p>
      )}
      {cancelReason && (
        <p className="text-xs text-muted wrap-break-word">
          {t("tasks.card.reason", { reason: cancelReason })}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-1.5 text-xs text-muted">
        <Badge dot tone={PRIORITY_TONES[task.priority]}>
          {t(`tasks.priority.${task.priority}`)}
        </Badge>
        <DueDate task={task} />
        {[...new Set(task.tags)].map((tag) => (
          <span key={tag} className="truncate">
            #{tag}
          </span>
        ))}
      </div>
      <div className="flex items-center gap-2 border-t pt-2 text-xs">
        {assignee && <PersonAvatar size="sm" id={assignee.userId} name={assignee.userName ?? ""} />}
        <span className="grow truncate">{assignee?.userName}</span>
        <Button
          size="sm"
          variant="ghost"
          icon={MessageSquare}
          aria-label={commentsLabel}
          onClick={() => actions.open("comments", _id)}
        >
          {commentCount}
        </Button>
      </div>
    </li>
  );
}
