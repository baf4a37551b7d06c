/*
 * Draws the month as a grid of seven columns, with a cell for each day it is given. The events are
 * grouped by day once and each cell receives its own share. Cells and the events in them are both
 * drop zones: a drop on a cell changes the day and keeps the time, while a drop on an event also
 * sets the time. The props type and the day number button are shared with the other calendar
 * views.
 */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import type { Day } from "@quorvex/contracts/payPeriod";
import { cn } from "@quorvex/ui/cn.ts";
import { useMemo } from "react";
import { formatLongDate } from "../../shared/formats/dates.ts";
import { localDay, localMinutes } from "../../shared/formats/localTime.ts";
import { useDropZone } from "../../shared/hooks/useDropZone.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AddButton } from "./AddButton.tsx";
import { type CalendarActions, DRAGGED_EVENT, EventBlock } from "./EventBlock.tsx";
import { eventsByDay, instantAt } from "./layout.ts";
import { texts } from "./texts.ts";

/**
 * With five events in a day, three are drawn and the link below them counts the other two.
 */
const MAX_EVENTS_IN_CELL = 3;
/**
 * An event dropped on one that starts at 09:00 gets 540 + 30 = 570 minutes, which is 09:30.
 */
const MINUTES_AFTER_TARGET = 30;

export interface ViewProps {
  /**
   * Days are "YYYY-MM-DD" strings. The code relies on that form: it compares them with === and
   * cuts the month and the day number out by position.
   */
  days: readonly Day[];
  selectedDay: Day;
  events: readonly EventView[];
  actions: CalendarActions;
}

/**
 * The visible text is just the number, so the aria-label carries the full date. Number() drops the
 * leading zero: "2026-10-05" gives "05" and then 5.
 */
export function DayNumber({
  day,
  today,
  isSelected,
  actions,
}: {
  day: Day;
  today: Day;
  isSelected: boolean;
  actions: CalendarActions;
}) {
  const { language } = useT(texts);
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      aria-current={day === today ? "date" : undefined}
      aria-label={formatLongDate(day, language)}
      onClick={() => actions.selectDay(day)}
      className={cn(
        "size-6 shrink-0 rounded-full text-xs font-semibold tabular-nums",
        day === today ? "bg-accent text-white" : "hover:bg-hover",
      )}
    >
      {Number(day.slice(8))}
    </button>
  );
}

/** An event that is dropped on another one lands half an hour after it. */
function EventInCell({
  event,
  day,
  actions,
}: {
  event: EventView;
  day: Day;
  actions: CalendarActions;
}) {
  // Dropping an event on itself is ignored; without the check it would move half an hour later
  // after a short, aborted drag.
  const zone = useDropZone(DRAGGED_EVENT, (id) => {
    if (id !== event._id)
      actions.move(id, day, localMinutes(event.startDate) + MINUTES_AFTER_TARGET);
  });
  return (
    <div
      {...zone.props}
      className={cn("flex border-b-2", zone.isOver ? "border-accent" : "border-transparent")}
    >
      <EventBlock wraps event={event} actions={actions} className="min-h-6 grow py-0.5" />
    </div>
  );
}

interface DayCellProps extends Pick<ViewProps, "selectedDay" | "actions"> {
  day: Day;
  now: Date;
  ofDay: readonly EventView[];
}

function DayCell({ day, now, selectedDay, ofDay, actions }: DayCellProps) {
  const t = useT(texts);
  // No minutes are passed, so the event keeps its time of day on the new day.
  const zone = useDropZone(DRAGGED_EVENT, (id) => actions.move(id, day));
  // Compares the "YYYY-MM" parts. The month on show is taken from the selected day, so selecting a
  // day of a neighbouring month also changes which cells are dimmed.
  const isOtherMonth = day.slice(0, 7) !== selectedDay.slice(0, 7);
  // The cell's own click selects the day just when the empty area itself was hit. Clicks on an
  // event, the add button or the link bubble up with another target and are left to their own
  // handlers. The add button starts an event at the present time of day on this cell's date.
  return (
    <div
      role="presentation"
      data-day={day}
      {...zone.props}
      onClick={({ target, currentTarget }) => target === currentTarget && actions.selectDay(day)}
      className={cn(
        "group relative flex min-h-24 min-w-0 flex-col border-t border-l p-1 nth-[7n+1]:border-l-0",
        isOtherMonth && "bg-sunken text-muted",
        (zone.isOver || day === selectedDay) && "bg-accent-soft",
      )}
    >
      <DayNumber
        day={day}
        today={localDay(now)}
        isSelected={day === selectedDay}
        actions={actions}
      />
      <AddButton start={instantAt(day, localMinutes(now))} onAdd={actions.add} />
      {ofDay.slice(0, MAX_EVENTS_IN_CELL).map((event) => (
        <EventInCell key={event._id} event={event} day={day} actions={actions} />
      ))}
      {ofDay.length > MAX_EVENTS_IN_CELL && (
        <button
          type="button"
          className="link truncate px-1 text-left text-xs"
          onClick={() => actions.selectDay(day)}
        >
          {t("calendar.more", { count: ofDay.length - MAX_EVENTS_IN_CELL })}
        </button>
      )}
    </div>
  );
}

export function MonthView({ days, selectedDay, events, actions }: ViewProps) {
  const t = useT(texts);
  const now = new Date(useNow());
  // Grouping is redone when the events change, not when the clock ticks or another day is
  // selected. A day without events has no entry in the map, hence the empty list as a fallback.
  const byDay = useMemo(() => eventsByDay(events), [events]);
  return (
    <div className="grid grid-cols-7">
      {t("calendar.weekDays").map((name) => (
        <div key={name} className="bg-sunken px-2 py-2 text-xs font-semibold text-muted">
          {name}
        </div>
      ))}
      {days.map((day) => (
        <DayCell
          key={day}
          day={day}
          now={now}
          selectedDay={selectedDay}
          ofDay={byDay.get(day) ?? []}
          actions={actions}
        />
      ))}
    </div>
  );
}
