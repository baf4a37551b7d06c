/*
 * Draws an event as a draggable button with a context menu, and defines the contract through which
 * the calendar's views talk to the page. The block keeps just its dragged state; selecting,
 * opening and moving go up through the actions object. A drag carries the event's id under a
 * shared data type, and the views' drop zones listen for that type and call move with the id they
 * get.
 */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import type { Day } from "@quorvex/contracts/payPeriod";
import { cn } from "@quorvex/ui/cn.ts";
import { ContextMenu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { NotebookPen, Pencil, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** The drag data's type. Browsers lower-case it. */
export const DRAGGED_EVENT = "eventid";

export type EventDialogKind = "preview" | "edit" | "note" | "delete";

/** What the views can ask of the page. */
export interface CalendarActions {
  /**
   * Null matches no event id, so no block is drawn as selected.
   */
  selectedEventId: string | null;
  selectEvent: (event: EventView) => void;
  selectDay: (day: Day) => void;
  open: (kind: EventDialogKind, eventId: string) => void;
  /**
   * Takes a full instant, while move takes a day and minutes apart so that the time of day can be
   * left out.
   */
  add: (start: Date) => void;
  /** Without `minutes` the event keeps its time of day. */
  move: (eventId: string, day: Day, minutes?: number) => void;
}

/**
 * Any type other than a meeting gets the orange hue. The block's border and background make the
 * same choice, so both places have to change together when a type is added.
 */
export function TypeDot({ type }: Pick<EventView, "type">) {
  return (
    <span
      className={cn(
        "size-2 shrink-0 rounded-full",
        type === "meeting" ? "bg-hue-cyan" : "bg-hue-orange",
      )}
    />
  );
}

interface EventBlockProps {
  event: EventView;
  actions: CalendarActions;
  /** Follows the title. */
  children?: ReactNode;
  /** Gives a long title a second line. */
  wraps?: boolean;
  className?: string;
}

/** A click selects the event, a double click or Enter opens it, and a right click shows its menu. */
export function EventBlock({ event, actions, children, wraps, className }: EventBlockProps) {
  const t = useT(texts);
  const [isDragged, setIsDragged] = useState(false);
  const { _id, title, type } = event;
  const isSelected = actions.selectedEventId === _id;
  // A click made with the keyboard reports a detail of 0, which is how Enter opens the preview; a
  // mouse click reports 1 or more and selects. A double click fires its single clicks first, so
  // the event is already selected when the preview opens.
  const block = (
    <button
      type="button"
      draggable
      title={title}
      aria-pressed={isSelected}
      onClick={({ detail }) =>
        detail === 0 ? actions.open("preview", _id) : actions.selectEvent(event)
      }
      onDoubleClick={() => actions.open("preview", _id)}
      onDragStart={({ dataTransfer }) => {
        // The id is all a drop zone receives, and it must be set here because drag data can be
        // written just while the drag starts.
        dataTransfer.setData(DRAGGED_EVENT, _id);
        setIsDragged(true);
      }}
      onDragEnd={() => setIsDragged(false)}
      className={cn(
        "pointer-events-auto flex min-w-0 cursor-grab flex-col justify-center overflow-hidden rounded-md border px-1.5 text-left text-xs",
        type === "meeting"
          ? "border-hue-cyan/30 bg-hue-cyan/15"
          : "border-hue-orange/30 bg-hue-orange/15",
        isSelected && "ring-2 ring-accent",
        isDragged && "opacity-40",
        className,
      )}
    >
      <span className="flex w-full items-center gap-1.5 font-medium">
        <TypeDot type={type} />
        <span className={wraps ? "line-clamp-2 wrap-break-word" : "truncate"}>{title}</span>
      </span>
      {children}
    </button>
  );
  return (
    <ContextMenu trigger={block}>
      <MenuItem icon={Pencil} onClick={() => actions.open("edit", _id)}>
        {t("common.edit")}
      </MenuItem>
      <MenuItem icon={NotebookPen} onClick={() => actions.open("note", _id)}>
        {t("calendar.addNote")}
      </MenuItem>
      <MenuSeparator />
      <MenuItem danger icon={Trash2} onClick={() => actions.open("delete", _id)}>
        {t("common.delete")}
      </MenuItem>
    </ContextMenu>
  );
}
