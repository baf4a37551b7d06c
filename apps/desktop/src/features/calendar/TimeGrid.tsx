/** The day view and the week view: the same grid with one column or seven. */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import type { Day } from "@quorvex/contracts/payPeriod";
import { Avatar } from "@quorvex/ui/Avatar";
import { cn } from "@quorvex/ui/cn.ts";
import { Scroller } from "@quorvex/ui/Scroller";
import { useEffect, useRef } from "react";
import { clockTime, localDay, localTime } from "../../shared/formats/localTime.ts";
import { useDropZone } from "../../shared/hooks/useDropZone.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AddButton } from "./AddButton.tsx";
import { type CalendarActions, DRAGGED_EVENT, EventBlock } from "./EventBlock.tsx";
import { eventsByRow, eventsOn, instantAt, MINUTES_A_DAY, weekdayOf } from "./layout.ts";
import { DayNumber, type ViewProps } from "./MonthView.tsx";
import { texts } from "./texts.ts";

const HALF_HOUR = 30;
/**
 * Half past seven, as minutes after midnight: 450.
 */
const WORKDAY_START = 7.5 * 60;
const MAX_AVATARS = 2;
/** A column of the week has no room for more events side by side. */
const MAX_IN_WEEK_ROW = 2;

/**
 * Gives the start of each row in minutes after midnight. A length of 30 gives 48 rows, 0, 30, 60
 * and so on up to 1410.
 */
const minutesEvery = (length: number): number[] =>
  Array.from({ length: MINUTES_A_DAY / length }, (_, index) => index * length);

interface SlotProps {
  day: Day;
  /**
   * Minutes after midnight at which the slot starts; a drop or a new event here gets exactly this
   * time.
   */
  minutes: number;
  heightPx: number;
  actions: CalendarActions;
}

/**
 * Unlike a month cell, a slot passes its minutes along with the day, so a drop changes the time as
 * well. While an event hovers over it, the slot shows the time it would get in place of the add
 * button. Slots that don't start on a full hour get a dotted line.
 */
function Slot({ day, minutes, heightPx, actions }: SlotProps) {
  const zone = useDropZone(DRAGGED_EVENT, (id) => actions.move(id, day, minutes));
  return (
    <div
      role="presentation"
      data-slot={`${day} ${clockTime(minutes)}`}
      {...zone.props}
      onClick={() => actions.selectDay(day)}
      style={{ height: heightPx }}
      className={cn(
        "group relative border-t",
        minutes % 60 > 0 && "border-dotted",
        zone.isOver && "bg-accent-soft",
      )}
    >
      {zone.isOver ? (
        <span className="pointer-events-none px-2 text-xs font-semibold text-accent-ink">
          {clockTime(minutes)}
        </span>
      ) : (
        <AddButton start={instantAt(day, minutes)} onAdd={actions.add} />
      )}
    </div>
  );
}

/**
 * The second line of a block, used in the day view, where blocks are tall enough for it. Two
 * avatars are shown at most; with five attendees the text after them reads +3.
 */
function Details({ event: { startDate, description, attendees } }: { event: EventView }) {
  return (
    <span className="flex w-full items-center gap-1 pl-3.5">
      <span className="grow truncate">
        {localTime(startDate)}
        {description && ` – ${description}`}
      </span>
      {attendees.slice(0, MAX_AVATARS).map(({ userName }) => (
        <span key={userName} title={userName}>
          <Avatar size="sm" name={userName} />
        </span>
      ))}
      {attendees.length > MAX_AVATARS && `+${attendees.length - MAX_AVATARS}`}
    </span>
  );
}

/** Shows the whole day in the list beside the grid. */
function MoreEvents({ count, onClick }: { count: number; onClick: () => void }) {
  // The visible text is just "+5", so the full wording goes into the title and the aria-label.
  const label = useT(texts)("calendar.more", { count });
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      onClick={onClick}
      className="link pointer-events-auto shrink-0 px-0.5 text-xs tabular-nums"
    >
      +{count}
    </button>
  );
}

/**
 * The label column and the day columns are drawn apart but span the same height, because both
 * multiply minutes by the same scale. Events lie above the slots in absolutely placed rows, so
 * their position also follows from minutes and pxPerMinute and never from the slots themselves.
 */
export function TimeGrid({
  days,
  selectedDay,
  events,
  actions,
  intervalMinutes,
}: ViewProps & { intervalMinutes: number }) {
  const t = useT(texts);
  const today = localDay(new Date(useNow()));
  const isDayView = days.length === 1;
  // Half an hour is 60 px high in the day view and 30 px in the week view.
  const pxPerMinute = isDayView ? 2 : 1;
  // The chosen row length sets the labels just in the day view; the week is labelled by the half
  // hour. Events are grouped by intervalMinutes in both.
  const labelMinutes = isDayView ? intervalMinutes : HALF_HOUR;
  // Drop targets stay at half an hour even when the labels are an hour apart, so an event can
  // still be dropped on 09:30. With labels more than an hour apart, say 120 minutes, the slots
  // grow to the same length.
  const slotMinutes = labelMinutes > 60 ? labelMinutes : HALF_HOUR;
  // In the day view a 48 px block with 6 px above it leaves 6 px below it in a half-hour row of 60
  // px.
  const gapPx = isDayView ? 6 : 4;
  const grid = useRef<HTMLDivElement>(null);
  // Brings the start of the working day to the top: 450 minutes is 900 px in the day view and 450
  // px in the week view. It runs again when the scale changes, but not when other days are shown,
  // so paging keeps the scroll position.
  useEffect(() => {
    // Relies on the grid being a direct child of the element that scrolls; a wrapper between them
    // would make this scroll the wrong element.
    grid.current?.parentElement?.scrollTo({ top: WORKDAY_START * pxPerMinute });
  }, [pxPerMinute]);

  return (
    <Scroller className="max-h-[calc(100vh-17rem)] min-h-72">
      <div className="sticky top-0 z-20 flex border-b bg-sunken pl-14">
        {days.map((day) => (
          <div
            key={day}
            className="flex min-w-0 flex-1 flex-wrap items-center justify-center gap-x-1 py-1.5 text-xs font-semibold"
          >
            <span className="text-muted">{t("calendar.weekDays")[weekdayOf(day)]}</span>
            <DayNumber day={day} today={today} isSelected={day === selectedDay} actions={actions} />
          </div>
        ))}
      </div>
      <div ref={grid} className="flex">
        <div className="w-14 shrink-0 pr-2 text-right text-2xs tabular-nums">
          {minutesEvery(labelMinutes).map((minutes) => (
            <div
              key={minutes}
              style={{ height: labelMinutes * pxPerMinute }}
              className={minutes % 60 > 0 ? "text-muted" : "font-semibold"}
            >
              {clockTime(minutes)}
            </div>
          ))}
        </div>
        {days.map((day) => (
          <div
            key={day}
            className={cn(
              "relative min-w-0 flex-1 border-l",
              !isDayView && day === selectedDay && "bg-accent-soft/50",
            )}
          >
            {minutesEvery(slotMinutes).map((minutes) => (
              <Slot
                key={minutes}
                day={day}
                minutes={minutes}
                heightPx={slotMinutes * pxPerMinute}
                actions={actions}
              />
            ))}
            {[...eventsByRow(eventsOn(events, day), intervalMinutes)].map(([minutes, inRow]) => {
              // A week column shows up to two events of a row side by side. From three on it shows
              // the first and a count: six events give one block and +5. The row's container
              // ignores the pointer so that clicks and drops beside the blocks reach the slots
              // below; the blocks and the count switch it on again for themselves.
              const fits = isDayView || inRow.length <= MAX_IN_WEEK_ROW;
              return (
                <div
                  key={minutes}
                  style={{ top: minutes * pxPerMinute + gapPx }}
                  className={cn(
                    "pointer-events-none absolute left-1 flex gap-1",
                    isDayView ? "right-8 h-12" : "right-1 h-6",
                  )}
                >
                  {(fits ? inRow : inRow.slice(0, 1)).map((event) => (
                    <EventBlock key={event._id} event={event} actions={actions} className="flex-1">
                      {isDayView && <Details event={event} />}
                    </EventBlock>
                  ))}
                  {!fits && (
                    <MoreEvents count={inRow.length - 1} onClick={() => actions.selectDay(day)} />
                  )}
                </div>
              );
            })}
          </div>
        ))}
      </div>
    </Scroller>
  );
}
