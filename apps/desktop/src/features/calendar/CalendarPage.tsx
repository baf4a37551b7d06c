import type { EventView } from "@quorvex/contracts/calendarEvent";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { ChevronLeft, ChevronRight, Plus } from "lucide-react";
import { type ReactNode, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { ReadFirst } from "../../shared/components/ReadFirst.tsx";
import { formatLongDate, formatMonth } from "../../shared/formats/dates.ts";
import { localDay } from "../../shared/formats/localTime.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { deleteEvent, fetchEvent } from "../../shared/state/slices/events.ts";
import { AddNoteModal } from "./AddNoteModal.tsx";
import { DayList } from "./DayList.tsx";
import { EventDialog } from "./EventDialog.tsx";
import { EventPreview } from "./EventPreview.tsx";
import { step, type View, VIEWS, weekTitle } from "./layout.ts";
import { MonthView } from "./MonthView.tsx";
import { texts } from "./texts.ts";
import { TimeGrid } from "./TimeGrid.tsx";
import { nextHourOn, useCalendar } from "./useCalendar.ts";

const INTERVALS_MINUTES = [30, 60, 120];
const TITLES = { month: formatMonth, week: weekTitle, day: formatLongDate };

function Dialogs({ calendar }: { calendar: ReturnType<typeof useCalendar> }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { newStart, dialog, closeDialogs: close } = calendar;
  const { actions } = calendar.viewProps;
  const remove = useAction((id: string, reason: string) =>
    dispatch(deleteEvent({ id, reason })).unwrap().finally(close),
  );
  if (newStart)
    return <EventDialog target={newStart} onClose={close} onSaved={actions.selectDay} />;
  if (!dialog) return null;
  const { event } = dialog;
  // The list has only the start of an event's texts.
  const afterReading = (show: (whole: EventView) => ReactNode) => (
    <ReadFirst
      id={event._id}
      read={async (id) => ({ data: await dispatch(fetchEvent(id)).unwrap() })}
      title={event.title}
      onClose={close}
    >
      {show}
    </ReadFirst>
  );
  switch (dialog.kind) {
    case "preview":
      // The store's event is whole by then, and follows the deletion of a note.
      return afterReading(() => (
        <EventPreview
          event={event}
          onOpen={(kind) => actions.open(kind, event._id)}
          onClose={close}
        />
      ));
    case "edit":
      return afterReading((whole) => (
        <EventDialog target={whole} onClose={close} onSaved={actions.selectDay} />
      ));
    case "note":
      return <AddNoteModal event={event} onClose={close} />;
    case "delete":
      return (
        <ConfirmDeleteModal
          title={t("calendar.deleteTitle")}
          itemName={event.title}
          onClose={close}
          onConfirm={(reason) => remove.attempt(event._id, reason)}
        />
      );
  }
}

export default function CalendarPage() {
  const t = useT(texts);
  const [view, setView] = useState<View>("month");
  const [intervalMinutes, setIntervalMinutes] = useState(30);
  const calendar = useCalendar(view);
  const { load, viewProps } = calendar;
  const { selectedDay, actions } = viewProps;
  const intervals = INTERVALS_MINUTES.map((count) => ({
    value: String(count),
    label: t("calendar.minutes", { count }),
  }));

  return (
    <Page width="full">
      <PageHeader
        title={t("calendar.title")}
        actions={
          <Button
            variant="primary"
            icon={Plus}
            onClick={() => actions.add(nextHourOn(selectedDay))}
          >
            {t("calendar.modal.newEvent")}
          </Button>
        }
      />
      <div className="flex flex-wrap items-center gap-2">
        <IconButton
          variant="secondary"
          icon={ChevronLeft}
          label={t("calendar.previous")}
          onClick={() => actions.selectDay(step(view, selectedDay, -1))}
        />
        <IconButton
          variant="secondary"
          icon={ChevronRight}
          label={t("calendar.next")}
          onClick={() => actions.selectDay(step(view, selectedDay, 1))}
        />
        <Button onClick={() => actions.selectDay(localDay(new Date()))}>
          {t("calendar.today")}
        </Button>
        <h2 aria-live="polite" className="mx-2 grow text-lg font-semibold">
          {TITLES[view](selectedDay, t.language)}
        </h2>
        {view !== "month" && (
          <CustomSelect
            hideLabel
            className="w-28"
            label={t("calendar.interval")}
            options={intervals}
            value={String(intervalMinutes)}
            onChange={(value) => setIntervalMinutes(Number(value))}
          />
        )}
        <SegmentedControl
          label={t("calendar.view.label")}
          options={VIEWS.map((value) => ({ value, label: t(`calendar.view.${value}`) }))}
          value={view}
          onChange={setView}
        />
      </div>
      <DataView
        data={load.data && viewProps}
        error={serverErrorText(load.error, t)}
        onRetry={load.reload}
      >
        {(props) => (
          <div className="grid items-start gap-5 @4xl:grid-cols-[minmax(0,1fr)_16rem]">
            <Card flush>
              {view === "month" ? (
                <MonthView {...props} />
              ) : (
                <TimeGrid {...props} intervalMinutes={intervalMinutes} />
              )}
            </Card>
            <DayList {...props} />
          </div>
        )}
      </DataView>
      <Dialogs calendar={calendar} />
    </Page>
  );
}
