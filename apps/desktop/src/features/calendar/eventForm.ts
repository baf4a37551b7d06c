import type { NewEvent } from "@quorvex/contracts/api/events";
import type { Attendee, EventView } from "@quorvex/contracts/calendarEvent";
import { nextEventFire } from "@quorvex/rules/reminders/reminderNext";
import { splitAtCommas } from "../../shared/formats/lists.ts";
import { localDay, localInstant, localTime } from "../../shared/formats/localTime.ts";
import type { Translator } from "../../shared/i18n/translate.ts";
import type { en } from "./en.ts";

const NO_REMINDER = "none";
export const REMINDER_CHOICES = [NO_REMINDER, "0", "5", "15", "30", "60", "120", "1440"];
const DEFAULT_REMINDER_MINUTES = 15;

/** The minutes before the start as text, or "none". */
export function reminderOf({ reminder }: Pick<EventView, "reminder">): string {
  return reminder.enabled
    ? String(reminder.offsetMinutes ?? DEFAULT_REMINDER_MINUTES)
    : NO_REMINDER;
}

export function reminderText(choice: string, t: Translator<typeof en>): string {
  if (choice === NO_REMINDER) return t("calendar.reminder.none");
  const minutes = Number(choice);
  if (minutes === 0) return t("calendar.reminder.atStart");
  if (minutes % 1440 === 0) return t("calendar.reminder.days", { count: minutes / 1440 });
  if (minutes % 60 === 0) return t("calendar.reminder.hours", { count: minutes / 60 });
  return t("calendar.reminder.minutes", { count: minutes });
}

/** The form of a stored event, or an empty one for a start time. */
export function formOf(target: EventView | Date) {
  const event = target instanceof Date ? undefined : target;
  const start = target instanceof Date ? target : target.startDate;
  return {
    title: event?.title ?? "",
    description: event?.description ?? "",
    day: localDay(start),
    time: localTime(start),
    type: event?.type ?? "meeting",
    priority: event?.priority ?? "medium",
    attendees: event?.attendees.map(({ userName }) => userName).join(", ") ?? "",
    reminder: event ? reminderOf(event) : String(DEFAULT_REMINDER_MINUTES),
    template: event?.template ?? "default",
    company: event?.company?._id ?? "",
  };
}

export type EventForm = ReturnType<typeof formOf>;

/** An edit keeps what the dialog can't show: the event's recurrence, and the accounts behind attendees' names. */
export function payloadOf(form: EventForm, stored?: EventView) {
  const { description, type, priority, template, reminder } = form;
  const company = template === "company" ? form.company : null;
  return {
    description,
    type,
    priority,
    template,
    company,
    title: form.title.trim(),
    startDate: localInstant(form.day, form.time).toISOString(),
    attendees: splitAtCommas(form.attendees).map(
      (userName): Attendee =>
        stored?.attendees.find((one) => one.userName === userName) ?? { userName },
    ),
    reminder:
      reminder === NO_REMINDER
        ? { enabled: false }
        : { enabled: true, offsetMinutes: Number(reminder) },
    ...(stored?.company?._id !== company && { employee: null }),
    ...(!stored && { recurrence: { enabled: false } }),
  } satisfies NewEvent;
}

/** True if the user expects an alert from a new choice, and all alerts have passed. */
export function hasNoAlertLeft(
  form: EventForm,
  opening: EventForm,
  stored?: EventView,
  now = Date.now(),
): boolean {
  const { startDate, reminder } = payloadOf(form, stored);
  const isNewTime = !stored || form.day !== opening.day || form.time !== opening.time;
  // An event of the past is only written down, so its first choice of a reminder means nothing.
  const expectsAlert =
    form.reminder !== opening.reminder || (isNewTime && Date.parse(startDate) > now);
  if (!reminder?.enabled || !expectsAlert) return false;
  const event = { _id: "", startDate, reminder, recurrence: stored?.recurrence };
  return nextEventFire(event, now) === null;
}
