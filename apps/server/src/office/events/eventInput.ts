/** Reads the fields of an event from a request body. The record refuses what is still invalid afterwards. */
import type { EventChanges } from "@quorvex/contracts/api/events";
import {
  EVENT_LIMITS,
  EVENT_TYPES,
  type EventReminder,
  type Recurrence,
  RECURRENCE_END_TYPES,
  RECURRENCE_FREQUENCIES,
} from "@quorvex/contracts/calendarEvent";
import { PRIORITIES, type Subject } from "@quorvex/contracts/workspace";
import { type Refused, refused } from "../../platform/requests/refused.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { fieldsOf, normalizeArray, numberOf, optionalDate, readDate } from "../shared/input.ts";
import { trimmed } from "../../platform/requests/texts.ts";

const DEFAULT_OFFSET_MINUTES = 15;
const WEEKDAYS = [0, 1, 2, 3, 4, 5, 6];

/** The whole-number part of `value`, at least `min`; `fallback` when it is missing or unreadable. */
function wholeNumber(value: unknown, min: number, fallback = min): number {
  // Truncated first, then raised to the minimum: "2.9" gives 2, and -2 with a minimum of 1 gives
  // 1. A readable 0 doesn't take the fallback.
  return Math.max(Math.trunc(numberOf(value) ?? fallback), min);
}

/**
 * A bare string gives an attendee with a name alone. An object gets all four keys, with null for a
 * missing id or address, and a type that depends on whether it has a user id.
 */
function attendeeOf(entry: unknown) {
  if (typeof entry === "string") return { userName: entry.trim() };
  const { userId, userType, userName, email } = fieldsOf(entry);
  return {
    userId: userId || null,
    userType: userType || (userId ? "team" : "external"),
    userName: trimmed(userName),
    email: email || null,
  };
}

/**
 * Blank names are dropped after trimming, so entries such as null or 7, which have no name to
 * read, disappear without a refusal.
 */
export function sanitizeAttendees(value: unknown) {
  return normalizeArray(value)
    .map(attendeeOf)
    .filter(({ userName }) => userName);
}

const TOO_MANY_ATTENDEES = refused(
  400,
  {
    code: "VALIDATION_FAILED",
    tr: `En fazla ${EVENT_LIMITS.attendees} katılımcı olabilir`,
    en: `An event can have at most ${EVENT_LIMITS.attendees} attendees`,
  },
  { fields: ["attendees"] },
);

/**
 * Checks the number here, because building a record of thousands is slow and needs much memory. The names and
 * addresses that the event has already pass any limit.
 */
export function refuseAttendees(
  sent: readonly object[] = [],
  stored: readonly object[] = [],
): Refused | undefined {
  if (sent.length > EVENT_LIMITS.attendees) return TOO_MANY_ATTENDEES;
  const textsOf = (attendees: readonly object[]) =>
    attendees.flatMap((one): unknown[] => Object.values(one));
  // Every value of the stored attendees goes into one set, so a long name still passes when its
  // attendee has moved to another place in the list. Without stored attendees, each text is
  // checked.
  const old = new Set(textsOf(stored));
  return textsOf(sent)
    .filter((text) => !old.has(text))
    .map((attendee) => refuseLongText(EVENT_LIMITS, { attendee }))
    .find(Boolean);
}

/**
 * Builds a new object from the known fields, so other keys in the body don't reach the record.
 * Switching recurrence off discards the rest of its settings.
 */
export function sanitizeRecurrence(value: unknown): Recurrence<Date> {
  const { enabled, frequency, interval, daysOfWeek, dayOfMonth, endDate, count, ...rest } =
    fieldsOf(value);
  if (!enabled) return { enabled: false };
  const endType = oneOf(RECURRENCE_END_TYPES, rest["endType"]) ?? "never";
  // `oneOf` doesn't convert, so 7, 1.5 and "2" match no weekday and are left out one by one,
  // without refusing the list.
  const days = normalizeArray(daysOfWeek).flatMap((day) => oneOf(WEEKDAYS, day) ?? []);
  // A count matters only for this end type. Null and an empty string mean that none was sent, but
  // 0 is a count and is raised to 1 below.
  const hasCount = endType === "afterCount" && (count ?? "") !== "";
  // Optional keys are left out instead of being set to undefined. A day of the month of 0 is
  // omitted, while 40 becomes 31. A `count` or `endDate` that doesn't fit the end type is dropped.
  return {
    enabled: true,
    frequency: oneOf(RECURRENCE_FREQUENCIES, frequency) ?? "weekly",
    interval: wholeNumber(interval, 1),
    daysOfWeek: [...new Set(days)],
    ...(numberOf(dayOfMonth) ? { dayOfMonth: Math.min(wholeNumber(dayOfMonth, 1), 31) } : {}),
    endType,
    ...(endType === "onDate" && endDate ? { endDate: readDate(endDate) } : {}),
    ...(hasCount ? { count: wholeNumber(count, 1) } : {}),
  };
}

/**
 * `notified` starts at false whatever the client sends, so a reminder that is sent again with an
 * event counts as not yet given.
 */
export function sanitizeReminder(value: unknown): EventReminder {
  const { enabled, offsetMinutes } = fieldsOf(value);
  if (!enabled) return { enabled: false };
  return {
    enabled: true,
    offsetMinutes: wholeNumber(offsetMinutes, 0, DEFAULT_OFFSET_MINUTES),
    notified: false,
  };
}

/**
 * Only undefined counts as not sent. False, null and an empty string are passed to `read`, so
 * `allDay` can be switched off.
 */
function ifSent<Value>(value: unknown, read: (value: unknown) => Value): Value | undefined {
  return value === undefined ? undefined : read(value);
}

/**
 * Together with `satisfies` below, this makes the compiler report a field of `EventChanges` that
 * is neither read here nor named as the handlers' own.
 */
type ReadByHandler = "title" | "description" | "template" | keyof Subject;

/** The fields that creation and update read alike. Undefined means the default, or no change. */
export function readEventFields(body: Untrusted<EventChanges>) {
  return {
    type: oneOf(EVENT_TYPES, body.type),
    priority: oneOf(PRIORITIES, body.priority),
    startDate: ifSent(body.startDate, readDate),
    endDate: optionalDate(body.endDate),
    allDay: ifSent(body.allDay, Boolean),
    attendees: ifSent(body.attendees, sanitizeAttendees),
    recurrence: ifSent(body.recurrence, sanitizeRecurrence),
    reminder: ifSent(body.reminder, sanitizeReminder),
  } satisfies Record<Exclude<keyof EventChanges, ReadByHandler>, unknown>;
}
