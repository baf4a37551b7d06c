/*
 * Holds the state behind the calendar: the selected day and event, and which dialog is open. The
 * view and the selected day give the visible days, their range decides what is fetched into the
 * shared store, and the views draw from that store's list. Actions take event ids and look the
 * event up at the time of the call, so an id no longer in the list does nothing.
 */
import type { EventView } from "@quorvex/contracts/calendarEvent";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { localDay, localMinutes } from "../../shared/formats/localTime.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useOpenNew } from "../../shared/hooks/useOpenNew.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchEvents, moveEvent } from "../../shared/state/slices/events.ts";
import type { CalendarActions, EventDialogKind } from "./EventBlock.tsx";
import { instantAt, rangeOf, type View, visibleDays } from "./layout.ts";
import { texts } from "./texts.ts";

/** Where "New event" starts: on the selected day, at the next full hour. */
export function nextHourOn(day: string): Date {
  // The cap keeps the start on the given day: at 14:20 this gives 15:00, but at 23:10 it gives
  // 23:00, as hour 24 would be the next midnight.
  return instantAt(day, Math.min(new Date().getHours() + 1, 23) * 60);
}

export function useCalendar(view: View) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const events = useAppSelector((state) => state.events.items);
  const opensNew = useOpenNew();
  const [selectedDay, selectDay] = useState(() => localDay(new Date()));
  const [selectedEventId, setSelectedEventId] = useState<string | null>(null);
  // The initial value is worked out once, on mount; null means that no new event is being made.
  const [newStart, setNewStart] = useState(() => (opensNew ? nextHourOn(selectedDay) : null));
  const [dialog, setDialog] = useState<{ kind: EventDialogKind; event: EventView } | null>(null);

  const days = visibleDays(view, selectedDay);
  const range = rangeOf(days);
  const load = useLoad(() => dispatch(fetchEvents(range)).unwrap(), [], { view: range });
  const eventOf = (id: string | undefined) => events.find(({ _id }) => _id === id);

  const actions: CalendarActions = {
    selectedEventId,
    selectDay,
    selectEvent: ({ _id }) => setSelectedEventId(_id),
    open(kind, eventId) {
      const event = eventOf(eventId);
      if (event) setDialog({ kind, event });
    },
    add: setNewStart,
    // The event stays where it is until the server has answered.
    move(id, day, minutes) {
      const event = eventOf(id);
      if (!event) return;
      // Without minutes the event keeps its local time of day: one at 09:05 moved to another date
      // still starts at 09:05.
      const startDate = instantAt(day, minutes ?? localMinutes(event.startDate)).toISOString();
      // A drop on its own place sends no request. This compares text, so it relies on startDate
      // having the form toISOString gives.
      if (startDate === event.startDate) return;
      if (view === "week") selectDay(day);
      dispatch(moveEvent({ id, startDate, endDate: event.endDate }))
        .unwrap()
        .catch((error: unknown) => toast.error(serverErrorText(error, t)));
    },
  };

  return {
    load,
    viewProps: { days, selectedDay, events, actions },
    newStart,
    // The event as it was opened, if a newly loaded list no longer has it: what is typed stays.
    dialog: dialog && { ...dialog, event: eventOf(dialog.event._id) ?? dialog.event },
    closeDialogs: () => {
      setNewStart(null);
      setDialog(null);
    },
  };
}
