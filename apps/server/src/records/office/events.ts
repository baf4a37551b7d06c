/** Collection `events`: the calendars of all tenants. Written by `office/events`; the reminders read it. */
import {
  type CalendarEvent as EventFields,
  EVENT_LIMITS,
  EVENT_TYPES,
  RECURRENCE_END_TYPES,
  RECURRENCE_FREQUENCIES,
} from "@quorvex/contracts/calendarEvent";
import mongoose, { Schema, type Types } from "mongoose";
import { subRecord } from "../subRecord.ts";
import {
  author,
  noDate,
  personType,
  priority,
  requiredId,
  requiredText,
  subject,
  template,
  WORKSPACE_OPTIONS,
} from "./workspaceFields.ts";
import { recordSchema } from "../recordSchema.ts";

export type CalendarEvent = EventFields<Types.ObjectId, Date>;

const enabled = { type: Boolean, default: false };
/**
 * A function, so that each new event gets an object of its own instead of one shared default.
 */
const switchedOff = () => ({ enabled: false });

/**
 * Only the name is required, so a person without an account can be listed as well.
 */
const attendee = subRecord({
  userId: Schema.Types.ObjectId,
  userType: String,
  userName: requiredText,
  email: String,
});

// The upper bounds of `interval` and `offsetMinutes` keep every alert time a date that the worker can compute.
const recurrence = subRecord({
  enabled,
  frequency: { type: String, enum: RECURRENCE_FREQUENCIES },
  interval: { type: Number, min: 1, max: EVENT_LIMITS.interval },
  daysOfWeek: { type: [{ type: Number, min: 0, max: 6 }], default: undefined },
  dayOfMonth: { type: Number, min: 1, max: 31 },
  endType: { type: String, enum: RECURRENCE_END_TYPES },
  endDate: Date,
  count: { type: Number, min: 1 },
});

/**
 * `notified` has no default: it is absent, not false, until something sets it. A filter for
 * reminders not yet notified must therefore match a missing field too.
 */
const reminder = subRecord({
  enabled,
  offsetMinutes: { type: Number, min: 0, max: EVENT_LIMITS.offsetMinutes },
  notified: Boolean,
});

/**
 * A plain `Schema` gives each note its own `_id`, by which one note can be found in the list.
 * `createdAt` comes from a default, so changing the note later does not touch it.
 */
const note = new Schema({
  note: requiredText,
  ...author,
  createdAt: { type: Date, default: Date.now },
});

const schema = recordSchema<CalendarEvent>(
  {
    ownerId: requiredId,
    ownerType: personType,
    ownerName: String,
    agentId: { ...requiredId, ref: "Users" },
    type: { type: String, enum: EVENT_TYPES, default: "meeting" },
    priority,
    template,
    title: requiredText,
    description: { type: String, trim: true, default: "" },
    startDate: { type: Date, required: true },
    endDate: noDate,
    allDay: { type: Boolean, default: false },
    ...subject,
    attendees: {
      type: [attendee],
      // The limit itself is allowed, and one more attendee is refused. Mongoose does not run an
      // array's own validator for a `$push`, so code that adds attendees that way has to count
      // them first.
      validate: (list: readonly unknown[]) => list.length <= EVENT_LIMITS.attendees,
    },
    recurrence: { type: recurrence, default: switchedOff },
    reminder: { type: reminder, default: switchedOff },
    notes: [note],
  },
  { ...WORKSPACE_OPTIONS, collection: "events" },
);

// In these indexes the field matched exactly comes first and `startDate` last, so a date range
// within one tenant, one owner or the enabled reminders reads one continuous stretch of the index.
schema.index({ agentId: 1, startDate: 1 });
schema.index({ ownerId: 1, startDate: 1 });
schema.index({ "reminder.enabled": 1, startDate: 1 });

export const Events = mongoose.model("Event", schema);
