/*
 * Binds each operation of the events contract to its handler on one router under `/events`; the
 * two note operations have their handlers in a module of their own.
 */
import { eventsApi } from "@quorvex/contracts/api/events";
import { featureRouter } from "../../platform/requests/routes.ts";
import {
  createEvent,
  deleteEvent,
  getEvent,
  listEvents,
  moveEvent,
  updateEvent,
} from "./eventController.ts";
import { addEventNote, deleteEventNote } from "./eventNotes.ts";

export const eventRoutes = featureRouter("/events");
eventRoutes.serve(eventsApi.list, listEvents);
eventRoutes.serve(eventsApi.get, getEvent);
eventRoutes.serve(eventsApi.create, createEvent);
eventRoutes.serve(eventsApi.update, updateEvent);
eventRoutes.serve(eventsApi.move, moveEvent);
eventRoutes.serve(eventsApi.remove, deleteEvent);
eventRoutes.serve(eventsApi.addNote, addEventNote);
eventRoutes.serve(eventsApi.removeNote, deleteEventNote);
