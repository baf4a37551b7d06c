/*
 * Lists the selected day's events as rows, or an empty state when there are none. The day and the
 * events come in through the props shared with the grid views, and eventsOn narrows the list to
 * that day. Clicking a row opens the event's preview through the page's actions, so this list
 * holds no state of its own.
 */
import { Card } from "@quorvex/ui/Card";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { CalendarDays } from "lucide-react";
import { formatLongDate } from "../../shared/formats/dates.ts";
import { localTime } from "../../shared/formats/localTime.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { TypeDot } from "./EventBlock.tsx";
import { eventsOn } from "./layout.ts";
import type { ViewProps } from "./MonthView.tsx";
import { texts } from "./texts.ts";

export function DayList({ selectedDay, events, actions }: ViewProps) {
  const t = useT(texts);
  // Both the empty check and the rows read this one result. A row's second line is the company's
  // name, or the translated event type when the event has no company.
  const ofDay = eventsOn(events, selectedDay);
  return (
    <Card flush title={formatLongDate(selectedDay, t.language)}>
      {ofDay.length === 0 ? (
        <EmptyState compact icon={CalendarDays} title={t("calendar.noEvents")} />
      ) : (
        <ul className="divide-y">
          {ofDay.map(({ _id, title, type, startDate, company }) => (
            <li key={_id}>
              <button
                type="button"
                onClick={() => actions.open("preview", _id)}
                className="flex w-full items-baseline gap-2 px-5 py-3 text-left text-sm hover:bg-hover"
              >
                <TypeDot type={type} />
                <span className="font-semibold tabular-nums">{localTime(startDate)}</span>
                <span className="min-w-0 font-medium wrap-break-word">
                  {title}
                  <span className="block text-xs font-normal text-muted">
                    {company?.companyName ?? t(`calendar.type.${type}`)}
                  </span>
                </span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}
