/*
 * Keeps the loaded calendar events, with one loading flag for each kind of request. A list read
 * replaces the events whole, while an answer about a single event goes through `takeEvent`, which
 * replaces the old copy or adds a new one. Notes are part of their event, so adding or deleting
 * one also gives back an event to store. Only a deletion works from an id.
 */
import type { EventChanges, EventQuery, NewEvent } from "@quorvex/contracts/api/events";
import type { EventView } from "@quorvex/contracts/calendarEvent";
import type { DescriptionDigest, LoadedDigest, SentOnce } from "@quorvex/contracts/api/route";
import { createSlice } from "@reduxjs/toolkit";
import type { Failure } from "../../api/failure.ts";
import { eventsAPI } from "../../api/services/workspace.ts";
import { asyncAction, readAction } from "../asyncAction.ts";
import { idleFlags, tracking } from "../dataSlice.ts";
import {
  dataOf,
  dataOfCreate,
  findById,
  removeWith,
  upsert,
  withExpandedSubject,
  withoutId,
} from "../lists.ts";

const SAVE_FAILED = "slices.events.saveFailed";

export const fetchEvents = readAction(
  "events/fetchEvents",
  "slices.events.listFailed",
  (query?: EventQuery) => dataOf(eventsAPI.list(query)),
);
/** The whole event: the list has only the start of its texts. */
export const fetchEvent = readAction(
  "events/fetchEvent",
  "slices.events.listFailed",
  (id: string) => dataOf(eventsAPI.get(id)),
);
/**
 * `clientId` is taken apart from the event because only the creation sends it. The update that
 * `dataOfCreate` may call gets the same fields without it.
 */
export const createEvent = asyncAction(
  "events/createEvent",
  SAVE_FAILED,
  ({ clientId, ...event }: NewEvent & SentOnce) =>
    dataOfCreate(eventsAPI.create({ ...event, clientId }), (id) => eventsAPI.update(id, event)),
);
export const updateEvent = asyncAction(
  "events/updateEvent",
  SAVE_FAILED,
  ({ id, patch }: { id: string; patch: EventChanges & LoadedDigest & DescriptionDigest }) =>
    dataOf(eventsAPI.update(id, patch)),
);
/**
 * An end date that is left out is sent as null, not dropped from the request.
 */
export const moveEvent = asyncAction(
  "events/moveEvent",
  SAVE_FAILED,
  ({ id, startDate, endDate = null }: { id: string; startDate: string; endDate?: string | null }) =>
    dataOf(eventsAPI.move(id, { startDate, endDate })),
);
export const addEventNote = asyncAction(
  "events/addEventNote",
  SAVE_FAILED,
  ({ eventId, note }: { eventId: string; note: string }) =>
    dataOf(eventsAPI.addNote(eventId, note)),
);
export const deleteEventNote = asyncAction(
  "events/deleteEventNote",
  SAVE_FAILED,
  ({ eventId, noteId }: { eventId: string; noteId: string }) =>
    dataOf(eventsAPI.deleteNote(eventId, noteId)),
);
export const deleteEvent = asyncAction(
  "events/deleteEvent",
  "slices.events.deleteFailed",
  removeWith(eventsAPI.delete),
);

/**
 * Separate flags keep one request from looking like another: a move doesn't show the list as
 * loading. Adding and deleting a note share "note".
 */
const initialState = {
  items: [] as EventView[],
  lastFetch: null as number | null,
  loading: idleFlags("list", "create", "update", "move", "delete", "note"),
  error: null as Failure | null,
};

/**
 * An event as a single request gives it: its company and employee may be plain ids.
 */
type AnsweredEvent = EventView<EventView["company"] | string, EventView["employee"] | string>;

function takeEvent({ items }: typeof initialState, event: AnsweredEvent): void {
  // The old copy is looked up before `upsert` replaces it, since `withExpandedSubject` gets its
  // company and employee from there. Its result is spread last and so wins over plain ids.
  upsert(items, { ...event, ...withExpandedSubject(event, findById(items, event._id)) });
}

export const eventsSlice = createSlice({
  name: "events",
  initialState,
  reducers: {},
  extraReducers: tracking(initialState, (track) => {
    // `lastFetch` is in milliseconds and is set by a list read only, so single events don't make
    // the list look fresh.
    track(fetchEvents, "list", (state, items) =>
      Object.assign(state, { items, lastFetch: Date.now() }),
    );
    // Runs without a flag, so opening an event doesn't show the list as loading.
    track(fetchEvent, null, takeEvent);
    track(createEvent, "create", takeEvent);
    track(updateEvent, "update", takeEvent);
    track(moveEvent, "move", takeEvent);
    track(addEventNote, "note", takeEvent);
    track(deleteEventNote, "note", takeEvent);
    // The answer of the deletion is the event's id, as `removeWith` gives it.
    track(deleteEvent, "delete", (state, id) => {
      state.items = withoutId(state.items, id);
    });
  }),
});
