/** The tenant's calendar. */
import type {
  Attendee,
  EventReminder,
  EventType,
  EventView,
  Recurrence,
} from "../calendarEvent.ts";
import type { CompanyName, Deletion, Priority, Subject, Template } from "../workspace.ts";
import {
  type DescriptionDigest,
  type LoadedDigest,
  type MaybeRepeated,
  route,
  type SentOnce,
  type Success,
} from "./route.ts";

/** A field that is left out stays as it is; null clears it or switches it off. */
export interface EventChanges extends Partial<Subject> {
  title?: string;
  description?: string;
  type?: EventType;
  priority?: Priority;
  template?: Template;
  startDate?: string;
  endDate?: string | null;
  allDay?: boolean;
  attendees?: (Attendee | string)[] | null;
  recurrence?: Recurrence | null;
  reminder?: Omit<EventReminder, "notified"> | null;
}

export interface NewEvent extends EventChanges {
  title: string;
  startDate: string;
}

export interface EventQuery {
  /** Bounds of `startDate`, both included. A recurring event is listed once, under its first start. */
  from?: string;
  to?: string;
  type?: EventType;
  priority?: Priority;
  template?: Template;
  companyId?: string;
  search?: string;
  onlyMine?: boolean;
}

type OneEvent = Success<EventView>;
type WithEmployeeId = Success<EventView<CompanyName, string>>;

/** An event from before `EVENT_LIMITS` is still saved with its longer text. */
const OLD_TEXTS = { longTexts: ["description"] };

export const eventsApi = {
  list: route("GET", "/events").typed<{ query: EventQuery; response: Success<EventView[]> }>(),
  get: route("GET", "/events/:id").typed<{ response: OneEvent }>(),
  create: route("POST", "/events").typed<{
    body: NewEvent & SentOnce;
    response: OneEvent & MaybeRepeated;
  }>(),
  /** `loadedDigest` is that of the attendees as they were loaded. */
  update: route("PATCH", "/events/:id", OLD_TEXTS).typed<{
    body: EventChanges & LoadedDigest & DescriptionDigest;
    response: OneEvent;
  }>(),
  move: route("PATCH", "/events/:id/move").typed<{
    body: { startDate: string; endDate?: string | null };
    response: WithEmployeeId;
  }>(),
  remove: route("DELETE", "/events/:id").typed<Deletion>(),
  addNote: route("POST", "/events/:id/notes").typed<{
    body: { note: string };
    response: WithEmployeeId;
  }>(),
  removeNote: route("DELETE", "/events/:id/notes/:noteId").typed<{
    body: { reason?: string };
    response: Success<EventView<string, string>>;
  }>(),
};
